// What clips are laid over and replace: marked while they are held, and named once they are down.

import { ClipIndex } from '#shared/project/clipIndex';
import { findClips } from '#shared/project/clips';
import { SpanList } from '#shared/project/spanList';
import { frameSec, type TimeRange } from '#shared/project/time';
import { clipEndSec } from '#shared/speed/clipTime';
import { type Clip, type MediaAsset, type Project, TIME_EPS } from '#shared/types/project';
import { plural } from '#shared/words';
import { copyOf } from '../../copyOf';
import { keyText } from '../../keyText';
import { clipsNear } from '../clips/near';
import type { TrackRange } from '../clips/tracks';
import { insertAsset } from './insert';

/** A stretch of a track where something of this medium was. */
export interface Covered extends TrackRange {
  readonly assetId: string;
  /** A covered picture whose own sound is still heard there. */
  readonly isHeard?: boolean;
}

/** Answers what is gone once clips have been laid over others. */
export type CoveredBy = (laidIds: readonly string[]) => Covered[];

/** What is left over by rounding is nothing to speak of. */
const MIN_FRAMES = 1.5;

/** To be called before the clips are put down. */
export function noteClips(project: Project): CoveredBy {
  const before = project.clips.map((clip) => {
    const { id, assetId, trackId, timelineStartSec } = clip;
    return { id, assetId, trackId, startSec: timelineStartSec, endSec: clipEndSec(clip) };
  });
  return (laidIds) => {
    const laid = new Set(laidIds);
    const index = new ClipIndex(project);
    const minSec = MIN_FRAMES * frameSec(project.canvas.fps);
    const others = before.filter(({ id }) => !laid.has(id)).sort((a, b) => a.startSec - b.startSec);
    const byTrack = new Map(
      project.tracks.map(({ id }) => [id, new SpanList(others.filter(({ trackId }) => trackId === id))]),
    );
    const under = (clip: Clip) =>
      byTrack.get(clip.trackId)?.between(clip.timelineStartSec, index.endSec(clip)) ?? [];
    return findClips(project, laidIds).flatMap((clip) =>
      under(clip)
        .map((was) => lostUnder(index, laid, clip, was))
        .filter(({ startSec, endSec }) => endSec - startSec > minSec)
        .map((lost) => ({ ...lost, isHeard: isStillHeard(index, laid, lost) })),
    );
  };
}

/** The part of what was under a clip that no longer shows anywhere, also not in a cross fade. */
function lostUnder(index: ClipIndex, laid: ReadonlySet<string>, above: Clip, was: Covered): Covered {
  let startSec = Math.max(was.startSec, above.timelineStartSec);
  let endSec = Math.min(was.endSec, index.endSec(above));
  for (const { clip } of index.clipsBetween(was.trackId, was.startSec, was.endSec)) {
    if (clip.assetId !== was.assetId || laid.has(clip.id)) continue;
    const shown = index.window(clip);
    if (clip.timelineStartSec < startSec) startSec = Math.max(startSec, shown.endSec);
    else endSec = Math.min(endSec, shown.startSec);
  }
  return { assetId: was.assetId, trackId: was.trackId, startSec, endSec };
}

function isStillHeard(index: ClipIndex, laid: ReadonlySet<string>, lost: Covered): boolean {
  const otherTracks = index.project.tracks.filter(({ id, kind }) => kind === 'audio' && id !== lost.trackId);
  const trackIds = otherTracks.map(({ id }) => id);
  return clipsNear(index, trackIds, lost.startSec + TIME_EPS, lost.endSec - TIME_EPS).some(
    ({ id, assetId }) => assetId === lost.assetId && !laid.has(id),
  );
}

/** What a medium would cover if it were put there. */
export function coveredByInsert(
  index: ClipIndex,
  asset: MediaAsset,
  atSec: number,
  trackId: string | null,
): Covered[] {
  const place = { startSec: atSec, endSec: atSec + asset.durationSec };
  return coveredIf(index, [place], (trial) => insertAsset(trial, asset, atSec, trackId));
}

/** What would be gone if clips were laid in these stretches of time; `lay` does that and answers their ids. */
export function coveredIf(
  index: ClipIndex,
  stretches: readonly TimeRange[],
  lay: (trial: Project) => readonly string[],
): Covered[] {
  const trial = copyAround(index, stretches);
  const coveredBy = noteClips(trial);
  return coveredBy(lay(trial));
}

/** The project with copies of the clips that touch these stretches of time, and without all others. */
function copyAround(index: ClipIndex, stretches: readonly TimeRange[]): Project {
  const { project } = index;
  const trackIds = project.tracks.map(({ id }) => id);
  const near = stretches.flatMap(({ startSec, endSec }) => clipsNear(index, trackIds, startSec, endSec));
  return { ...project, tracks: [...project.tracks], clips: copyOf([...new Set(near)]) };
}

/** Nothing when nothing was covered. */
export function coveredText({ assets }: Project, covered: readonly Covered[]): string {
  const mediaOf = (places: readonly Covered[]) => {
    const ids = new Set(places.map(({ assetId }) => assetId));
    return assets.filter(({ id }) => ids.has(id));
  };
  const [lost, heard] = [mediaOf(covered), mediaOf(covered.filter(({ isHeard }) => isHeard))];
  if (lost.length === 0) return '';
  const isOne = lost.length === 1;
  const whose =
    heard.length < lost.length ? `the sound of ${namesOf(heard)}` : `${isOne ? 'its' : 'their'} sound`;
  const staying = heard.length > 0 ? `; ${whose} stays` : '';
  return `Covered ${namesOf(lost)}${staying}. ${keyText('edit.undo')} brings ${isOne ? 'it' : 'them'} back.`;
}

function namesOf([first, ...others]: readonly MediaAsset[]): string {
  const name = first?.name ?? '';
  return others.length === 0 ? name : `${name} and ${plural(others.length, 'other')}`;
}
