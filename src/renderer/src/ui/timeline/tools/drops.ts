import type { TrackKind } from '#shared/types/project';
import { ASSET_DRAG_TYPE, dropFiles, droppedPaths, hasFiles } from '../../../project/dropFiles';
import { insertAssetOnNewTrack } from '../../../state/ops/insertOps';
import type { ProjectStore } from '../../../state/projectStore';
import { isDialogOpen } from '../../dialogs/dialogShell';
import { isModal } from '../../modal';
import { newTrackRowAtY, type TimelineViewport, trackIndexAtY, xToTime } from '../layout';
import { collectSnapPoints, snapOnScreen } from './snapping';
import type { TimelineContext } from './tool';

/** Takes files from the desktop and media from the bin, and puts them where they are dropped. */
export function attachDropHandler(
  surface: HTMLElement,
  { store, viewport: vp, edgeScroll }: TimelineContext,
  toLocal: (event: DragEvent) => { x: number; y: number },
): void {
  surface.addEventListener('dragover', (event) => {
    if (!takes(event)) return;
    accept(event);
    if (event.dataTransfer) event.dataTransfer.dropEffect = 'copy';
    edgeScroll.follow(toLocal(event).x);
  });
  surface.addEventListener('dragleave', ({ relatedTarget }) => {
    if (!surface.contains(relatedTarget as Node | null)) edgeScroll.stop();
  });
  surface.addEventListener('drop', (event) => {
    if (!takes(event)) return;
    accept(event);
    edgeScroll.stop();
    const { x, y } = toLocal(event);
    const pointerSec = xToTime(x, vp);
    const snap = snapOnScreen({ store, viewport: vp }, [pointerSec], collectSnapPoints(store, []));
    const atSec = snap?.snappedTo ?? pointerSec;
    const assetId = event.dataTransfer?.getData(ASSET_DRAG_TYPE);
    if (assetId) dropAsset(store, vp, assetId, atSec, y);
    else void placeFiles(store, event.dataTransfer, atSec, trackIdAt(store, vp, y));
  });
}

/** One undo step; the track is only made when there is something of its kind to put on it. */
export function dropAssetOnNewTrack(
  store: ProjectStore,
  assetId: string,
  startSec: number,
  kind: TrackKind,
): void {
  const asset = store.getAsset(assetId);
  if (!asset) return;
  store.edit(() => {
    store.selectedClipIds = insertAssetOnNewTrack(store.project, asset, store.snapToFrame(startSec), kind);
    return true;
  });
}

/** Under a menu or a dialog nothing is taken: the page refuses the drop. */
function takes({ dataTransfer }: DragEvent): boolean {
  if (isModal() || isDialogOpen()) return false;
  return hasFiles(dataTransfer) || (dataTransfer?.types.includes(ASSET_DRAG_TYPE) ?? false);
}

function accept(event: DragEvent): void {
  event.preventDefault();
  event.stopPropagation();
}

function trackIdAt(store: ProjectStore, vp: TimelineViewport, y: number): string | null {
  const { tracks } = store.project;
  return tracks[trackIndexAtY(y, tracks, vp)]?.id ?? null;
}

function dropAsset(
  store: ProjectStore,
  vp: TimelineViewport,
  assetId: string,
  atSec: number,
  y: number,
): void {
  const trackId = trackIdAt(store, vp, y);
  const newKind = trackId === null ? newTrackRowAtY(y, store.project.tracks, vp) : null;
  if (newKind) dropAssetOnNewTrack(store, assetId, atSec, newKind);
  else store.insertAssetAt(assetId, atSec, trackId);
}

async function placeFiles(
  store: ProjectStore,
  transfer: DataTransfer | null,
  atSec: number,
  trackId: string | null,
): Promise<void> {
  const paths = await droppedPaths(transfer);
  if (paths.length > 0) await dropFiles(store, paths, { kind: 'timeline', atSec, trackId });
}
