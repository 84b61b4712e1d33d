import type { ChromaKey } from '../types/key';

/** The key that is seen: null while there is none or it is off. */
export function activeKey(key: ChromaKey | null | undefined): ChromaKey | null {
  return key?.enabled ? key : null;
}
