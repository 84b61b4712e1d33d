import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import { importPaths } from './importFiles';
import { openProjectAt } from './projectLife';

/** The type under which a row of the media bin carries the id of its medium while it is dragged. */
export const ASSET_DRAG_TYPE = 'text/velloc-asset';

/** The bin only takes files in; elsewhere they are placed too: at the playhead, or where they were dropped. */
export type DropPlace =
  | { readonly kind: 'bin' }
  | { readonly kind: 'preview' }
  | { readonly kind: 'timeline'; readonly atSec: number; readonly trackId: string | null };

export function hasFiles(transfer: DataTransfer | null): boolean {
  return transfer?.types.includes('Files') ?? false;
}

/** Without those that no file on disk stands behind. To be called while the drop is being heard. */
export async function droppedPaths(transfer: DataTransfer | null): Promise<string[]> {
  const files = [...(transfer?.files ?? [])];
  const paths = await Promise.all(files.map((file) => velloc.pathForFile(file)));
  return paths.filter((path) => path !== null);
}

/** Opens a dropped project, or else imports the files and places them where the drop says. */
export async function dropFiles(
  store: ProjectStore,
  paths: readonly string[],
  place: DropPlace,
): Promise<void> {
  const projectPath = paths.find((path) => /\.velloc\.json$/i.test(path));
  if (projectPath !== undefined) return openProjectAt(store, projectPath);

  const assets = await importPaths(store, paths, place.kind === 'bin');
  const [first] = assets;
  if (place.kind === 'bin' || !first) return;
  const trackId = place.kind === 'timeline' ? place.trackId : null;
  let atSec = place.kind === 'timeline' ? place.atSec : store.playheadSec;
  for (const { id } of assets) atSec = store.insertAssetAt(id, atSec, trackId) ?? atSec;
  const what = assets.length === 1 ? first.name : `${assets.length} files`;
  const where = place.kind === 'timeline' ? 'where dropped' : 'at the playhead';
  // Files that could not be read were refused by name.
  ports.feedback.news(`Placed ${what} ${where}.`);
}
