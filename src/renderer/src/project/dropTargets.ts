/*
 * Turns drags over the window into imports or placed clips. The bin and the preview have listeners
 * of their own, which stop what they take from reaching the document, so the document answers for
 * the rest of the window and sends files to the bin. Dragover sets the pointer's effect, and drop
 * hands over to dropFiles or placeAsset.
 */
import './dropTargets.css';
import { complete } from '../faywick/fw';
import { isDialogOpen } from '../parts/dialogs/dialogShell';
import { isModal } from '../parts/modal';
import type { ProjectStore } from '../state/projectStore';
import { ASSET_DRAG_TYPE, type DropPlace, dropFiles, droppedPaths, hasFiles, placeAsset } from './dropFiles';

/** Files may be dropped anywhere in the window; on the preview also rows of the media bin. */
export function attachDropTargets(store: ProjectStore, bin: HTMLElement, preview: HTMLElement): void {
  attachTarget(bin, store, { kind: 'bin' }, false);
  attachTarget(preview, store, { kind: 'preview' }, true);
  document.addEventListener('dragover', (event) => {
    if (!hasFiles(event.dataTransfer)) return;
    offer(event, isCovered() ? 'none' : 'copy');
  });
  document.addEventListener('drop', (event) => {
    if (!hasFiles(event.dataTransfer)) return;
    // Comes before the check for a dialog: without it the browser would open the file itself.
    event.preventDefault();
    if (!isCovered()) void takeFiles(store, event, { kind: 'bin' });
  });
}

function attachTarget(
  element: HTMLElement,
  store: ProjectStore,
  place: DropPlace,
  takesAssets: boolean,
): void {
  const light = (isOver: boolean) => element.classList.toggle('is-drop-target', isOver);
  const takes = ({ dataTransfer }: DragEvent) =>
    hasFiles(dataTransfer) || (takesAssets && dataTransfer?.types.includes(ASSET_DRAG_TYPE));

  element.addEventListener('dragover', (event) => {
    if (!takes(event)) return;
    event.stopPropagation();
    offer(event, 'copy');
    light(true);
  });
  element.addEventListener('dragleave', ({ relatedTarget }) => {
    // Moving onto a child fires dragleave too. The light goes out when the pointer enters
    // something outside, or when relatedTarget is null.
    if (!(relatedTarget instanceof Node && element.contains(relatedTarget))) light(false);
  });
  element.addEventListener('drop', (event) => {
    // No dragleave follows a drop, so the light is put out here, even for a drop that is not
    // taken.
    light(false);
    if (!takes(event)) return;
    event.stopPropagation();
    event.preventDefault();
    const assetId = takesAssets ? event.dataTransfer?.getData(ASSET_DRAG_TYPE) : '';
    if (assetId) {
      if (placeAsset(store, assetId, store.playheadSec)) store.onClipArrived(store.selectedClipIds[0]);
      complete(element, 'fw-pop');
    } else {
      void takeFiles(store, event, place);
    }
  });
}

async function takeFiles(store: ProjectStore, { dataTransfer }: DragEvent, place: DropPlace): Promise<void> {
  // droppedPaths reads the files before its first await; once the event is over, the browser
  // empties the transfer.
  await dropFiles(store, await droppedPaths(dataTransfer), place);
}

function offer(event: DragEvent, effect: 'copy' | 'none'): void {
  event.preventDefault();
  if (event.dataTransfer) event.dataTransfer.dropEffect = effect;
}

/** A menu or a dialog lies over the window. */
function isCovered(): boolean {
  return isModal() || isDialogOpen();
}
