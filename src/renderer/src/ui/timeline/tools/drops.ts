/*
 * Handles drags over the timeline, both files from outside and assets from the bin. While a drag
 * hovers, it drives the edge scrolling and marks the clips that an insert would cover; leaving or
 * dropping stops both. Hovering and dropping work out the place with the same function, so the
 * marks agree with where the asset lands. A drop then goes one of three ways: files, an asset on a
 * new track, or an asset placed at the time and track found.
 */
import type { TrackKind } from '#shared/types/project';
import { isDialogOpen } from '../../../parts/dialogs/dialogShell';
import { isModal } from '../../../parts/modal';
import {
  ASSET_DRAG_TYPE,
  draggedAsset,
  dropFiles,
  droppedPaths,
  hasFiles,
  placeAsset,
} from '../../../project/dropFiles';
import { coveredByInsert } from '../../../state/ops/lay/covered';
import { insertAssetOnNewTrack } from '../../../state/ops/lay/insert';
import type { ProjectStore } from '../../../state/projectStore';
import { newTrackRowAtY, trackIndexAtY, xToTime } from '../layout';
import { collectSnapPoints, snapOnScreen } from './snapping';
import type { TimelineContext } from './tool';

/** Takes files from the desktop and media from the bin, and puts them where they are dropped. */
export function attachDropHandler(
  surface: HTMLElement,
  timeline: TimelineContext,
  toLocal: (event: DragEvent) => { x: number; y: number },
): void {
  const { store, edgeScroll, danger } = timeline;
  const end = () => {
    edgeScroll.stop();
    danger.stop();
  };
  surface.addEventListener('dragover', (event) => {
    if (!takes(event)) return;
    accept(event);
    if (event.dataTransfer) event.dataTransfer.dropEffect = 'copy';
    const { x, y } = toLocal(event);
    edgeScroll.follow({ x, y });
    // Browsers withhold the dragged data until the drop and show only its types, so the asset's id
    // comes from shared state here and from the event in the drop handler.
    const asset = isFromBin(event) && draggedAsset.id !== null ? store.getAsset(draggedAsset.id) : undefined;
    const { atSec, trackId, newKind } = placeAt(timeline, x, y);
    const isOver = asset && !newKind;
    // A new track has nothing to cover, so the empty list takes away earlier marks.
    danger.markCovered(
      isOver ? coveredByInsert(store.index(), asset, store.snapToFrame(atSec), trackId) : [],
    );
  });
  surface.addEventListener('dragleave', ({ relatedTarget }) => {
    // The event also fires when the pointer passes between elements inside the surface. Only a
    // target outside it, or null, ends the hover.
    if (!surface.contains(relatedTarget as Node | null)) end();
  });
  surface.addEventListener('drop', (event) => {
    if (!takes(event)) return;
    accept(event);
    end();
    const { x, y } = toLocal(event);
    const { atSec, trackId, newKind } = placeAt(timeline, x, y);
    const assetId = event.dataTransfer?.getData(ASSET_DRAG_TYPE);
    // A drag that carries no asset id is treated as files. These ignore newKind and pass on a null
    // track as it is.
    if (!assetId) void placeFiles(store, event.dataTransfer, atSec, trackId);
    else if (newKind) dropAssetOnNewTrack(timeline, assetId, atSec, newKind);
    else placeAsset(store, assetId, atSec, trackId);
  });
}

interface TimelinePlace {
  readonly atSec: number;
  readonly trackId: string | null;
  /** What kind of track is made there for media of the bin. */
  readonly newKind: TrackKind | null;
}

function placeAt({ store, viewport }: TimelineContext, x: number, y: number): TimelinePlace {
  const { tracks } = store.project;
  const pointerSec = xToTime(x, viewport);
  const snap = snapOnScreen({ store, viewport }, [pointerSec], collectSnapPoints(store, []));
  // An index that matches no track gives a null id, and only then is a row for a new track looked
  // for. So trackId and newKind are never both set, though both can be null.
  const trackId = tracks[trackIndexAtY(y, tracks, viewport)]?.id ?? null;
  const newKind = trackId === null ? newTrackRowAtY(y, tracks, viewport) : null;
  return { atSec: snap?.snappedTo ?? pointerSec, trackId, newKind };
}

/** One undo step; the track is only made when there is something of its kind to put on it. */
function dropAssetOnNewTrack(
  timeline: TimelineContext,
  assetId: string,
  startSec: number,
  kind: TrackKind,
): void {
  const { store } = timeline;
  const asset = store.getAsset(assetId);
  if (!asset) return;
  store.edit(() => {
    const made = insertAssetOnNewTrack(store.project, asset, store.snapToFrame(startSec), kind);
    store.changeView({ selectedClipIds: made });
    return true;
  });
  // The track is found through the new clips, which the edit has just selected. Matching the kind
  // as well picks the right row should they lie on several tracks; if nothing was made, no row is
  // shown.
  const trackIds = store.selectedClipIds.map((id) => store.index().clip(id)?.trackId);
  const track = store.project.tracks.find((one) => one.kind === kind && trackIds.includes(one.id));
  if (track) timeline.showRow(track.id);
}

/** Under a menu or a dialog nothing is taken: the page refuses the drop. */
function takes(event: DragEvent): boolean {
  if (isModal() || isDialogOpen()) return false;
  return hasFiles(event.dataTransfer) || isFromBin(event);
}

function isFromBin({ dataTransfer }: DragEvent): boolean {
  return dataTransfer?.types.includes(ASSET_DRAG_TYPE) ?? false;
}

/**
 * Cancelling the default on dragover is what permits a drop at all, and on drop it keeps the
 * browser from opening the file itself. Handlers further up do not see the event.
 */
function accept(event: DragEvent): void {
  event.preventDefault();
  event.stopPropagation();
}

async function placeFiles(
  store: ProjectStore,
  transfer: DataTransfer | null,
  atSec: number,
  trackId: string | null,
): Promise<void> {
  // The transfer is handed over before the first wait, while the drop event is still being
  // handled; browsers empty it afterwards. The time and track stay those of the drop, however long
  // the files take.
  await dropFiles(store, await droppedPaths(transfer), { kind: 'timeline', atSec, trackId });
}
