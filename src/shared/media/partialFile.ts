/*
 * Builds a note about a partly readable media file, where a lost part takes precedence over
 * missing length.
 */
import { fileNameOf } from '../paths';
import type { PartialFile } from '../types/media';
import { formatDuration } from '../words';

export function partialFileNote(path: string, { thereSec, wholeSec, lost }: PartialFile): string {
  const name = fileNameOf(path);
  if (lost) {
    const reason = `The ${lost} of ${name} is left out, as it is damaged or of an unknown kind.`;
    return `${reason} Copy the file again, or save it in another format.`;
  }
  const [there, whole] = [thereSec, wholeSec].map(formatDuration);
  // Without a whole length above 0 the note leaves the share out.
  const share = wholeSec > 0 ? `: ${there} of ${whole} are there` : '';
  return `${name} was copied only in part${share}. Copy it again.`;
}
