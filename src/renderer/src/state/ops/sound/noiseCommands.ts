// What the user does about noise: switch its reduction, take it off, and teach it what the noise sounds like.

import { loudnessOf, pickNoisePrint, printFromRange } from '#shared/denoise/noisePrintPick';
import { findClips } from '#shared/project/clips';
import type { TimeRange } from '#shared/project/time';
import { peakInRange } from '#shared/sound/peakMath';
import type { DenoiseMode, NoisePrint } from '#shared/types/denoise';
import type { Clip } from '#shared/types/project';
import { keyText } from '../../keyText';
import { type Control, ports } from '../../ports';
import type { ProjectStore } from '../../projectStore';
import { spectrumReady } from '../../spectra';
import { flaggedArea } from '../marks/flags';
import {
  noiseClips,
  removeNoise,
  setNoiseAmount,
  setNoiseDeclick,
  setNoiseHum,
  setNoiseMode,
  setNoiseOn,
  setNoisePrints,
} from './noiseOps';

type Ids = readonly string[];

/** The clips that noise reduction applies to among the selected ones. */
export function noiseTargets({ project, selectedClipIds }: ProjectStore): string[] {
  // The answer can hold clips that are not selected, since noiseClips adds the linked ones.
  return noiseClips(project, selectedClipIds).map(({ id }) => id);
}

function switchNoise(store: ProjectStore, ids: Ids, on: boolean): boolean {
  // Like the wrappers below, this passes the change through store.edit, and the actions stay
  // silent or refuse when the answer is false.
  return store.edit(() => setNoiseOn(store.project, ids, on));
}

export function commitNoiseAmount(store: ProjectStore, ids: Ids, amount: number): boolean {
  return store.edit(() => setNoiseAmount(store.project, ids, amount));
}

export function switchNoiseMode(store: ProjectStore, ids: Ids, mode: DenoiseMode): boolean {
  return store.edit(() => setNoiseMode(store.project, ids, mode));
}

export function switchDeclick(store: ProjectStore, ids: Ids, on: boolean): boolean {
  return store.edit(() => setNoiseDeclick(store.project, ids, on));
}

export function switchHum(store: ProjectStore, ids: Ids, on: boolean): boolean {
  return store.edit(() => setNoiseHum(store.project, ids, on));
}

function learnNoisePrints(store: ProjectStore, prints: ReadonlyMap<string, NoisePrint>): boolean {
  // The map's keys name the clips, so this takes no separate list of ids.
  return store.edit(() => setNoisePrints(store.project, prints));
}

function deleteNoise(store: ProjectStore, ids: Ids): boolean {
  return store.edit(() => removeNoise(store.project, ids));
}

const NO_CLIP = 'select a clip with sound first (click it on the timeline).';

/**
 * Shared by the whole module: one Learn Noise run at a time, whichever clips or control started
 * it.
 */
let isLearning = false;

export function toggleNoiseAction(store: ProjectStore, key: Control | null): void {
  const { feedback } = ports;
  const ids = noiseTargets(store);
  const [first] = findClips(store.project, ids);
  if (!first) {
    feedback.refuse(key, `Reduce Noise: ${NO_CLIP}`);
    return;
  }
  // The first clip decides for all. If it is on and a second one is off, the press switches both
  // off; a first clip without settings switches all on.
  const on = !first.denoise?.on;
  if (!switchNoise(store, ids, on)) return;
  feedback.complete(key, key && 'fw-pop');
  feedback.status(
    on
      ? 'Noise reduction on: the cleaned sound plays once it is ready. Press again to compare with the original.'
      : 'Noise reduction off: the clip plays as recorded. The settings are kept.',
  );
}

export function removeNoiseAction(store: ProjectStore, key: Control | null): void {
  const { feedback } = ports;
  const ids = noiseTargets(store);
  // One clip with settings is enough to go on, even if those settings are switched off.
  if (!findClips(store.project, ids).some(({ denoise }) => denoise)) {
    feedback.refuse(key, 'Remove Noise Reduction: this clip has none.');
    return;
  }
  if (!deleteNoise(store, ids)) return;
  feedback.complete(key, key && 'fw-drop');
  feedback.status(`Noise reduction removed. ${keyText('edit.undo')} puts it back.`);
}

export async function learnNoiseAction(store: ProjectStore, key: Control | null): Promise<void> {
  const { feedback } = ports;
  const refuse = (why: string) => feedback.refuse(key, `Learn Noise: ${why}`);
  // Finding the prints can wait for a spectrum, so a second press can arrive during the run and is
  // turned away.
  if (isLearning) {
    refuse('still listening to the last press.');
    return;
  }
  const clips = findClips(store.project, noiseTargets(store));
  if (clips.length === 0) {
    refuse(NO_CLIP);
    return;
  }
  // Held from before the wait, so the check after it asks about the project in which the press was
  // made.
  const { opened } = store;
  // Set before the first await, which leaves no gap for a second run to start in.
  isLearning = true;
  try {
    feedback.status('Learn Noise: listening...');
    const learned = await findPrints(store, clips, flaggedArea(store));
    // Nothing is written or reported once that project has been closed during the wait; the
    // finally block still runs.
    if (opened.isClosed) return;
    const { prints, fromFlags, reason } = learned;
    // No first print means that no file gave one. With several files, the times in the message
    // below are those of the first print only.
    const [first] = prints.values();
    if (!first) {
      const because = reason ? ` (${reason})` : '';
      refuse(
        `no quiet half second in this clip${because}. Put two flags (F, then Shift+F) around a stretch with only ` +
          'room noise, then press again.',
      );
    } else if (!learnNoisePrints(store, prints)) {
      refuse('the same noise print is learned already.');
    } else {
      // These are times in the source file, not on the timeline.
      const [start, end] = [first.startSec, first.endSec].map((sec) => sec.toFixed(2));
      const where = fromFlags ? 'the flagged area' : `the quietest part (${start} - ${end} s in the file)`;
      feedback.complete(key, key && 'fw-flash', 'settle');
      feedback.status(
        `Learn Noise: learned from ${where}. Mode is Learned. Hear Removed plays what is taken out. ` +
          `${keyText('edit.undo')} undoes it.`,
      );
    }
  } finally {
    // Reached after a refusal, an early return or a thrown error too; otherwise one failure would
    // block all later presses.
    isLearning = false;
  }
}

interface Learned {
  /** By clip id. */
  readonly prints: ReadonlyMap<string, NoisePrint>;
  /** Whether any of the prints lies in the flagged area. */
  readonly fromFlags: boolean;
  /** Why the flagged area was no use. */
  readonly reason: string | null;
}

async function findPrints(
  store: ProjectStore,
  clips: readonly Clip[],
  flagged: TimeRange | null,
): Promise<Learned> {
  const prints = new Map<string, NoisePrint>();
  let fromFlags = false;
  let reason: string | null = null;
  // All pieces of a file take one print: each of its own would have the whole file cleaned anew for every piece.
  for (const assetId of new Set(clips.map((clip) => clip.assetId))) {
    // Selected pieces of the same file are tried together, because they will share the print.
    const pieces = clips.filter((clip) => clip.assetId === assetId);
    // printFromRange answers a print or, as a string, the reason why there is none. Without flags
    // nothing is tried.
    const tried = flagged ? pieces.map((clip) => printFromRange(clip, flagged.startSec, flagged.endSec)) : [];
    // The first piece that yields a print from the flagged area wins, even if other pieces failed.
    const flaggedPrint = tried.find((print) => typeof print !== 'string');
    // A reason is kept even when another piece or the fallback succeeds, but learnNoiseAction
    // shows it only when there are no prints at all.
    reason = tried.find((print) => typeof print === 'string') ?? reason;
    // The spectrum is fetched only when the flagged area gave nothing for this file.
    const print = flaggedPrint ?? (await quietestPart(store, assetId, pieces));
    // A file without a print is passed over, so the clips of other files can still learn theirs.
    if (!print) continue;
    fromFlags ||= print === flaggedPrint;
    // All pieces get the same object here; setNoisePrints copies it for each clip.
    for (const { id } of pieces) prints.set(id, print);
  }
  return { prints, fromFlags, reason };
}

async function quietestPart(
  store: ProjectStore,
  assetId: string,
  pieces: readonly Clip[],
): Promise<NoisePrint | null> {
  const path = store.getAsset(assetId)?.path;
  const spectrum = path ? await spectrumReady(path) : null;
  // An asset without a path and a spectrum that cannot be had both end as no print.
  if (!spectrum) return null;
  const loudness = loudnessOf(spectrum);
  // A piece in which no print is found contributes an empty list and drops out.
  const found = pieces.flatMap(
    ({ sourceInSec, sourceOutSec }) => pickNoisePrint(loudness, sourceInSec, sourceOutSec) ?? [],
  );
  const loudest = ({ startSec, endSec }: NoisePrint) => peakInRange(loudness, startSec, endSec);
  // Candidates are ranked by their loudest moment: with peaks of 0.2 and 0.05, the second is
  // chosen. An empty list gives null.
  return found.toSorted((a, b) => loudest(a) - loudest(b))[0] ?? null;
}
