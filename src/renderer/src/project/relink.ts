import { fileNameOf } from '#shared/paths';
import type { Project } from '#shared/types/project';
import { plural } from '#shared/words';
import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import { missingIds, refreshMissing } from './missingMedia';

/** New paths by the ids of their media. */
export type RelinkMap = Readonly<Record<string, string>>;

/** Answers how many media changed their file. */
export function relinkAssets({ assets }: Project, newPaths: RelinkMap): number {
  const moved = assets.filter(({ id, path }) => (newPaths[id] ?? path) !== path);
  for (const asset of moved) asset.path = newPaths[asset.id] ?? asset.path;
  return moved.length;
}

/** As one undo step. */
export function relinkInStore(store: ProjectStore, newPaths: RelinkMap): number {
  let count = 0;
  store.edit(() => {
    count = relinkAssets(store.project, newPaths);
    return count > 0;
  });
  return count;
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

  const beside = await findBeside(store, picked, assetId);
  if (opened.isClosed) return;
  const count = relinkInStore(store, { ...beside, [assetId]: picked });
  const left = await refreshMissing(store);
  const bin = feedback.uiEl('mediaBin');
  if (count === 0) {
    feedback.refuse(bin, `Locate: ${name} already points at that file.`);
    return;
  }
  const pickedName = fileNameOf(picked);
  const note = pickedName === fileName ? '' : ` (${name} now uses ${pickedName})`;
  const rest = left === 0 ? 'Every file is found.' : `${plural(left, 'file')} still missing.`;
  feedback.complete(bin, 'fw-pop');
  feedback.status(`Relinked ${plural(count, 'file')}${note}. ${rest}`);
}

async function findBeside(store: ProjectStore, picked: string, assetId: string): Promise<RelinkMap> {
  const ids = missingIds().filter((id) => id !== assetId);
  const names = ids.flatMap((id) => fileNameOf(store.getAsset(id)?.path ?? '') || []);
  if (names.length === 0) return {};
  const found = await ports.main.mediaFindByName(picked, names).catch(() => ({}));
  return matchesByName(store.project, ids, found);
}
