// Which files the window plays through a copy that the main process made, and what the user is told about it.

import { toMediaUrl } from '#desktop/page/mediaUrl';
import { DISK_FAULTS } from '#shared/diskFaults';
import { activeGrade, takesStoredColors } from '#shared/grade/activeGrade';
import { fileNameOf } from '#shared/paths';
import type { PlaybackState, ProxyProgress } from '#shared/types/media';
import type { MediaAsset, Project } from '#shared/types/project';
import { withoutFullStop } from '#shared/words';
import { followFiles, isOutdated, onFileChanged } from '../state/fileChanges';
import { logError } from '../state/log';
import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import { onUnplayable, releaseMedia } from './mediaFollower';

const copies = new Map<string, string>();
/** Copies with the colours that are stored in a film, where the player shows others. */
const storedCopies = new Map<string, string>();
const asked = new Set<string>();
const askedForStored = new Set<string>();
/** Files and copies on which a player has failed. */
const unplayable = new Set<string>();
/** Copies that were damaged. */
const madeAnew = new Set<string>();
/** Files and copies with which a player can't keep up. */
const tooSlow = new Set<string>();
/** How many slow seeks in a row a file or copy has had. */
const slowSeeks = new Map<string, number>();
/** Files whose copies the user was told to be in the making, and waits for. */
const awaited = new Set<string>();
/** Films of which only trying tells whether they play, until the edit shows them. */
const untried = new Set<string>();
/** Files whose copies the disk did not take, as the user knows. */
const unwritten = new Set<string>();
const unwrittenStored = new Set<string>();
let onCopyReady = () => {};
let onOutdated = () => {};
let lastProgress = '';

/** The path of the ready preview copy that stands in for a file, if need be with its stored colours. */
export function playableCopyOf(path: string, isStored = false): string | undefined {
  return (isStored ? storedCopies.get(path) : undefined) ?? copies.get(path);
}

/** Players go on with what they have read of an address: what was made anew needs another one. */
export function copyVersion(copyPath: string): number | undefined {
  return madeAnew.has(copyPath) ? 1 : undefined;
}

/** Asks for preview copies of the project's files that the player cannot read, and tells how they come on. */
export function watchPlayback(store: ProjectStore): void {
  onCopyReady = () => store.notifyWindow();
  onOutdated = () => void followFiles(store);
  ports.main.onProxyProgress(tellProgress);
  const askAboutNewFiles = () => {
    for (const asset of store.project.assets) {
      if (!mayNeedCopy(asset) || asked.has(asset.path)) continue;
      asked.add(asset.path);
      void ask(asset.path).then(() => tryFilms(store.project));
    }
    for (const path of filmsWithCameraCurve(store.project)) {
      if (askedForStored.has(path)) continue;
      askedForStored.add(path);
      void askForStored(path);
    }
  };
  store.subscribe((change) => {
    if (change !== 'document') return;
    askAboutNewFiles();
    tryFilms(store.project);
  });
  // Until the answer is there, the copy of what the file was before plays on.
  onFileChanged((path) => {
    unplayable.delete(path);
    tooSlow.delete(path);
    asked.delete(path);
    askedForStored.delete(path);
  });
  askAboutNewFiles();
}

/** A copy takes its time, so the player tries each film of the edit before anybody looks at it. */
function tryFilms({ assets, clips }: Project): void {
  if (untried.size === 0) return;
  const used = new Set(clips.map(({ assetId }) => assetId));
  for (const { id, path } of assets) {
    if (used.has(id) && untried.delete(path)) tryFilm(path);
  }
}

function tryFilm(path: string): void {
  const video = document.createElement('video');
  video.preload = 'metadata';
  onUnplayable(video, () => void ask(path, path, { isAwaited: false }));
  for (const event of ['loadedmetadata', 'error']) {
    video.addEventListener(event, () => releaseMedia(video), { once: true });
  }
  video.src = toMediaUrl(path);
}

/** A player failed on this file or its copy: asks once for a better one, whatever the facts say, and before all others. */
export async function reportUnplayable(path: string, isStored = false): Promise<void> {
  const played = playableCopyOf(path, isStored) ?? path;
  if (unplayable.has(played)) return;
  unplayable.add(played);
  // It may have been reading what the file was before.
  if (await isOutdated(path)) onOutdated();
  else if (played === storedCopies.get(path)) await askForStored(path, played);
  else await ask(path, played);
}

/** A seek that takes longer comes too late for a cut. */
const SLOW_SEEK_SEC = 0.5;
/** A busy machine makes one or two slow. */
const SLOW_SEEKS = 3;

/** A player that can't keep up with a film has failed on it, too: the film gets a copy that is lighter. */
export function noteSeek(path: string, tookSec: number): void {
  const played = copies.get(path) ?? path;
  const slowInRow = tookSec > SLOW_SEEK_SEC ? (slowSeeks.get(played) ?? 0) + 1 : 0;
  slowSeeks.set(played, slowInRow);
  if (slowInRow < SLOW_SEEKS || tooSlow.has(played)) return;
  tooSlow.add(played);
  void ask(path, played, { isOnlySlow: true });
}

/** The user returns, and may have made room for copies that found none. */
export function retryCopies({ assets }: Project): void {
  for (const { path } of assets) {
    if (unwrittenStored.has(path)) void askForStored(path);
    if (!unwritten.has(path)) continue;
    const played = copies.get(path) ?? path;
    const hasFailed = unplayable.has(played);
    const isOnlySlow = !hasFailed && tooSlow.has(played);
    void ask(path, hasFailed || isOnlySlow ? played : undefined, { isOnlySlow });
  }
}

/** The window shows these as they are. One whose content is something else is noticed when it doesn't load. */
const USUAL_PICTURE = /\.(png|jpe?g|webp|gif|bmp|avif)$/i;

function mayNeedCopy({ kind, path }: MediaAsset): boolean {
  return kind !== 'image' || !USUAL_PICTURE.test(path);
}

function filmsWithCameraCurve({ tracks, clips, assets }: Project): Set<string> {
  const trackIds = tracks.filter(({ grade }) => takesStoredColors(activeGrade(grade))).map(({ id }) => id);
  if (trackIds.length === 0) return new Set();
  const shown = clips.filter(({ trackId }) => trackIds.includes(trackId));
  const used = new Set(shown.map(({ assetId }) => assetId));
  return new Set(assets.flatMap(({ id, kind, path }) => (kind === 'video' && used.has(id) ? path : [])));
}

/** Nobody needs to hear of a copy for whose film nobody waits yet. */
async function ask(
  path: string,
  failedOn?: string,
  { isAwaited = true, isOnlySlow = false } = {},
): Promise<void> {
  try {
    const state = await ports.main.preparePlayback(path, failedOn, ...(isOnlySlow ? [true] : []));
    if (isAwaited || state.kind !== 'making') apply(path, state);
  } catch (error) {
    logError('[playback] prepare failed', error);
  }
}

async function askForStored(path: string, failedOn?: string): Promise<void> {
  try {
    apply(path, await ports.main.prepareStoredColors(path, failedOn), true);
  } catch (error) {
    logError('[playback] prepare failed', error);
  }
}

function apply(path: string, state: PlaybackState, isStored = false): void {
  const { feedback } = ports;
  const name = fileNameOf(path);
  const ready = isStored ? storedCopies : copies;
  const refused = isStored ? unwrittenStored : unwritten;
  const wasRefused = refused.has(path);
  const isRefused = state.kind === 'failed' && Object.values<string>(DISK_FAULTS).includes(state.why);
  if (isRefused) refused.add(path);
  else if (state.kind !== 'making') refused.delete(path);
  if (state.kind === 'native') {
    if (ready.delete(path)) onCopyReady();
    if (state.isUnsure) untried.add(path);
  } else if (state.kind === 'proxy') {
    const { proxyPath } = state;
    const isRepaired = unplayable.has(proxyPath) && !madeAnew.has(proxyPath);
    if (isRepaired) madeAnew.add(proxyPath);
    else if (ready.get(path) === proxyPath) return;
    ready.set(path, proxyPath);
    onCopyReady();
  } else if (state.kind === 'making') {
    awaited.add(path);
    // The user has heard of it, and will again when the disk has taken it.
    if (wasRefused) return;
    feedback.news(`Making a preview copy of ${name} (${state.why}). The export uses the original.`);
  } else if (state.kind === 'failed') {
    if (wasRefused && isRefused) return;
    feedback.refuse(
      feedback.uiEl('mediaBin'),
      `Preview copy of ${name} failed: ${withoutFullStop(state.why)}. It may not play in the preview; the export ` +
        'still reads the original.',
    );
  }
}

function tellProgress({ path, name, percent, state, isStored }: ProxyProgress): void {
  const { news, progress } = ports.feedback;
  if (state.kind !== 'making') {
    apply(path, state, isStored);
    const tell = awaited.delete(path) ? news : progress;
    if (state.kind === 'proxy') tell(`Preview copy of ${name} ready: it plays in the preview now.`);
    return;
  }
  const line = `Making a preview copy of ${name}: ${Math.floor(percent / 5) * 5}%`;
  if (line === lastProgress) return;
  lastProgress = line;
  progress(line);
}
