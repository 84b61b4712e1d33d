import type { ProtocolSession } from './protocol';

/** The clipboard's picture as PNG bytes, or null when it holds none. */
export async function readClipboardPicture(
  _page: ProtocolSession,
  _origin: string,
): Promise<Uint8Array | null> {
  throw new Error('not built');
}

/** False when the bytes are no picture. */
export async function writeClipboardPicture(
  _page: ProtocolSession,
  _origin: string,
  _png: Uint8Array,
): Promise<boolean> {
  throw new Error('not built');
}
