import type { MediaAsset } from '#shared/types/project';
import { sentences } from '#shared/words';
import { oneStep } from '../state/oneStep';
import { coveredText, noteClips } from '../state/ops/lay/covered';
import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import { importPaths } from './importFiles';
import { openProjectAt } from './projectLife';

/** An attachment that lies nowhere yet, or a file whose name is written in an old alphabet. */
const NOTHING_DROPPED =
  'Import: there is no file to be found behind that. Save it in a folder, under a plain name, and drop it again.';

/** The type under which a row of the media bin carries the id of its medium while it is dragged. */
export const ASSET_DRAG_TYPE = 'text/velloc-asset';

/** The medium whose row is being dragged: a browser tells it only at the drop. */
export const draggedAsset: { id: string | null } = { id: null };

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
  if (paths.length === 0) {
    const { refuse, uiEl } = ports.feedback;
    refuse(uiEl('mediaBin'), NOTHING_DROPPED);
    return;
  }
  // Whatever it was named: no medium is a .json file.
  const projectPath = paths.find((path) => /\.json$/i.test(path));
  if (projectPath !== undefined) return openProjectAt(store, projectPath);

  const inStep = oneStep(store);
  const assets = await importPaths(store, paths, place.kind === 'bin', inStep);
  const [first] = assets;
  if (place.kind === 'bin' || !first) return;
  const trackId = place.kind === 'timeline' ? place.trackId : null;
  const coveredBy = noteClips(store.project);
  const laidIds: string[] = [];
  const startSec = place.kind === 'timeline' ? place.atSec : store.playheadSec;
  const lay = (run: readonly MediaAsset[], onTrackId: string | null) => {
    let atSec = startSec;
    for (const { id } of run) {
      const endSec = inStep((newUndoStep) => store.insertAssetAt(id, atSec, onTrackId, newUndoStep));
      if (endSec === null) continue;
      atSec = endSec;
      laidIds.push(...store.selectedClipIds);
    }
  };
  const pictures = assets.filter(({ kind }) => kind !== 'audio');
  const sounds = assets.filter(({ kind }) => kind === 'audio');
  lay(pictures, trackId);
  // Music goes under the pictures that it came with, on a track where there is room.
  lay(sounds, pictures.length > 0 ? null : trackId);
  // The next command means all of them, not the last one alone.
  if (laidIds.length > store.selectedClipIds.length) store.selectClip(null);
  if (place.kind === 'preview') store.onClipArrived(laidIds[0]);
  const what = assets.length === 1 ? first.name : `${assets.length} files`;
  const where = place.kind === 'timeline' ? 'where dropped' : 'at the playhead';
  // Files that could not be read were refused by name.
  const covered = coveredText(store.project, coveredBy(laidIds));
  ports.feedback.news(sentences(`Placed ${what} ${where}.`, covered));
}

/** Puts a medium of the bin on the timeline, and names what it covers there. Answers whether there is a new clip. */
export function placeAsset(
  store: ProjectStore,
  assetId: string,
  atSec: number,
  trackId: string | null = null,
): boolean {
  const coveredBy = noteClips(store.project);
  if (store.insertAssetAt(assetId, atSec, trackId) === null) return false;
  const covered = coveredText(store.project, coveredBy(store.selectedClipIds));
  if (covered) ports.feedback.status(covered);
  return true;
}
