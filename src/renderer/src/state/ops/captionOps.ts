// Captions are edited where they are stored: in the media files, in source seconds.

import { captionSounds } from '#shared/captions/timelineCaptions';
import { frameSec } from '#shared/project/time';
import { layerSourceAt, layerTimeAt } from '#shared/speed/speedRamp';
import type { CaptionCue } from '#shared/types/captions';
import type { MediaAsset, Project } from '#shared/types/project';
import type { SoundItem } from '#shared/types/soundItem';
import { ports } from '../ports';
import type { ProjectStore } from '../projectStore';
import { audibleClips } from './quietParts';

export function editCaptionText(store: ProjectStore, source: CaptionCue, text: string): boolean {
  return store.edit(() => setCaptionText(store.project, source, text));
}

export function removeCaption(store: ProjectStore, source: CaptionCue): boolean {
  return store.edit(() => deleteCaption(store.project, source));
}

const SHOWN_CHARS = 40;

/** Answers whether there was a line to delete. */
export function deletePickedCaption(store: ProjectStore): boolean {
  const { picked } = store.view;
  if (picked?.kind !== 'caption') return false;
  const { text } = picked.line;
  removeCaption(store, picked.line);
  const shown = text.length > SHOWN_CHARS ? `${text.slice(0, SHOWN_CHARS)}...` : text;
  ports.feedback.complete(null, null, 'settle');
  ports.feedback.status(`Removed the caption "${shown}".`);
  return true;
}

/** Puts lines that are timed to the edit in place of its captions, unless none of them lands on a sound. */
export function applyEditCaptions(store: ProjectStore, cues: readonly CaptionCue[]): PlacedCaptions {
  let counts: PlacedCaptions = { placed: 0, dropped: 0, removed: 0 };
  store.edit(() => {
    counts = replaceEditCaptions(store.project, cues);
    return counts.placed > 0;
  });
  return counts;
}

function setCaptionText({ assets }: Project, source: CaptionCue, text: string): boolean {
  const words = text.replace(/\s+/g, ' ').trim();
  const isStored = assets.some(({ captions }) => captions?.includes(source));
  if (!isStored || words === '' || words === source.text) return false;
  source.text = words;
  return true;
}

function deleteCaption({ assets }: Project, source: CaptionCue): boolean {
  for (const { captions } of assets) {
    const at = captions?.indexOf(source) ?? -1;
    if (at < 0) continue;
    captions?.splice(at, 1);
    return true;
  }
  return false;
}

export interface PlacedCaptions {
  readonly placed: number;
  /** Lines that fell where nothing is heard. */
  readonly dropped: number;
  /** Earlier lines that were heard on the timeline. */
  readonly removed: number;
}

/** The stretch of a file that one sound plays. */
interface HeardFile {
  readonly sound: SoundItem;
  readonly asset: MediaAsset;
  readonly endSec: number;
  /** Muted or turned down: it still has its captions. */
  readonly isSilent: boolean;
}

/** Lines of parts that are cut away stay. Without a line that lands on a sound nothing changes. */
function replaceEditCaptions(project: Project, cues: readonly CaptionCue[]): PlacedCaptions {
  const heard = heardFiles(project);
  const kept = new Map<MediaAsset, CaptionCue[]>();
  let removed = 0;
  for (const asset of new Set(heard.map((one) => one.asset))) {
    const ranges = heard.filter((one) => one.asset === asset).map(({ sound }) => sound);
    const captions = asset.captions ?? [];
    const silent = captions.filter((cue) => !ranges.some((sound) => isHeard(cue, sound)));
    removed += captions.length - silent.length;
    kept.set(asset, silent);
  }

  const added = new Map<MediaAsset, CaptionCue[]>();
  const toleranceSec = frameSec(project.canvas.fps);
  let placed = 0;
  for (const cue of cues) {
    const place = placeFor(cue, heard);
    if (!place) continue;
    placed += 1;
    const line = sourceCue(cue, place);
    const lines = added.get(place.asset) ?? [];
    added.set(place.asset, lines);
    // A file that is heard twice shows its lines twice: they come back as one.
    const isSame = ({ text, startSec }: CaptionCue) =>
      text === line.text && Math.abs(startSec - line.startSec) <= toleranceSec;
    if (!lines.some(isSame)) lines.push(line);
  }

  if (placed > 0) {
    for (const [asset, captions] of kept) {
      const lines = [...captions, ...(added.get(asset) ?? [])];
      if (asset.captions || lines.length > 0) {
        asset.captions = lines.sort((a, b) => a.startSec - b.startSec);
      }
    }
  }
  return { placed, dropped: cues.length - placed, removed };
}

function heardFiles(project: Project): HeardFile[] {
  const assets = new Map(project.assets.map((asset) => [asset.id, asset]));
  const assetOfClip = new Map(project.clips.map(({ id, assetId }) => [id, assets.get(assetId)]));
  const audible = new Set(audibleClips(project).map(({ id }) => id));
  return captionSounds(project).flatMap((sound) => {
    const asset = assetOfClip.get(sound.clipId);
    const endSec = sound.startSec + layerTimeAt(sound, sound.sourceDurSec);
    return asset ? [{ sound, asset, endSec, isSilent: !audible.has(sound.clipId) }] : [];
  });
}

function isHeard({ startSec, endSec }: CaptionCue, { sourceInSec, sourceDurSec }: SoundItem): boolean {
  return endSec > sourceInSec && startSec < sourceInSec + sourceDurSec;
}

/**
 * What is heard in the middle of a line, and rather a file that had captions than music under it. The muted sound of a
 * camera may go at any time, and would take its lines along.
 */
function placeFor({ startSec, endSec }: CaptionCue, heard: readonly HeardFile[]): HeardFile | undefined {
  const middleSec = (startSec + endSec) / 2;
  const there = heard.filter((one) => one.sound.startSec <= middleSec && middleSec < one.endSec);
  const voice = there.find(({ asset }) => asset.captions?.length);
  return voice ?? there.find(({ isSilent }) => !isSilent) ?? there[0];
}

function sourceCue({ startSec, endSec, text }: CaptionCue, { sound, endSec: heardEndSec }: HeardFile) {
  const sourceSec = (sec: number) =>
    sound.sourceInSec +
    layerSourceAt(sound, Math.min(heardEndSec, Math.max(sound.startSec, sec)) - sound.startSec);
  return { startSec: sourceSec(startSec), endSec: sourceSec(endSec), text };
}
