// Which sound speaks the lines of a caption file. They are stored with it, and so stay under its words wherever it goes.

import { captionSounds } from '#shared/captions/timelineCaptions';
import type { TimeRange } from '#shared/project/time';
import { layerSourceAt, layerTimeAt } from '#shared/speed/speedRamp';
import type { CaptionCue } from '#shared/types/captions';
import type { MediaAsset, Project } from '#shared/types/project';
import type { SoundItem } from '#shared/types/soundItem';
import { JOIN_EPS } from '#shared/types/timing';
import { audibleClips } from '../speed/quietParts';

/** The stretch of a file that one sound plays. */
export interface HeardFile {
  readonly sound: SoundItem;
  readonly asset: MediaAsset;
  readonly endSec: number;
  /** Muted or turned down: it still has its captions. */
  readonly isSilent: boolean;
}

/** By medium, how much of what it plays under the lines is speech, 0 to 1. What is not in it doesn't speak. */
export type SpeechShares = ReadonlyMap<string, number>;

/** A sound with less speech in it doesn't speak. */
export const SPEAKING_SHARE = 0.4;

/** The muted sound of a camera may go at any time, and would take its lines along. */
const SILENT_WEIGHT = 0.001;

export function heardFiles(project: Project): HeardFile[] {
  const assets = new Map(project.assets.map((asset) => [asset.id, asset]));
  const assetOfClip = new Map(project.clips.map(({ id, assetId }) => [id, assets.get(assetId)]));
  const audible = new Set(audibleClips(project).map(({ id }) => id));
  return captionSounds(project).flatMap((sound) => {
    const asset = assetOfClip.get(sound.clipId);
    const endSec = sound.startSec + layerTimeAt(sound, sound.sourceDurSec);
    return asset ? [{ sound, asset, endSec, isSilent: !audible.has(sound.clipId) }] : [];
  });
}

/** What a medium plays under some lines. */
export interface FileUnderLines {
  readonly asset: MediaAsset;
  readonly cues: readonly CaptionCue[];
  /** Where the lines lie, in seconds of the file. */
  readonly ranges: readonly TimeRange[];
}

/** Files that can be heard come first, and of them those with the most lines. */
export function filesUnder(cues: readonly CaptionCue[], heard: readonly HeardFile[]): FileUnderLines[] {
  const files = new Map<MediaAsset, { cues: CaptionCue[]; ranges: TimeRange[]; weight: number }>();
  for (const one of heard) {
    const held = cues.filter((cue) => isUnder(one, cue));
    const file = files.get(one.asset) ?? { cues: [], ranges: [], weight: 0 };
    files.set(one.asset, file);
    file.cues.push(...held);
    file.ranges.push(...held.map((cue) => inSource(cue, one, one)));
    file.weight += held.length * (one.isSilent ? SILENT_WEIGHT : 1);
  }
  return [...files]
    .filter(([, { weight }]) => weight > 0)
    .sort(([, a], [, b]) => b.weight - a.weight)
    .map(([asset, file]) => ({ asset, cues: file.cues, ranges: file.ranges }));
}

export interface SpokenLine {
  readonly asset: MediaAsset;
  /** In seconds of the file. */
  readonly line: CaptionCue;
}

/**
 * One voice speaks all lines: that of the track which speaks for the longest time under them. Only where it says
 * nothing other voices are asked. Answers null for a line that nobody speaks.
 */
export function voiceOf(
  cues: readonly CaptionCue[],
  heard: readonly HeardFile[],
  speech: SpeechShares,
): (cue: CaptionCue) => SpokenLine | null {
  const tracks = new Map<string, { row: HeardFile[]; weight: number }>();
  for (const one of heard) {
    const share = speech.get(one.asset.id) ?? 0;
    if (share < SPEAKING_SHARE) continue;
    const { trackId, startSec } = one.sound;
    const track = tracks.get(trackId) ?? { row: [], weight: 0 };
    tracks.set(trackId, track);
    track.row.push(one);
    for (const cue of cues) {
      const heldSec = Math.min(cue.endSec, one.endSec) - Math.max(cue.startSec, startSec);
      track.weight += Math.max(0, heldSec) * share * (one.isSilent ? SILENT_WEIGHT : 1);
    }
  }
  const rows = [...tracks.values()].sort((a, b) => b.weight - a.weight).map(({ row }) => row);
  return (cue) => {
    for (const row of rows) {
      const at = row.findIndex((one) => isUnder(one, cue));
      if (at >= 0) return spokenLine(cue, row, at);
    }
    return null;
  };
}

/** Whether the sound plays in the middle of the line. */
function isUnder({ sound, endSec }: HeardFile, cue: CaptionCue): boolean {
  const middleSec = (cue.startSec + cue.endSec) / 2;
  return sound.startSec <= middleSec && middleSec < endSec;
}

/** A line may go on over cuts of its voice. */
function spokenLine(cue: CaptionCue, row: readonly HeardFile[], at: number): SpokenLine {
  let [first, last] = [at, at];
  while (cue.startSec < (row[first] as HeardFile).sound.startSec && goesOn(row[first - 1], row[first]))
    first -= 1;
  while (cue.endSec > (row[last] as HeardFile).endSec && goesOn(row[last], row[last + 1])) last += 1;
  const { asset } = row[at] as HeardFile;
  const range = inSource(cue, row[first] as HeardFile, row[last] as HeardFile);
  return { asset, line: { ...range, text: cue.text } };
}

/** Whether the next sound plays a later part of the same file right after this one. */
function goesOn(one: HeardFile | undefined, next: HeardFile | undefined): boolean {
  return (
    one !== undefined &&
    one.asset === next?.asset &&
    next.sound.startSec - one.endSec < JOIN_EPS &&
    next.sound.sourceInSec > one.sound.sourceInSec
  );
}

function inSource({ startSec, endSec }: CaptionCue, first: HeardFile, last: HeardFile): TimeRange {
  const sourceSec = ({ sound, endSec: heardEndSec }: HeardFile, sec: number) =>
    sound.sourceInSec +
    layerSourceAt(sound, Math.min(heardEndSec, Math.max(sound.startSec, sec)) - sound.startSec);
  return { startSec: sourceSec(first, startSec), endSec: sourceSec(last, endSec) };
}
