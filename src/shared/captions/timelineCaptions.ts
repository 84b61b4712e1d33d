// Captions belong to the media that speak them. Those of an edit are worked out from what is heard on the timeline;
// lines that nothing speaks lie there by themselves.

import { ClipIndex } from '../project/clipIndex';
import { SpanList } from '../project/spanList';
import { soundItems } from '../sound/soundItems';
import { layerTimeAt } from '../speed/speedRamp';
import {
  type CaptionCue,
  MIN_CUE_SEC,
  type TimelineCaptionRef,
  type TimelineFiller,
} from '../types/captions';
import { type MediaAsset, type Project, TIME_EPS } from '../types/project';
import type { SoundItem } from '../types/soundItem';
import { JOIN_EPS } from '../types/timing';

/** The edit's sounds, which take long to work out: asked for only where something is said. */
type FindSounds = () => readonly SoundItem[];

export function timelineCaptions(project: Project): CaptionCue[] {
  return timelineCaptionRefs(project).map(({ cue }) => cue);
}

/** Sorted by start. */
export function timelineCaptionRefs(
  project: Project,
  findSounds: FindSounds = () => captionSounds(project),
): TimelineCaptionRef[] {
  const isLongEnough = ({ cue }: TimelineCaptionRef) => cue.endSec - cue.startSec >= MIN_CUE_SEC;
  const spoken = joinAtCuts(heardOnTimeline(project, 'captions', findSounds))
    .map(({ source, startSec, endSec, assetId }) => ({
      cue: { startSec, endSec, text: source.text },
      assetId,
      source,
    }))
    .filter(isLongEnough);
  if (!project.captions?.length) return spoken;
  // What lies after the end of the edit comes back with clips that reach there.
  const lastSec = new ClipIndex(project).lastEndSec();
  const unspoken = project.captions
    .map((source) => ({
      cue: { ...source, endSec: Math.min(source.endSec, lastSec) },
      assetId: null,
      source,
    }))
    .filter(isLongEnough);
  return [...spoken, ...unspoken].sort((a, b) => a.cue.startSec - b.cue.startSec);
}

/** A line that is still being said after a cut is one line, not the same words twice. */
function joinAtCuts<Source>(spans: readonly HeardSpan<Source>[]): HeardSpan<Source>[] {
  const latest = new Map<Source, HeardSpan<Source>>();
  return spans.filter((span) => {
    const before = latest.get(span.source);
    const goesOn =
      before && span.startSec < before.endSec + JOIN_EPS && span.sourceStartSec > before.sourceStartSec;
    if (goesOn) before.endSec = Math.max(before.endSec, span.endSec);
    else latest.set(span.source, span);
    return !goesOn;
  });
}

/** Sorted by start. */
export function timelineFillers(project: Project, findSounds: FindSounds): TimelineFiller[] {
  return heardOnTimeline(project, 'fillers', findSounds).map(
    ({ source: { kind, text }, startSec, endSec, clipId }) => ({ startSec, endSec, kind, text, clipId }),
  );
}

/** The cue shown at a time: of several the one that started last. */
export function captionAt<Cue extends CaptionCue>(cues: readonly Cue[], sec: number): Cue | undefined {
  let shown: Cue | undefined;
  for (const cue of cues) {
    if (cue.startSec > sec + TIME_EPS) break;
    if (cue.endSec > sec + TIME_EPS) shown = cue;
  }
  return shown;
}

/** What `captionAt` answers over time: a line that another one covers for a while goes on after it. */
export function captionsInTurn(cues: readonly CaptionCue[]): CaptionCue[] {
  const shown: CaptionCue[] = [];
  /** The one that started last is on top. */
  const begun: CaptionCue[] = [];
  let atSec = 0;
  const showUntil = (sec: number) => {
    for (let top = begun.at(-1); top && atSec < sec; top = begun.at(-1)) {
      const endSec = Math.min(top.endSec, sec);
      if (endSec > atSec) shown.push({ ...top, startSec: atSec, endSec });
      atSec = Math.max(atSec, endSec);
      if (top.endSec <= atSec) begun.pop();
    }
    atSec = sec;
  };
  for (const cue of cues) {
    showUntil(cue.startSec);
    begun.push(cue);
  }
  showUntil(Infinity);
  return shown;
}

/** Every sound of the edit: silence takes no captions away. */
export function captionSounds(project: Project): SoundItem[] {
  return soundItems(new ClipIndex(project), { withSilent: true });
}

/** A part of a file's speech where a clip plays it. */
interface HeardSpan<Source> {
  readonly source: Source;
  /** Where in the file it begins. */
  readonly sourceStartSec: number;
  /** Timeline seconds. */
  readonly startSec: number;
  endSec: number;
  readonly clipId: string;
  readonly assetId: string;
}

function heardOnTimeline<List extends 'captions' | 'fillers'>(
  project: Project,
  list: List,
  findSounds: FindSounds,
): HeardSpan<NonNullable<MediaAsset[List]>[number]>[] {
  type Source = NonNullable<MediaAsset[List]>[number];
  const spoken = new Map<string, SpanList<Source>>();
  for (const { id, [list]: sources } of project.assets as (MediaAsset & Record<List, Source[]>)[]) {
    if (sources?.length) spoken.set(id, new SpanList(sources.toSorted((a, b) => a.startSec - b.startSec)));
  }
  if (spoken.size === 0) return [];
  const assetIdOf = new Map(project.clips.map(({ id, assetId }) => [id, assetId]));
  return findSounds()
    .flatMap((sound) => {
      const { clipId, startSec, sourceInSec, sourceDurSec } = sound;
      const sourceOutSec = sourceInSec + sourceDurSec;
      const assetId = assetIdOf.get(clipId) ?? '';
      const timelineSec = (sourceSec: number) => startSec + layerTimeAt(sound, sourceSec - sourceInSec);
      // Written out: with thousands of lines, each edit would wait for objects that are put together from others.
      return (spoken.get(assetId)?.between(sourceInSec, sourceOutSec) ?? []).map((source) => ({
        source,
        clipId,
        assetId,
        sourceStartSec: Math.max(source.startSec, sourceInSec),
        startSec: timelineSec(Math.max(source.startSec, sourceInSec)),
        endSec: timelineSec(Math.min(source.endSec, sourceOutSec)),
      }));
    })
    .filter(({ startSec, endSec }) => endSec > startSec)
    .sort((a, b) => a.startSec - b.startSec);
}
