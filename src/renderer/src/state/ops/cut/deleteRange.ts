// Cutting a stretch of time out of the edit and shutting the gap.

import type { TimeRange } from '#shared/project/time';
import { openTrackIds } from '#shared/project/tracks';
import { clipEndSec } from '#shared/speed/clipTime';
import { type Clip, type Project, TIME_EPS } from '#shared/types/project';
import type { ProjectStore } from '../../projectStore';
import { cutFinder } from '../clips/cutPoints';
import { linkGroups } from '../clips/links';
import { editTime } from '../time/editTime';
import { Followers } from '../time/followers';
import { shortenInside, shortenRanges } from '../time/shortenRanges';
import { keepingStillRuns } from '../time/stillPieces';
import { type Retimed, TimeChange } from '../time/timeChange';

export interface RangeDeleteResult {
  /** Clips taken out, cut pieces included. */
  removed: number;
  /** Clips moved left. */
  shifted: number;
  widthSec: number;
  /** What follows had no room to close up. */
  gapStays: boolean;
}

/**
 * Takes time out of the whole edit or of the given tracks, but never out of locked ones. The two times may come in
 * either order. Where there is nothing to take out and nothing to move, the width is 0.
 */
export function deleteTimeRange(
  project: Project,
  fromSec: number,
  toSec: number,
  trackIds: ReadonlySet<string> | null = null,
): Retimed<RangeDeleteResult> {
  const open = openTrackIds(project);
  const asked = trackIds ? new Set([...open].filter((id) => trackIds.has(id))) : open;
  const cutAt = cutFinder(project, asked);
  const startSec = cutAt(Math.min(fromSec, toSec));
  const endSec = cutAt(Math.max(fromSec, toSec));
  const tracks = trackIds ? withPartnerTracks(project, { startSec, endSec }, asked, open) : open;
  const widthSec = endSec - startSec;
  const isHeld = project.clips.some(
    (clip) => tracks.has(clip.trackId) && clipEndSec(clip) > startSec + TIME_EPS,
  );
  if (widthSec <= TIME_EPS || !isHeld) {
    return { result: { removed: 0, shifted: 0, widthSec: 0, gapStays: false }, time: new TimeChange([]) };
  }
  const range = { startSec, endSec };
  const { result: inside, time } = trackIds
    ? takeOutOfTracks(project, range, tracks)
    : shortenRanges(project, [range], 0, tracks);
  const isShifted = (clip: Clip) => tracks.has(clip.trackId) && clip.timelineStartSec >= startSec - TIME_EPS;
  const shifted = time.stretches.length > 0 ? project.clips.filter(isShifted).length : 0;
  return { result: { removed: inside.size, shifted, widthSec, gapStays: time.gapStays }, time };
}

/** Whatever loses time in the range loses it on the tracks of its linked partners, too. */
function withPartnerTracks(
  project: Project,
  { startSec, endSec }: TimeRange,
  trackIds: ReadonlySet<string>,
  open: ReadonlySet<string>,
): Set<string> {
  const groups = linkGroups(project);
  const found = new Set(trackIds);
  const isInRange = (clip: Clip) =>
    clip.timelineStartSec < endSec - TIME_EPS && clipEndSec(clip) > startSec + TIME_EPS;
  // A set goes through what is added meanwhile.
  for (const trackId of found) {
    for (const clip of project.clips) {
      if (clip.trackId !== trackId || clip.linkGroupId === null || !isInRange(clip)) continue;
      for (const partner of groups.get(clip.linkGroupId) ?? []) {
        if (open.has(partner.trackId) && isInRange(partner)) found.add(partner.trackId);
      }
    }
  }
  return found;
}

/** What follows on these tracks takes its partners on others along. */
function takeOutOfTracks(
  project: Project,
  range: TimeRange,
  trackIds: ReadonlySet<string>,
): Retimed<ReadonlySet<Clip>> {
  return keepingStillRuns(project, () => {
    const { held } = shortenInside(project, [range], 0, trackIds);
    const bySec = range.startSec - range.endSec;
    const gaps = [...trackIds].map((trackId) => ({ ...range, trackId, bySec }));
    return { result: held, time: new Followers(project).follow(gaps) };
  });
}

/** Deletes the range on every unlocked track as one undo step; null when nothing lies in it or after it. */
export function deleteFlaggedArea(store: ProjectStore, range: TimeRange): RangeDeleteResult | null {
  const { project } = store;
  const result = editTime(
    store,
    () => deleteTimeRange(project, range.startSec, range.endSec),
    ({ widthSec }) => {
      if (widthSec > 0) store.playheadSec = store.snapToFrame(range.startSec);
      return widthSec > 0;
    },
  );
  return result.widthSec > 0 ? result : null;
}
