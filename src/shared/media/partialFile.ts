import { fileNameOf } from '#shared/paths';
import type { PartialFile } from '#shared/types/media';
import { formatDuration } from '#shared/words';

export function partialFileNote(path: string, { thereSec, wholeSec }: PartialFile): string {
  const [there, whole] = [thereSec, wholeSec].map(formatDuration);
  return `${fileNameOf(path)} was copied only in part: ${there} of ${whole} are there. Copy it again.`;
}
