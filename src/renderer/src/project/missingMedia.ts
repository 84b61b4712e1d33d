import { traitsOf } from '#shared/compose/clipKinds';
import { fileNameOf } from '#shared/paths';
import type { MediaAsset } from '#shared/types/project';
import { plural } from '#shared/words';
import { followLooks } from '../grade/lookLutCache';
import { binRow } from '../parts/mediaRows';
import { retryCopies } from '../playback/playableCopies';
import { catchUp, followFiles, noteNewFiles, onFileChanged } from '../state/fileChanges';
import { redrawPictures } from '../state/madePictures';
import { type Control, ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';

/** The files that were gone from disk at the last look. */
let missing: ReadonlySet<string> = new Set();

export function missingFiles(): readonly string[] {
  return [...missing];
}

type NamedFile = Pick<MediaAsset, 'name' | 'path'>;

/** The first of a medium's files that is gone. */
export function missingFile(asset: MediaAsset): NamedFile | undefined {
  return filesOf(asset).find(({ path }) => missing.has(path));
}

/** What the program draws itself needs no file but the photos on a page. */
function filesOf(asset: MediaAsset): NamedFile[] {
  const { isRemade, drawnFrom } = traitsOf(asset);
  if (!isRemade && drawnFrom === null) return [asset];
  return asset.storyboard?.images?.map(({ path }) => ({ name: fileNameOf(path), path })) ?? [];
}

/**
 * Looks for every file of the user's and answers how many are gone. A picture that the program has drawn it draws anew
 * where that is gone itself, or where a photo on it is back.
 */
export async function refreshMissing(store: ProjectStore): Promise<number> {
  const { opened } = store;
  const drawn = () => store.project.assets.filter((asset) => traitsOf(asset).isRemade);
  const needed = () => store.project.assets.flatMap(filesOf);
  const asked = [...needed(), ...drawn()].map(({ path }) => path);
  const gone = new Set(await ports.main.mediaMissing(asked).catch(() => []));
  if (opened.isClosed) return 0;
  const before = missing;
  missing = new Set(needed().flatMap(({ path }) => (gone.has(path) ? path : [])));
  if (missingFiles().join() !== [...before].join()) store.notifyWindow();
  const isBack = ({ path }: NamedFile) => before.has(path) && !gone.has(path);
  const due = drawn().filter((asset) => gone.has(asset.path) || filesOf(asset).some(isBack));
  void redrawPictures(
    store,
    due.map(({ id }) => id),
  );
  return missing.size;
}

/** Files come, go and change while the user is elsewhere, and undo brings back media and paths of before. */
export function watchMedia(store: ProjectStore): void {
  window.addEventListener('focus', () => {
    void checkMissingMedia(store, missing.size);
    void followFiles(store);
    void followLooks();
    retryCopies(store.project);
  });
  onFileChanged((path) => {
    if (missing.has(path)) void refreshMissing(store);
  });
  let { project, opened } = store;
  store.subscribeToChanges((change) => {
    const isRestored = store.project !== project && !opened.isClosed;
    ({ project, opened } = store);
    if (change === 'document') noteNewFiles(store);
    if (!isRestored) return;
    void refreshMissing(store);
    // Once everybody has heard of the undo.
    queueMicrotask(() => catchUp(store));
  });
}

/** Tells the user when more are missing than were known to be. */
export async function checkMissingMedia(store: ProjectStore, knownCount = 0): Promise<void> {
  const count = await refreshMissing(store);
  if (count <= knownCount) return;
  const first = store.project.assets.find(missingFile);
  if (first) binRow(first.id)?.scrollIntoView({ block: 'nearest' });
  ports.feedback.status(
    `${plural(count, 'media file')} ${count === 1 ? 'is' : 'are'} missing (red in the media bin). ` +
      'Right-click one and pick Locate to relink it.',
  );
}

/** Whether an export finds all its files; if not, refuses on the key that asked for it. */
export async function exportMediaReady(store: ProjectStore, key: Control | null): Promise<boolean> {
  await Promise.all([refreshMissing(store), followFiles(store)]);
  const { project } = store;
  const used = new Set(project.clips.map(({ assetId }) => assetId));
  const gone = project.assets.filter(({ id, path }) => missing.has(path) && used.has(id));
  const [first, ...others] = gone;
  if (!first) return true;
  const more = others.length > 0 ? ` and ${plural(others.length, 'other')} are` : ' is';
  ports.feedback.refuse(
    key,
    `Export: ${first.name}${more} missing. Right-click it in the media bin and pick Locate first.`,
  );
  return false;
}
