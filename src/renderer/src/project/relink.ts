import { fileNameOf } from '#shared/paths';
import type { MediaProbe } from '#shared/types/media';
import type { MediaAsset, MediaKind, Project } from '#shared/types/project';
import { plural, sentences } from '#shared/words';
import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import { missingIds, refreshMissing } from './missingMedia';

const KIND_WORDS: Readonly<Record<MediaKind, string>> = { video: 'movie', audio: 'sound', image: 'picture' };

/** The same film, written anew, may be a few frames shorter. */
const SHORT_SEC = 0.2;

/** New paths by the ids of their media. */
export type RelinkMap = Readonly<Record<string, string>>;

/** Answers how many media changed their file. */
export function relinkAssets({ assets }: Project, newPaths: RelinkMap): number {
  const moved = assets.filter(({ id, path }) => (newPaths[id] ?? path) !== path);
  for (const asset of moved) asset.path = newPaths[asset.id] ?? asset.path;
  return moved.length;
}

/** As one undo step. The probe tells of a file that may be another one than before. */
export function relinkInStore(store: ProjectStore, newPaths: RelinkMap, probe?: MediaProbe): number {
  let count = 0;
  store.edit(() => {
    const { project } = store;
    count = relinkAssets(project, newPaths);
    if (count === 0) return false;
    for (const asset of project.assets) if (asset.path === probe?.path) takeFacts(project, asset, probe);
    return true;
  });
  return count;
}

/** Clips stay as long as they are, also where the file ends before them. */
function takeFacts({ clips }: Project, asset: MediaAsset, probe: MediaProbe): void {
  const { width, height, fps, hasAudio } = probe;
  Object.assign(asset, { width, height, fps, hasAudio });
  if (asset.kind === 'image') return;
  const usedSecs = clips
    .filter(({ assetId }) => assetId === asset.id)
    .map(({ sourceOutSec }) => sourceOutSec);
  asset.durationSec = Math.max(probe.durationSec, ...usedSecs);
}

/** The paths for those media whose file name was found. */
export function matchesByName(
  { assets }: Project,
  ids: readonly string[],
  found: Readonly<Record<string, string>>,
): RelinkMap {
  const matches = assets.flatMap(({ id, path }) => {
    const name = fileNameOf(path);
    const newPath = ids.includes(id) && Object.hasOwn(found, name) ? found[name] : undefined;
    return newPath === undefined ? [] : [[id, newPath]];
  });
  return Object.fromEntries(matches);
}

/** Lets the user point at the file behind a medium; others that are missing and lie beside it come along. */
export async function locateAsset(store: ProjectStore, assetId: string): Promise<void> {
  const asset = store.getAsset(assetId);
  if (!asset) return;
  const { feedback, main } = ports;
  const { opened } = store;
  const { name } = asset;
  const fileName = fileNameOf(asset.path);
  const picked = await main.mediaLocate(fileName).catch(() => null);
  if (picked === null || opened.isClosed) return;
  const pickedName = fileNameOf(picked);
  const bin = feedback.uiEl('mediaBin');
  const probe = await main.probeMedia(picked).catch(() => null);
  if (probe?.kind !== asset.kind) {
    const why = probe
      ? `${name} is a ${KIND_WORDS[asset.kind]}, and ${pickedName} is not`
      : `${pickedName} could not be read`;
    feedback.refuse(bin, `Locate: ${why}. Pick another file.`);
    return;
  }

  const beside = await findBeside(store, picked, assetId);
  if (opened.isClosed) return;
  const count = relinkInStore(store, { ...beside, [assetId]: picked }, probe);
  const left = await refreshMissing(store);
  if (count === 0) {
    feedback.refuse(bin, `Locate: ${name} already points at that file.`);
    return;
  }
  const note = pickedName === fileName ? '' : ` (${name} now uses ${pickedName})`;
  const missingSec = (store.getAsset(assetId)?.durationSec ?? 0) - probe.durationSec;
  const short = missingSec > SHORT_SEC ? `It ends ${missingSec.toFixed(1)} s before its clips do.` : '';
  const rest = left === 0 ? 'Every file is found.' : `${plural(left, 'file')} still missing.`;
  feedback.complete(bin, 'fw-pop');
  feedback.status(sentences(`Relinked ${plural(count, 'file')}${note}.`, short, rest));
}

async function findBeside(store: ProjectStore, picked: string, assetId: string): Promise<RelinkMap> {
  const ids = missingIds().filter((id) => id !== assetId);
  const names = ids.flatMap((id) => fileNameOf(store.getAsset(id)?.path ?? '') || []);
  if (names.length === 0) return {};
  const found = await ports.main.mediaFindByName(picked, names).catch(() => ({}));
  return matchesByName(store.project, ids, found);
}
