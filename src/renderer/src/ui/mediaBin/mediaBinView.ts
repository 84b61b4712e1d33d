/*
 * Shows the project's media and caption files as one list and turns clicks, keys and drags on its
 * rows into changes. Each change of the store leads to a render, which reuses the rows whose
 * content is the same, puts them in order and then paints how the timeline uses them. The
 * listeners sit on the list and not on the rows, and read from the row's data ids what was meant.
 * For a medium, menu and removal leave through two callbacks that the owner sets; caption files
 * are dealt with here.
 */
import './mediaBin.css';
import { fw } from '../../faywick/fw';
import { registerUi, uiEl } from '../../faywick/uiRegistry';
import type { ActionRunner } from '../../input/dispatcher';
import { bezel, make } from '../../parts/make';
import { requestApplyCaptionFile } from '../../project/applyCaptionFile';
import { ASSET_DRAG_TYPE, draggedAsset } from '../../project/dropFiles';
import { captionRowWords } from '../../project/makeCaptions';
import { missingFile } from '../../project/missingMedia';
import { captionJob } from '../../state/captionJob';
import { mediaBinNarrow } from '../../state/mediaBinNarrow';
import type { ProjectStore } from '../../state/projectStore';
import { buildMediaBinKeys, buildMediaNarrowKey, buildMediaStartKeys } from './binKeys';
import { buildAssetRow, buildCaptionFileItem, renameRow } from './binRows';
import { deleteCaptionFile, showCaptionFileMenu } from './menus';
import { paintMediaUsage } from './usage';

/** The panel with the project's media and caption files. */
export class MediaBinView {
  /** Opens the menu of a medium at a place in the window. */
  onItemMenu: (assetId: string, x: number, y: number) => void = () => {};
  /**
   * Called when Delete or Backspace is pressed on the row of a medium. It does nothing until the
   * owner replaces it.
   */
  onItemDelete: (assetId: string) => void = () => {};
  readonly #root: HTMLElement;
  readonly #store: ProjectStore;
  readonly #well = make('div', 'fw-well media-well');
  readonly #list = make('div', 'media-list');
  /** The rows on screen by what they show. */
  #rows: ReadonlyMap<string, HTMLElement> = new Map();

  constructor(root: HTMLElement, store: ProjectStore, run: ActionRunner) {
    this.#root = root;
    this.#store = store;
    root.classList.add('media-bin');
    // The small keys have to be registered before the first render, which looks up the storyboard
    // key to give it the look for an empty bin.
    root.append(this.#buildHead(run), buildMediaBinKeys(run), this.#buildWell(run));
    this.#listen();
    store.subscribeToChanges(() => this.render());
    this.render();
  }

  render(): void {
    this.#root.classList.toggle('is-narrow', mediaBinNarrow());
    this.#updateRows();
    // Comes after the rows, because a freshly built row carries no usage classes yet.
    paintMediaUsage(this.#list, this.#store);
  }

  /**
   * Without the kit there is no fold key, and an empty string takes its place among the children.
   */
  #buildHead(run: ActionRunner): HTMLElement {
    return make(
      'div',
      'media-head',
      make('h2', 'fw-h', 'Media'),
      buildMediaNarrowKey(this.#store, run) ?? '',
    );
  }

  #buildWell(run: ActionRunner): HTMLElement {
    this.#list.role = 'list';
    this.#well.append(buildMediaStartKeys(run), this.#list);
    registerUi('mediaBin', this.#well);
    return bezel('media-bezel', this.#well);
  }

  /** Rows that stay the same stay in place: one may be in the user's hand while others come and go. */
  #updateRows(): void {
    const { assets, captionFiles } = this.#store.project;
    const rows = new Map<string, HTMLElement>();
    // Looks a row up by its content and builds it only when that content is new. A 12 second
    // medium `a1` at `/x.mp4`, sized 1920 by 1080, with no captions, job or missing file, has the
    // key `a1:/x.mp4::12:1920:1080::false`. Once captions arrive the key differs, so a new row is
    // built and the old one is dropped below.
    const keep = (content: readonly unknown[], build: () => HTMLElement) => {
      const key = content.join(':');
      const row = this.#rows.get(key) ?? build();
      rows.set(key, row);
      return row;
    };
    const job = captionJob();
    for (const asset of assets) {
      const { id, name, path, durationSec, width, height, captions } = asset;
      // Whatever `buildAssetRow` prints and can change has to be listed here, or the row would go
      // stale. The name is left out, since `renameRow` updates it without a new row.
      const row = keep(
        [
          id,
          path,
          missingFile(asset)?.path,
          durationSec,
          width,
          height,
          captions?.length,
          job?.assetId === id && captionRowWords(job),
        ],
        () => buildAssetRow(asset),
      );
      renameRow(row, name);
    }
    for (const file of captionFiles) {
      const { id, cues } = file;
      keep([id, cues.length, cues.at(-1)?.endSec], () => buildCaptionFileItem(file));
    }

    for (const [key, row] of this.#rows) {
      if (rows.has(key)) continue;
      // The tip may belong to the row that is about to go, and would otherwise be left standing.
      fw()?.hideTip();
      row.remove();
    }
    this.#rows = rows;
    // Only a row that is not yet in its place is moved, because moving an element takes it out of
    // the page for a moment and costs it its focus. With A and C on screen and A, D, C wanted, D
    // is inserted before C, and C is then found in place.
    [...rows.values()].forEach((row, index) => {
      const there = this.#list.children[index] ?? null;
      if (there !== row) this.#list.insertBefore(row, there);
    });
    this.#showEmpty(rows.size === 0);
  }

  #showEmpty(isEmpty: boolean): void {
    this.#well.classList.toggle('is-empty', isEmpty);
    // The small storyboard key wears the colours of the big one as long as that one shows.
    for (const look of ['fw-ikey--gateway', 'media-key--board']) {
      uiEl('storyboardNew')?.classList.toggle(look, isEmpty);
    }
  }

  #listen(): void {
    const list = this.#list;
    list.addEventListener('dblclick', ({ target }) => {
      this.#open(rowAt(target));
      leaveRow(target);
    });
    list.addEventListener('keydown', (event) => {
      const isDelete = event.key === 'Delete' || event.key === 'Backspace';
      if (!isDelete && event.key !== 'Enter') return;
      // The key has been used up by the row, so handlers further out must not act on it as well.
      event.stopPropagation();
      const { assetId, captionFileId } = rowAt(event.target);
      if (!isDelete) this.#open({ assetId, captionFileId });
      else if (assetId) this.onItemDelete(assetId);
      else if (captionFileId) deleteCaptionFile(this.#store, captionFileId);
    });
    list.addEventListener('dragstart', ({ target, dataTransfer }) => {
      const { assetId } = rowAt(target);
      fw()?.hideTip();
      if (!assetId || !dataTransfer) return;
      dataTransfer.setData(ASSET_DRAG_TYPE, assetId);
      dataTransfer.effectAllowed = 'copy';
      // The id is also kept outside the event, because browsers hide the data of a drag from the
      // page between its start and the drop.
      draggedAsset.id = assetId;
    });
    list.addEventListener('dragend', ({ target }) => {
      // `dragend` comes after a cancelled drag, too, so no id is left behind.
      draggedAsset.id = null;
      leaveRow(target);
    });
    list.addEventListener('contextmenu', ({ target, clientX, clientY }) => {
      const { assetId, captionFileId } = rowAt(target);
      fw()?.hideTip();
      if (assetId) this.onItemMenu(assetId, clientX, clientY);
      else if (captionFileId) showCaptionFileMenu(this.#store, captionFileId, clientX, clientY);
    });
  }

  #open({ assetId, captionFileId }: DOMStringMap): void {
    if (captionFileId) void requestApplyCaptionFile(this.#store, captionFileId);
    if (!assetId) return;
    this.#store.appendAssetToTimeline(assetId);
    // Takes the first selected clip as the one that arrived, so it has to run right after the
    // append, before the selection can change.
    this.#store.onClipArrived(this.#store.selectedClipIds[0]);
  }
}

/** The pointer has put a file on the timeline: keys mean the new clip from now on, not the file. */
function leaveRow(target: EventTarget | null): void {
  rowElementAt(target)?.blur();
}

/** What the row under an event stands for. */
function rowAt(target: EventTarget | null): DOMStringMap {
  // Beside the rows this gives an empty object. Both ids are then undefined and the callers do
  // nothing.
  return rowElementAt(target)?.dataset ?? {};
}

/**
 * Tests for `Element` and not `HTMLElement`, because the target may be a part of the SVG icon
 * inside a row.
 */
function rowElementAt(target: EventTarget | null): HTMLElement | null {
  return target instanceof Element ? target.closest<HTMLElement>('.media-item') : null;
}
