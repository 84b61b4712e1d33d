import { fileNameOf, movedAlong } from '#shared/paths';
import type { MediaProbe } from '#shared/types/media';
import type { Project } from '#shared/types/project';
import { plural, sentences } from '#shared/words';
import { readFilesAnew } from '../state/fileChanges';
import { KIND_WORDS, shortWords, takeFacts } from '../state/fileFacts';
import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import { missingFile, missingFiles, refreshMissing } from './missingMedia';

/** New paths by the old ones: a photo may be in the bin and lie on several pages. */
type RelinkMap = ReadonlyMap<string, string>;

/** Answers how many files were found elsewhere. */
function relinkFiles({ assets }: Project, newPaths: RelinkMap): number {
  const moved = new Set<string>();
  const relink = (file: { path: string }) => {
    const { path } = file;
    file.path = newPaths.get(path) ?? path;
    if (file.path !== path) moved.add(path);
    return file.path !== path;
  };
  for (const asset of assets) {
    relink(asset);
    const photos = asset.storyboard?.images ?? [];
    // Without a version a page is drawn anew.
    if (photos.filter(relink).length > 0) delete asset.version;
  }
  return moved.size;
}

/** As one undo step. The probe tells of a file that may be another one than before. */
function relinkInStore(store: ProjectStore, newPaths: RelinkMap, probe?: MediaProbe): number {
  let count = 0;
  store.edit(() => {
    const { project } = store;
    count = relinkFiles(project, newPaths);
    if (count === 0) return false;
    for (const asset of project.assets) if (asset.path === probe?.path) takeFacts(asset, probe);
    return true;
  });
  return count;
}

/** Lets the user point at the file behind a medium; others that are missing and lie beside it come along. */
export async function locateAsset(store: ProjectStore, assetId: string): Promise<void> {
  const asset = store.getAsset(assetId);
  if (!asset) return;
  const { feedback, main } = ports;
  const { opened } = store;
  const { name, path: lostPath } = missingFile(asset) ?? asset;
  const fileName = fileNameOf(lostPath);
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

  const beside = await findBeside(lostPath, picked);
  if (opened.isClosed) return;
  const count = relinkInStore(store, new Map([...beside, [lostPath, picked]]), probe);
  const left = await refreshMissing(store);
  if (count === 0) {
    feedback.refuse(bin, `Locate: ${name} already points at that file.`);
    return;
  }
  const note = pickedName === fileName ? '' : ` (${name} now uses ${pickedName})`;
  const found = new Set(beside.values());
  void readFilesAnew(
    store,
    store.project.assets.filter(({ path }) => found.has(path)),
  );
  const short = shortWords(store.project, asset, probe);
  const rest = left === 0 ? 'Every file is found.' : `${plural(left, 'file')} still missing.`;
  feedback.complete(bin, 'fw-pop');
  feedback.status(sentences(`Relinked ${plural(count, 'file')}${note}.`, short ? `It ${short}.` : '', rest));
}

async function findBeside(from: string, picked: string): Promise<RelinkMap> {
  const { main } = ports;
  const lost = missingFiles().filter((path) => path !== from);
  const places = lost.flatMap((path) => {
    const place = movedAlong(path, from, picked);
    return place ? [[path, place] as const] : [];
  });
  const gone = await main.mediaMissing(places.map(([, place]) => place)).catch(() => null);
  const moved = new Map(places.filter(([, place]) => gone && !gone.includes(place)));

  const others = lost.filter((path) => !moved.has(path) && fileNameOf(path));
  const names = others.map(fileNameOf);
  const found = names.length === 0 ? {} : await main.mediaFindByName(picked, names).catch(() => ({}));
  const byName = new Map(Object.entries(found));
  const named = others.flatMap((path) => {
    const place = byName.get(fileNameOf(path));
    return place === undefined ? [] : [[path, place] as const];
  });
  // Cameras use a name again in every folder: what several may mean, or another has already, is left to the user.
  const taken = [picked, ...moved.values(), ...named.map(([, place]) => place)];
  const sure = named.filter(([, place]) => taken.indexOf(place) === taken.lastIndexOf(place));
  return new Map([...moved, ...sure]);
}
