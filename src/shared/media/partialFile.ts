import { fileNameOf } from '../paths';
import type { PartialFile } from '../types/media';
import { formatDuration } from '../words';

export function partialFileNote(path: string, { thereSec, wholeSec, lost }: PartialFile): string {
  if (lost)
    return `The ${lost} of ${fileNameOf(path)} is damaged and left out. Copy it again, if there is a whole one.`;
  const [there, whole] = [thereSec, wholeSec].map(formatDuration);
  const share = wholeSec > 0 ? `: ${there} of ${whole} are there` : '';
  return `${fileNameOf(path)} was copied only in part${share}. Copy it again.`;
}
