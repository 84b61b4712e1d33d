import { traitsOf } from '#shared/compose/clipKinds';
import type { Project } from '#shared/types/project';
import { plural } from '#shared/words';
import { followLooks } from '../grade/lookLutCache';
import { binRow } from '../parts/mediaRows';
import { retryCopies } from '../playback/playableCopies';
import { catchUp, followFiles, noteNewFiles, onFileChanged } from '../state/fileChanges';
import { redrawPictures } from '../state/madePictures';
import { type Control, ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';

/** The media files that were gone from disk at the last look, by their ids. */
let missing: ReadonlySet<string> = new Set();

export function isMissing(assetId: string): boolean {
  return missing.has(assetId);
}

function missingIds(): readonly string[] {
  return [...missing];
}

function missingAssetIds({ assets }: Project, missingPaths: readonly string[]): string[] {
  const paths = new Set(missingPaths);
  return assets.filter(({ path }) => paths.has(path)).map(({ id }) => id);
}

/** Looks for every media file and answers how many are gone. What the program draws itself it draws anew. */
export async function refreshMissing(store: ProjectStore): Promise<number> {
  const { opened } = store;
  // What is drawn anew at every moment needs no file.
  const files = store.project.assets.filter((asset) => traitsOf(asset).drawnFrom === null);
  const paths = await ports.main.mediaMissing(files.map(({ path }) => path)).catch(() => []);
  if (opened.isClosed) return 0;
  const before = missingIds().join();
  const gone = missingAssetIds(store.project, paths).map((id) => ({ id, ...traitsOf(store.getAsset(id)) }));
  missing = new Set(gone.filter((one) => !one.isRemade && !one.drawnFrom).map(({ id }) => id));
  if (missingIds().join() !== before) store.notifyWindow();
  void redrawPictures(
    store,
    gone.filter(({ isRemade }) => isRemade).map(({ id }) => id),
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
    missing = new Set(missingIds().filter((id) => store.getAsset(id)?.path !== path));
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
  const [first] = store.project.assets.filter(({ id }) => isMissing(id));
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
  const gone = project.assets.filter(({ id }) => isMissing(id) && used.has(id));
  const [first, ...others] = gone;
  if (!first) return true;
  const more = others.length > 0 ? ` and ${plural(others.length, 'other')} are` : ' is';
  ports.feedback.refuse(
    key,
    `Export: ${first.name}${more} missing. Right-click it in the media bin and pick Locate first.`,
  );
  return false;
}
