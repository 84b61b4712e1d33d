import { fileNameOf, movedAlong } from '#shared/paths';
import type { MediaProbe } from '#shared/types/media';
import type { Project } from '#shared/types/project';
import { plural, sentences } from '#shared/words';
import { readFilesAnew } from '../state/fileChanges';
import { KIND_WORDS, shortWords, takeFacts } from '../state/fileFacts';
import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import { isMissing, refreshMissing } from './missingMedia';

/** New paths by the ids of their media. */
export type RelinkMap = Readonly<Record<string, string>>;

/** Answers how many media changed their file. */
function relinkAssets({ assets }: Project, newPaths: RelinkMap): number {
  const moved = assets.filter(({ id, path }) => (newPaths[id] ?? path) !== path);
  for (const asset of moved) asset.path = newPaths[asset.id] ?? asset.path;
  return moved.length;
}

/** As one undo step. The probe tells of a file that may be another one than before. */
function relinkInStore(store: ProjectStore, newPaths: RelinkMap, probe?: MediaProbe): number {
  let count = 0;
  store.edit(() => {
    const { project } = store;
    count = relinkAssets(project, newPaths);
    if (count === 0) return false;
    for (const asset of project.assets) if (asset.path === probe?.path) takeFacts(asset, probe);
    return true;
  });
  return count;
}

/** The paths for those media whose file name was found. */
function matchesByName(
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
  void readFilesAnew(
    store,
    store.project.assets.filter(({ id }) => Object.hasOwn(beside, id)),
  );
  const short = shortWords(store.project, asset, probe);
  const rest = left === 0 ? 'Every file is found.' : `${plural(left, 'file')} still missing.`;
  feedback.complete(bin, 'fw-pop');
  feedback.status(sentences(`Relinked ${plural(count, 'file')}${note}.`, short ? `It ${short}.` : '', rest));
}

async function findBeside(store: ProjectStore, picked: string, assetId: string): Promise<RelinkMap> {
  const { main } = ports;
  const from = store.getAsset(assetId)?.path ?? '';
  const lost = store.project.assets.filter(({ id }) => id !== assetId && isMissing(id));
  const places = lost.flatMap(({ id, path }) => {
    const place = movedAlong(path, from, picked);
    return place ? [{ id, place }] : [];
  });
  const gone = await main.mediaMissing(places.map(({ place }) => place)).catch(() => null);
  const moved = places.filter(({ place }) => gone && !gone.includes(place));
  const movedIds = new Set(moved.map(({ id }) => id));

  const others = lost.filter(({ id }) => !movedIds.has(id));
  const names = others.flatMap(({ path }) => fileNameOf(path) || []);
  const found = names.length === 0 ? {} : await main.mediaFindByName(picked, names).catch(() => ({}));
  const ids = others.map(({ id }) => id);
  const named = Object.entries(matchesByName(store.project, ids, found));
  // Cameras use a name again in every folder: what several may mean, or another has already, is left to the user.
  const taken = [picked, ...moved.map(({ place }) => place), ...named.map(([, path]) => path)];
  const sure = named.filter(([, path]) => taken.indexOf(path) === taken.lastIndexOf(path));
  return Object.fromEntries([...moved.map(({ id, place }) => [id, place]), ...sure]);
}
