import { parseSrt } from '#shared/captions/srt';
import { importFault, NO_SRT_LINES } from '#shared/media/importFaults';
import { partialFileNote } from '#shared/media/partialFile';
import { fileNameOf } from '#shared/paths';
import type { MediaProbe } from '#shared/types/media';
import type { MediaAsset } from '#shared/types/project';
import { plural, sentences } from '#shared/words';
import { uiEl } from '../faywick/uiRegistry';
import { binRow, showNewRow } from '../parts/mediaRows';
import { followFiles } from '../state/fileChanges';
import { assetAt } from '../state/knownMedia';
import { logError } from '../state/log';
import { oneStep, type StepRunner } from '../state/oneStep';
import { addCaptionFile } from '../state/ops/captions/files';
import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';

/** More would come into the bin in one go, and hold the window up. */
const FILES_AT_ONCE = 8;

/** Of a shorter import only the end is told. */
const SHORT_IMPORT_MS = 500;

/** Nothing of imported captions shows in the edit yet. */
const CAPTIONS_WAIT = 'Double-click the captions in the media bin to put them on the timeline.';

type ProbeFile = (path: string) => Promise<MediaProbe>;

/** What became of the files of one import. */
interface Outcome {
  readonly failedNames: string[];
  /** Why they failed, each reason once. */
  readonly failures: Set<string>;
  /** Was in the bin before. */
  readonly known: Set<MediaAsset>;
  /** The last one that was added; null for captions, which stand at the end of the bin. */
  newest: MediaAsset | null;
  addedCount: number;
  placedCount: number;
  /** The first clip of the movies that were placed. */
  placedClipId: string | undefined;
  hasCaptions: boolean;
  /** Captions whose alphabet could not be told. */
  readonly doubtfulNames: string[];
}

/** Lets the user pick files for the media bin. */
export async function importMedia(store: ProjectStore): Promise<void> {
  let paths: string[];
  try {
    paths = await ports.main.pickMediaFiles();
  } catch (error) {
    logError('Velloc: could not ask for media files', error);
    return;
  }
  await importPaths(store, paths);
}

/**
 * Brings files into the media bin, each once, and answers the media they stand for, whether new or there before.
 * The movies among the new ones also go on the timeline when that is empty, unless told otherwise. All of them are one
 * undo step, and whatever else `inStep` runs.
 */
export async function importPaths(
  store: ProjectStore,
  paths: readonly string[],
  placeMoviesIfEmpty = true,
  inStep = oneStep(store),
): Promise<MediaAsset[]> {
  const { opened } = store;
  const placesMovies = placeMoviesIfEmpty && store.project.clips.length === 0;
  const outcome: Outcome = {
    failedNames: [],
    failures: new Set(),
    known: new Set(),
    newest: null,
    addedCount: 0,
    placedCount: 0,
    placedClipId: undefined,
    hasCaptions: false,
    doubtfulNames: [],
  };
  const assets = new Set<MediaAsset>();
  const probeFile = probeAhead(store, paths);
  const startMs = store.nowMs();
  for (const [at, path] of paths.entries()) {
    if (store.nowMs() - startMs > SHORT_IMPORT_MS) {
      ports.feedback.progress(`Importing ${fileNameOf(path)}: ${at + 1} of ${paths.length} files.`);
    }
    try {
      const asset = await importPath(store, path, probeFile, placesMovies, outcome, inStep);
      if (asset) assets.add(asset);
    } catch (error) {
      logError(`Failed to import ${path}`, error);
      outcome.failedNames.push(fileNameOf(path));
      outcome.failures.add(importFault(path, (error as Error).message));
    }
    if (opened.isClosed) return [];
  }
  store.onClipArrived(outcome.placedClipId);
  report(outcome, placeMoviesIfEmpty);
  void tellPartialFiles([...assets].filter((asset) => !outcome.known.has(asset)));
  return [...assets];
}

/** While one file is awaited, the next ones are asked about, too. */
function probeAhead(store: ProjectStore, paths: readonly string[]): ProbeFile {
  const asked = new Map<string, Promise<MediaProbe>>();
  const ask = (path: string) => {
    const probe = asked.get(path) ?? ports.main.probeMedia(path);
    // A failure is told when the file's turn comes.
    probe.catch(() => {});
    asked.set(path, probe);
    return probe;
  };
  return (path) => {
    const probe = ask(path);
    const at = paths.indexOf(path);
    for (const next of paths.slice(at + 1, at + FILES_AT_ONCE)) {
      if (!isCaptionFile(next) && !assetAt(store.project.assets, next)) void ask(next);
    }
    return probe;
  };
}

function isCaptionFile(path: string): boolean {
  return /\.srt$/i.test(path);
}

async function importPath(
  store: ProjectStore,
  path: string,
  probeFile: ProbeFile,
  placesMovies: boolean,
  outcome: Outcome,
  inStep: StepRunner,
): Promise<MediaAsset | null> {
  if (isCaptionFile(path)) {
    if (!(await importSrtFile(store, path, inStep))) outcome.doubtfulNames.push(fileNameOf(path));
    outcome.newest = null;
    outcome.hasCaptions = true;
    outcome.addedCount += 1;
    return null;
  }
  const imported = await importMediaFile(store, path, probeFile, inStep);
  if (!imported) return null;
  const { asset, isKnown } = imported;
  if (isKnown) {
    outcome.known.add(asset);
    return asset;
  }
  outcome.newest = asset;
  outcome.addedCount += 1;
  if (placesMovies && asset.kind === 'video') {
    inStep((newUndoStep) => store.appendAssetToTimeline(asset.id, newUndoStep));
    outcome.placedCount += 1;
    outcome.placedClipId ??= store.selectedClipIds[0];
    // The next command means all of them, not the last one alone.
    if (outcome.placedCount > 1) store.selectClip(null);
  }
  return asset;
}

/** Says nothing to the user. Answers null when the project was closed meanwhile. */
export async function importMediaFile(
  store: ProjectStore,
  path: string,
  probeFile: ProbeFile = ports.main.probeMedia,
  inStep = oneStep(store),
): Promise<{ readonly asset: MediaAsset; readonly isKnown: boolean } | null> {
  const { opened } = store;
  const there = assetAt(store.project.assets, path);
  // Perhaps it was written anew, and is brought again for that.
  if (there) await followFiles(store, [there]);
  const probe = there ? null : await probeFile(path);
  if (opened.isClosed) return null;
  // Asked again: another import may have brought it meanwhile.
  const known = assetAt(store.project.assets, path);
  if (known) return { asset: known, isKnown: true };
  if (!probe) return null;
  const asset = inStep((newUndoStep) => store.addAssetFromProbe(probe, newUndoStep));
  return { asset, isKnown: false };
}

/** What was copied only in part plays and exports as if it was whole, but for its missing end. */
async function tellPartialFiles(assets: readonly MediaAsset[]): Promise<void> {
  const parts = await Promise.all(assets.map(({ path }) => ports.main.mediaPart(path).catch(() => null)));
  const notes = assets.flatMap(({ path }, index) => {
    const part = parts[index];
    return part ? [partialFileNote(path, part)] : [];
  });
  if (notes.length > 0) ports.feedback.refuse(uiEl('mediaBin'), `Import: ${notes.join(' ')}`);
}

/** Adds the captions of an SRT file, timed to the edit. Answers whether their letters are certain to be right. */
async function importSrtFile(store: ProjectStore, path: string, inStep: StepRunner): Promise<boolean> {
  const { opened } = store;
  const { text, isCertain } = await ports.main.readSrt(path);
  const cues = parseSrt(text);
  if (cues.length === 0) throw new Error(NO_SRT_LINES);
  if (!opened.isClosed) inStep((newUndoStep) => addCaptionFile(store, path, cues, newUndoStep));
  return isCertain;
}

function report(
  { failedNames, failures, known, newest, addedCount, placedCount, hasCaptions, doubtfulNames }: Outcome,
  refusesKnown: boolean,
): void {
  const { feedback } = ports;
  const bin = uiEl('mediaBin');
  const [firstKnown] = known;
  const already = firstKnown
    ? `Already in the media bin, not added again: ${[...known].map(({ name }) => name).join(', ')}.`
    : '';

  if (failedNames.length > 0) {
    const failed = `Import: could not read ${failedNames.join(', ')}.`;
    feedback.refuse(bin, sentences(failed, ...failures, already));
  } else if (addedCount > 0) {
    feedback.complete(showNewRow(newest?.id), 'fw-pop');
    const imported = `Imported ${plural(addedCount, 'file')}.`;
    const doubt =
      doubtfulNames.length > 0
        ? `The letters of ${doubtfulNames.join(', ')} may be wrong: nothing tells in which alphabet they are written. ` +
          'If they are, save them as UTF-8 and import them again.'
        : '';
    feedback.status(
      sentences(imported, placedText(placedCount), doubt || (hasCaptions ? CAPTIONS_WAIT : ''), already),
    );
  } else if (firstKnown && refusesKnown) {
    feedback.refuse(binRow(firstKnown.id) ?? bin, already);
  } else if (firstKnown) {
    feedback.status(already);
  }
}

function placedText(count: number): string {
  if (count === 0) return '';
  return `Placed ${count === 1 ? 'the movie' : `${count} movies`} on the empty timeline.`;
}
