import { fileNameOf } from '../paths';
import type { PartialFile } from '../types/media';
import { formatDuration } from '../words';

export function partialFileNote(path: string, { thereSec, wholeSec }: PartialFile): string {
  const [there, whole] = [thereSec, wholeSec].map(formatDuration);
  const share = wholeSec > 0 ? `: ${there} of ${whole} are there` : '';
  return `${fileNameOf(path)} was copied only in part${share}. Copy it again.`;
}
