/** More than a recorder's clock wavers by, and less than is seen on lips. */
const LONGEST_SLIP_SEC = 0.04;

/**
 * FFmpeg's filter that puts sound where its time stamps have it, counted from the start of what is read: silence
 * stands where the file has none. Without it, all that follows a gap would come too early. At the start it fills even the
 * shortest one, for pieces of a running sound join to the sample.
 */
export function soundOnTime(sampleRate?: number): string {
  const rate = sampleRate === undefined ? '' : `${sampleRate}:`;
  return `aresample=${rate}async=1:min_comp=0:min_hard_comp=${LONGEST_SLIP_SEC}:first_pts=0`;
}
