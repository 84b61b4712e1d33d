// Captions are edited where they are stored: in the media files, in source seconds, or in the edit itself.

import { storedCaptions } from '#shared/captions/storedCaptions';
import { timelineCaptionRefs } from '#shared/captions/timelineCaptions';
import { ClipIndex } from '#shared/project/clipIndex';
import { frameSec } from '#shared/project/time';
import type { CaptionCue } from '#shared/types/captions';
import type { MediaAsset, Project } from '#shared/types/project';
import type { SoundItem } from '#shared/types/soundItem';
import { ports } from '../../ports';
import type { ProjectStore } from '../../projectStore';
import { heardFiles, type SpeechShares, type SpokenLine, voiceOf } from './places';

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

/**
 * Puts lines that are timed to the edit in place of its captions, unless none of them lands on it. `language`: the code of
 * theirs; empty when nobody has told it.
 */
export function applyEditCaptions(
  store: ProjectStore,
  cues: readonly CaptionCue[],
  speech: SpeechShares,
  language = '',
): PlacedCaptions {
  let counts: PlacedCaptions = { placed: 0, unspoken: 0, dropped: 0 };
  store.edit(() => {
    counts = replaceEditCaptions(store.project, cues, speech, language);
    return counts.placed > 0;
  });
  return counts;
}

function setCaptionText(project: Project, source: CaptionCue, text: string): boolean {
  const words = text.replace(/\s+/g, ' ').trim();
  const isStored = storedCaptions(project).some((captions) => captions.includes(source));
  if (!isStored || words === '' || words === source.text) return false;
  source.text = words;
  return true;
}

function deleteCaption(project: Project, source: CaptionCue): boolean {
  for (const captions of storedCaptions(project)) {
    const at = captions.indexOf(source);
    if (at < 0) continue;
    captions.splice(at, 1);
    return true;
  }
  return false;
}

export interface PlacedCaptions {
  readonly placed: number;
  /** How many of the placed lines no sound speaks: they stay where they are on the timeline. */
  readonly unspoken: number;
  /** Lines that begin after the end of the edit. */
  readonly dropped: number;
}

/** Lines of parts that are cut away stay. Without a line that lands on the timeline nothing changes. */
function replaceEditCaptions(
  project: Project,
  cues: readonly CaptionCue[],
  speech: SpeechShares,
  language: string,
): PlacedCaptions {
  const endSec = new ClipIndex(project).lastEndSec();
  const landing = cues.filter(({ startSec }) => startSec < endSec);
  const dropped = cues.length - landing.length;
  if (landing.length === 0) return { placed: 0, unspoken: 0, dropped };

  const heard = heardFiles(project);
  const known = knownLines(project);
  const voice = voiceOf(landing, heard, speech);
  const unspoken: CaptionCue[] = [];
  const spoken = new Map<MediaAsset, CaptionCue[]>();
  const toleranceSec = frameSec(project.canvas.fps);
  for (const cue of landing) {
    const place = known(cue) ?? voice(cue);
    if (!place) {
      unspoken.push({ ...cue });
      continue;
    }
    const lines = spoken.get(place.asset) ?? [];
    spoken.set(place.asset, lines);
    // A file that is heard twice shows its lines twice: they come back as one.
    const isSame = ({ text, startSec }: CaptionCue) =>
      text === cue.text && Math.abs(startSec - place.line.startSec) <= toleranceSec;
    if (!lines.some(isSame)) lines.push(place.line);
  }

  for (const asset of new Set(heard.map((one) => one.asset))) {
    const sounds = heard.filter((one) => one.asset === asset).map(({ sound }) => sound);
    const silent = asset.captions?.filter((cue) => !sounds.some((sound) => isHeard(cue, sound))) ?? [];
    const lines = [...silent, ...(spoken.get(asset) ?? [])];
    if (asset.captions || lines.length > 0) {
      asset.captions = lines.sort((a, b) => a.startSec - b.startSec);
    }
    if (language !== '' && spoken.has(asset)) asset.captionsLanguage = language;
  }
  delete project.captions;
  if (unspoken.length > 0) project.captions = unspoken;
  if (language !== '') project.captionsLanguage = language;
  return { placed: landing.length, unspoken: unspoken.length, dropped };
}

/** Captions that were saved and corrected go back to where they came from. */
function knownLines(project: Project): (cue: CaptionCue) => SpokenLine | undefined {
  const toleranceSec = frameSec(project.canvas.fps);
  const isNear = (a: number, b: number) => Math.abs(a - b) <= toleranceSec;
  const assets = new Map(project.assets.map((asset) => [asset.id, asset]));
  const refs = timelineCaptionRefs(project).flatMap(({ cue, source, assetId }) => {
    const asset = assetId === null ? undefined : assets.get(assetId);
    return asset ? { cue, source, asset } : [];
  });
  return ({ startSec, endSec, text }) => {
    const there = refs.filter(({ cue }) => isNear(cue.startSec, startSec) && isNear(cue.endSec, endSec));
    // Two may talk at once.
    const ref = there.find(({ cue }) => cue.text === text) ?? there[0];
    return ref && { asset: ref.asset, line: { ...ref.source, text } };
  };
}

/** Lines that nothing spoke give way to those of a medium that speaks there after all. */
export function giveWayTo(project: Project, assetId: string): void {
  if (!project.captions) return;
  const spoken = timelineCaptionRefs(project).filter((ref) => ref.assetId === assetId);
  const isSpoken = ({ startSec, endSec }: CaptionCue) =>
    spoken.some(({ cue }) => cue.startSec < endSec && cue.endSec > startSec);
  project.captions = project.captions.filter((cue) => !isSpoken(cue));
}

function isHeard({ startSec, endSec }: CaptionCue, { sourceInSec, sourceDurSec }: SoundItem): boolean {
  return endSec > sourceInSec && startSec < sourceInSec + sourceDurSec;
}
