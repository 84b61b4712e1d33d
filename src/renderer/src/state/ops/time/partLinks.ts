import { newId } from '#shared/ids';
import type { Clip } from '#shared/types/project';

/** Amounts this close differ by rounding alone. */
const SAME = 0.001;

/**
 * Parts the link groups whose clips have come to lie on different sides of a cut, or have moved by different amounts.
 * The clips with a group's lowest amount keep its id.
 */
export function partLinks(clips: readonly Clip[], amountOf: (clip: Clip) => number): void {
  const lowest = new Map<string, number>();
  for (const clip of clips) {
    const { linkGroupId } = clip;
    if (linkGroupId === null) continue;
    lowest.set(linkGroupId, Math.min(lowest.get(linkGroupId) ?? Number.POSITIVE_INFINITY, amountOf(clip)));
  }
  const parted = new Map<string, string>();
  for (const clip of clips) {
    const { linkGroupId } = clip;
    if (linkGroupId === null) continue;
    const aboveLowest = Math.round((amountOf(clip) - (lowest.get(linkGroupId) as number)) / SAME);
    if (aboveLowest === 0) continue;
    const key = `${linkGroupId} ${aboveLowest}`;
    const partedId = parted.get(key) ?? newId('link');
    parted.set(key, partedId);
    clip.linkGroupId = partedId;
  }
}
