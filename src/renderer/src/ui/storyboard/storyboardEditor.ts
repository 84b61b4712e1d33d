import './storyboard.css';
import { letterOf } from '#desktop/page/browserKeys';
import { fileNameOf } from '#shared/paths';
import type { MediaAsset, Project } from '#shared/types/project';
import { sentences } from '#shared/words';
import { clearStatus, complete, fw, refuse, status } from '../../faywick/fw';
import { uiEl } from '../../faywick/uiRegistry';
import { coverWindow } from '../../parts/dialogs/dialogShell';
import { swallow } from '../../parts/keyboard';
import { make } from '../../parts/make';
import { enterModal, leaveModal } from '../../parts/modal';
import { ask } from '../../project/ask';
import { askBeforeLeaving } from '../../project/unfinishedWork';
import type { PlaybackControls } from '../../state/editContext';
import { resetOnLoad } from '../../state/loadResets';
import { logError } from '../../state/log';
import { saveStoryboard } from '../../state/ops/drawn/storyboards';
import { ports } from '../../state/ports';
import type { ProjectStore } from '../../state/projectStore';
import { addPictures, attachPictureDrop, pastedPicture } from './addPictures';
import { StoryboardFrame, storyboardWindowFrame } from './pageFrame';
import { PageHistory } from './pageHistory';
import { forgetPictures, loadPictures } from './pagePictures';
import { STORYBOARD_HINT } from './storyboardHint';
import { StoryboardPage } from './storyboardPage';
import { StoryboardToolbar } from './storyboardToolbar';

/** Free on each side of the page's frame. */
const MARGIN_PX = 16;
const TYPING_OR_KEY = 'input, textarea, select, button, [contenteditable="plaintext-only"]';

let open: StoryboardEditor | null = null;
resetOnLoad(() => open?.close());

/** Opens the page of a storyboard over the whole window. */
export function openStoryboardEditor(store: ProjectStore, clock: PlaybackControls, assetId: string): void {
  const asset = store.getAsset(assetId);
  if (open || !asset?.storyboard) return;
  clock.pause();
  clearStatus();
  open = new StoryboardEditor(store, asset);
}

class StoryboardEditor {
  readonly #store: ProjectStore;
  readonly #assetId: string;
  readonly #name: string;
  readonly #history: PageHistory;
  readonly #toolbar: StoryboardToolbar;
  readonly #page: StoryboardPage;
  readonly #frame: StoryboardFrame;
  readonly #stage: HTMLElement;
  readonly #leave: readonly (() => void)[];
  #isSaving = false;

  constructor(store: ProjectStore, { id, name, storyboard, width, height }: MediaAsset) {
    const { canvas } = store.project;
    forgetPictures();
    this.#store = store;
    this.#assetId = id;
    this.#name = name;
    this.#history = new PageHistory(storyboard);
    this.#toolbar = new StoryboardToolbar({
      onTool: (tool) => {
        this.#page.showTool();
        if (tool === 'text') this.#addTextInMiddle();
      },
      onAddPicture: (key) => void this.#pickPictures(key),
      onSave: (key) => void this.save(key),
      onRevert: () => void this.#revert(),
    });
    const size = { width: width ?? canvas.width, height: height ?? canvas.height };
    this.#page = new StoryboardPage(size, this.#history, store, () => this.#toolbar.pen);
    this.#frame = new StoryboardFrame(this.#page.el);
    this.#stage = make('div', 'storyboard-stage', this.#frame.el);
    const title = make('div', 'fw-label fw-label--bright storyboard-name', name);
    const root = make(
      'div',
      'storyboard-editor',
      title,
      this.#toolbar.el,
      this.#stage,
      storyboardWindowFrame(),
    );
    root.role = 'dialog';
    root.ariaModal = 'true';
    root.ariaLabel = name;
    fw()?.wireKeys(root);
    attachPictureDrop(this.#page, (paths, at) => void this.#place(paths, null, at));

    const sizes = new ResizeObserver(() => this.#layout());
    enterModal('storyboard');
    this.#leave = [
      coverWindow(root, (event) => this.#key(event)),
      askBeforeLeaving(
        () => this.#askToLeave(),
        (project) => this.#addTo(project),
      ),
      () => leaveModal('storyboard'),
      () => sizes.disconnect(),
    ];
    sizes.observe(this.#stage);
  }

  close(): void {
    open = null;
    for (const leave of this.#leave) leave();
  }

  /** Answers whether the page is in the project now. */
  async save(key: HTMLElement | null): Promise<boolean> {
    if (this.#isSaving) return false;
    this.#isSaving = true;
    const { opened } = this.#store;
    try {
      this.#page.texts.finish();
      const { page } = this.#history;
      const { width, height } = this.#page;
      const loaded = await loadPictures(page);
      const picture = await ports.pictures.storyboard(page, width, height);
      const path = await ports.main.writeStoryboard(picture.pngBase64);
      await this.#page.released();
      if (opened.isClosed) return false;
      this.#page.texts.finish();
      if (page !== this.#history.page) {
        // Drawn on meanwhile: that belongs to it too.
        this.#isSaving = false;
        return await this.save(key);
      }
      if (!saveStoryboard(this.#store, this.#assetId, page, { path, width, height })) {
        throw new Error('The storyboard is not in the project any more.');
      }
      this.close();
      complete(uiEl('mediaBin'), 'fw-pop', 'confirm');
      const missing = new Set(page.images.filter((one) => !loaded.has(one.path)).map((one) => one.path));
      const lost = [...missing].map(fileNameOf).join(', ');
      status(sentences(`Saved ${this.#name}.`, lost && `Left out, as the file is missing: ${lost}.`));
      return true;
    } catch (error) {
      logError('Storyboard: save failed', error);
      refuse(key, 'Save: could not write the storyboard file.');
      return false;
    } finally {
      this.#isSaving = false;
    }
  }

  async #revert(): Promise<void> {
    if (!(await this.#askToLeave())) return;
    complete(null, null, 'settle');
  }

  /** Closes the editor, unless the user wants to go on drawing. */
  async #askToLeave(): Promise<boolean> {
    this.#page.texts.finish();
    if (this.#history.isChanged) {
      const answer = await ask({
        icon: 'sb-save',
        question: `Save the changes to\n${this.#name}?`,
        info: 'What you have drawn since you opened this page is lost if you throw it away.',
        destructiveLabel: 'Throw Away',
        saveLabel: 'Save',
      });
      if (answer === 'cancel') return false;
      if (answer === 'save') return await this.save(null);
    }
    // It was about the page.
    clearStatus();
    this.close();
    return true;
  }

  #addTo(project: Project): Project {
    const { texts } = this.#page;
    if (!this.#history.isChanged && !texts.isWriting) return project;
    const storyboard = { ...this.#history.page, texts: texts.texts };
    const assets = project.assets.map((asset) => {
      if (asset.id !== this.#assetId) return asset;
      // Without a version the picture is drawn anew when the project is opened.
      const { version: _ofPicture, ...board } = asset;
      return { ...board, storyboard };
    });
    return { ...project, assets };
  }

  #layout(): void {
    const { clientWidth, clientHeight } = this.#stage;
    const room = 2 * (MARGIN_PX + this.#frame.bevelFor(clientHeight));
    this.#page.layout(clientWidth - room, clientHeight - room);
    this.#frame.layout();
  }

  #addTextInMiddle(): void {
    const { width, height } = this.#page;
    // The hint of a new page stands there, to be replaced.
    const hint = this.#history.page.texts.find(({ text }) => text === STORYBOARD_HINT);
    if (hint) this.#page.rewrite(hint);
    else this.#page.addText(width / 2 - 64, height / 2 - 32);
  }

  async #pickPictures(key: HTMLElement): Promise<void> {
    const paths = await ports.main.pickImageFiles().catch(() => []);
    if (paths.length > 0) await this.#place(paths, key);
  }

  async #paste(): Promise<void> {
    const path = await pastedPicture();
    if (path === null) refuse(null, 'Paste: there is no picture on the clipboard.');
    else await this.#place([path], null);
  }

  /** The pictures can be moved and sized at once. */
  async #place(paths: readonly string[], key: HTMLElement | null, at?: [number, number]): Promise<void> {
    if (!(await addPictures(this.#page, paths, key, at))) return;
    this.#toolbar.showTool('text');
    this.#page.showTool();
    this.#page.takeKeyboard();
  }

  #key(event: KeyboardEvent): void {
    // These keys belong to the words that are being written, or end what the pointer holds.
    if (this.#page.texts.isWriting || this.#page.isDragging) return;
    const act = this.#actionFor(event);
    if (!act) return;
    swallow(event);
    act();
  }

  #actionFor(event: KeyboardEvent): (() => void) | null {
    const { key, ctrlKey, metaKey, altKey, shiftKey, target } = event;
    const letter = ctrlKey || metaKey ? letterOf(event) : '';
    if ((key === 'Delete' || key === 'Backspace') && this.#toolbar.pen.tool === 'text') {
      return () => this.#page.removePicked() && complete(null, null, 'settle');
    }
    if (letter === 'v') return () => void this.#paste();
    if (letter === 'z' || letter === 'y') return () => this.#step(letter === 'y' || shiftKey);
    if (key === 'Escape') return () => void this.#revert();
    if (letter === 's') return () => void this.save(null);
    const isOnControl = target instanceof Element && target.closest(TYPING_OR_KEY) !== null;
    const isPlain = !(ctrlKey || metaKey || altKey || shiftKey);
    return key === 'Enter' && isPlain && !isOnControl ? () => void this.save(null) : null;
  }

  #step(isRedo: boolean): void {
    const hasStepped = isRedo ? this.#history.redo() : this.#history.undo();
    if (!hasStepped) {
      refuse(null, isRedo ? 'Redo: nothing to redo on this page.' : 'Undo: nothing to undo on this page.');
      return;
    }
    clearStatus();
    complete(null, null, 'settle');
    this.#page.render();
  }
}
