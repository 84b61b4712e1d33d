// Copy and Paste. The clipboard is the window's own and outlives opening another project.

import { traitsOf } from '#shared/compose/clipKinds';
import { newId } from '#shared/ids';
import { fileNameOf } from '#shared/paths';
import { findClips } from '#shared/project/clips';
import { clipEndSec } from '#shared/speed/clipTime';
import type { Canvas, MediaAsset } from '#shared/types/project';
import { plural } from '#shared/words';
import { copyOf } from '../../copyOf';
import { keyText } from '../../keyText';
import { sameMedium } from '../../knownMedia';
import { logError } from '../../log';
import { writeMadePicture } from '../../madePictures';
import { ports } from '../../ports';
import type { ProjectStore } from '../../projectStore';
import { type ClipboardContent, copyClips, pasteClips } from './clipboard';
import { coveredText, noteClips } from './covered';

/**
 * Replaced whole by each copy that finds clips; a refused copy leaves the earlier content here to
 * paste.
 */
let clipboard: ClipboardContent | null = null;

export function copySelection(store: ProjectStore): void {
  const { feedback } = ports;
  const content = copyClips(store.project, store.selectedClipIds);
  if (!content) {
    feedback.refuse(null, 'Copy: no clip is picked. Click a clip (or a storyboard) first.');
    return;
  }
  clipboard = content;
  feedback.complete(null, null, 'settle');
  const pages = content.assets.filter(({ storyboard }) => storyboard).length;
  const copied = itemsText(content) + (pages > 0 ? ` (${plural(pages, 'storyboard')})` : '');
  const boards = pages > 0 ? '; each pasted storyboard is its own copy' : '';
  feedback.status(`Copied ${copied}. ${keyText('edit.paste')} pastes at the playhead${boards}.`);
}

/** A movie's picture and sound count as one. */
function itemsText({ clips }: ClipboardContent): string {
  // Linked clips share a group id and fall together in the set, while an unlinked clip counts by
  // its own id: a linked pair and one single clip make 2, not 3.
  return plural(new Set(clips.map(({ id, linkGroupId }) => linkGroupId ?? id)).size, 'clip');
}

/** Pastes at the playhead; pasting again lays the next copy right after it. */
export async function pasteClipboard(store: ProjectStore): Promise<void> {
  const { feedback } = ports;
  // Held locally because a copy made during the waits below could replace the clipboard; the paste
  // and its message must speak of the same content.
  const content = clipboard;
  if (!content) {
    const copyKeys = keyText('edit.copy');
    feedback.refuse(null, `Paste: nothing has been copied yet. Pick clips and press ${copyKeys} first.`);
    return;
  }
  const { opened } = store;
  // Pictures are written before the project is touched, so a failed write leaves no half-finished
  // paste behind.
  const remade = new Map<string, MediaAsset>();
  try {
    for (const asset of content.assets) {
      if (traitsOf(asset).isRemade) remade.set(asset.id, await remake(asset, store.project.canvas));
    }
  } catch (error) {
    logError('Paste: could not make the copies', error);
    feedback.refuse(null, 'Paste: could not write the copied storyboard or title.');
    return;
  }
  // `opened` was read before the waits, so this asks about the project the paste began in, which
  // may have been closed meanwhile.
  if (opened.isClosed) return;
  // Keyed by the copied asset's id, which is how pasteClips looks them up. A remade copy comes
  // first, then the same medium already in the project, and last a copy of the held asset, which
  // keeps the clipboard's own apart from the project.
  const assets = new Map(
    content.assets.map((asset) => [
      asset.id,
      remade.get(asset.id) ?? sameMedium(store.project.assets, asset) ?? copyOf(asset),
    ]),
  );
  // Has to come before the paste: it notes where clips lie now, and coveredBy compares that with
  // what is left afterwards.
  const coveredBy = noteClips(store.project);
  const pasted = pasteIntoStore(store, content, assets, store.playheadSec);
  if (pasted.length === 0) return;
  feedback.complete(null, null, 'settle');
  const [undoKeys, pasteKeys] = [keyText('edit.undo'), keyText('edit.paste')];
  const covered = coveredText(store.project, coveredBy(pasted));
  const next = `${undoKeys} takes it back; ${pasteKeys} again adds another copy after it.`;
  feedback.status(`Pasted ${itemsText(content)}. ${covered || next}`);
}

/** A copy of a title or storyboard page with a picture of its own, so that editing one leaves the other. */
async function remake(asset: MediaAsset, canvas: Canvas): Promise<MediaAsset> {
  // The new id is set before the picture is written, so the writer already gets the copy under its
  // own identity. The file's fields then replace the copied ones, and a storyboard page is also
  // named after its new file.
  const copy = { ...copyOf(asset), id: newId('asset') };
  const file = await writeMadePicture(copy, canvas);
  return { ...copy, ...file, ...(copy.storyboard && { name: fileNameOf(file.path) }) };
}

/** One undo step with its new tracks and assets. Selects what it pasted and puts the playhead after it. */
export function pasteIntoStore(
  store: ProjectStore,
  content: ClipboardContent,
  assets: ReadonlyMap<string, MediaAsset>,
  atSec: number,
): string[] {
  // Filled inside the edit and read after it, so the callback must have run by the time
  // `store.edit` returns.
  let pasted: string[] = [];
  store.edit(() => {
    pasted = pasteClips(store.project, content, store.snapToFrame(atSec), assets);
    if (pasted.length === 0) return false;
    store.changeView({ selectedClipIds: pasted });
    // Ends are read once the clips are laid, and the latest one counts: clips ending at 14 s and
    // 16 s put the playhead at 16 s, where the next paste starts.
    store.playheadSec = store.snapToFrame(Math.max(...findClips(store.project, pasted).map(clipEndSec)));
    return true;
  });
  return pasted;
}
