import { pointIn } from '#desktop/page/zoom';
import { newId } from '#shared/ids';
import type { StoryboardPicture, StoryboardText } from '#shared/types/storyboard';
import { TEXT_SIZE } from '#shared/types/storyboard';
import { clearStatus } from '../../faywick/fw';
import { DragLoop } from '../../parts/dragLoop';
import { make } from '../../parts/make';
import type { ProjectStore } from '../../state/projectStore';
import type { Page, PageHistory } from './pageHistory';
import { loadPicture } from './pagePictures';
import { PictureLayer, placePicture } from './pictureLayer';
import { StrokeLayer } from './strokeLayer';
import { EMPTY_TEXT, TextLayer } from './textLayer';
import { toolFor } from './tools';

export type PageTool = 'pen' | 'text' | 'eraser';

/** What the toolbar says. */
export interface Pen {
  readonly tool: PageTool;
  readonly color: string;
  readonly width: number;
}

const MIN_SCALE = 0.05;

/** The page that is drawn on: pictures at the bottom, then pen lines, then words. */
export class StoryboardPage {
  readonly el: HTMLElement;
  readonly history: PageHistory;
  readonly width: number;
  readonly height: number;
  readonly strokes = new StrokeLayer();
  readonly texts = new TextLayer();
  readonly pictures = new PictureLayer();
  /** Layout pixels for each canvas pixel. */
  scale = 1;
  readonly #drags: DragLoop;
  readonly #pen: () => Pen;
  /** A new text, which belongs to the page once it says something. */
  #newText: StoryboardText | null = null;

  constructor(
    size: { readonly width: number; readonly height: number },
    history: PageHistory,
    store: ProjectStore,
    pen: () => Pen,
  ) {
    this.width = size.width;
    this.height = size.height;
    this.history = history;
    this.#pen = pen;
    this.el = make('div', 'storyboard-page', this.pictures.el, this.strokes.el, this.texts.el);
    this.el.style.backgroundColor = store.project.canvas.backgroundColor;
    this.#drags = new DragLoop(
      this.el,
      store,
      (event) => pointIn(this.el, event),
      () => this.render(),
    );
    this.el.addEventListener('pointerdown', (event) => this.#press(event));
    this.el.addEventListener('dblclick', (event) => {
      const text = this.texts.at(...this.pointAt(event));
      if (text && this.pen.tool !== 'eraser') this.rewrite(text);
    });
    this.showTool();
  }

  get pen(): Pen {
    return this.#pen();
  }

  get isDragging(): boolean {
    return this.#drags.isHeld;
  }

  /** Waits for the line or whatever else the pointer holds. */
  async released(): Promise<void> {
    while (this.isDragging) {
      await new Promise((resolve) => {
        this.el.addEventListener('lostpointercapture', resolve, { once: true });
      });
    }
  }

  /** Fits it into this room, in layout pixels. */
  layout(width: number, height: number): void {
    this.scale = Math.max(MIN_SCALE, Math.min(width / this.width, height / this.height));
    this.el.style.width = `${Math.round(this.width * this.scale)}px`;
    this.el.style.height = `${Math.round(this.height * this.scale)}px`;
    this.render();
  }

  /** Shows a page; while something is dragged, one that is no step yet. */
  render(page: Page = this.history.page): void {
    this.pictures.render(page.images, this.scale);
    this.strokes.render(page.strokes, this.scale);
    this.texts.render([...page.texts, ...(this.#newText ? [this.#newText] : [])], this.scale);
  }

  /** Ends a step. What was said before it no longer holds. */
  take(change: Partial<Page>): void {
    clearStatus();
    this.history.add({ ...this.history.page, ...change });
    this.render();
  }

  /** In canvas pixels. */
  pointAt(event: { clientX: number; clientY: number }): [x: number, y: number] {
    const { x, y } = pointIn(this.el, event);
    return [x / this.scale, y / this.scale];
  }

  /** The pointer says which tool is on. */
  showTool(): void {
    this.el.dataset.tool = this.pen.tool;
  }

  /** From the toolbar, whose last key Enter would press again instead of saving. */
  takeKeyboard(): void {
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  }

  /** Adds words that are there to be replaced, and go again if they are not. */
  addText(x: number, y: number): void {
    const text = { id: newId('text'), x, y, text: EMPTY_TEXT, color: this.pen.color, size: TEXT_SIZE };
    this.#newText = text;
    this.render();
    this.texts.rewrite(text.id, (words, isTyped) => {
      this.#newText = null;
      if (isTyped) this.take({ texts: [...this.history.page.texts, { ...text, text: words }] });
      else this.render();
    });
  }

  rewrite({ id }: StoryboardText): void {
    this.texts.rewrite(id, (words) => {
      const { texts } = this.history.page;
      const before = texts.find((text) => text.id === id);
      if (!before || before.text === words) this.render();
      else this.take({ texts: texts.map((text) => (text === before ? { ...text, text: words } : text)) });
    });
  }

  /** Answers whether the file is a picture. */
  async addPicture(path: string, x: number, y: number): Promise<boolean> {
    let picture: StoryboardPicture;
    try {
      const { naturalWidth: width, naturalHeight: height } = await loadPicture(path);
      picture = placePicture(path, { width, height }, this, x, y);
    } catch {
      return false;
    }
    this.pictures.pickedId = picture.id;
    this.take({ images: [...this.history.page.images, picture] });
    return true;
  }

  removePicked(): boolean {
    const { images } = this.history.page;
    const left = images.filter(({ id }) => id !== this.pictures.pickedId);
    this.pictures.pickedId = null;
    if (left.length === images.length) return false;
    this.take({ images: left });
    return true;
  }

  #press(event: PointerEvent): void {
    if (event.button !== 0 || event.altKey || this.isDragging || this.texts.isIn(event.target)) return;
    const wasWriting = this.texts.isWriting;
    this.texts.finish();
    // The press would take the focus from words that it is about to add.
    event.preventDefault();
    this.takeKeyboard();
    const tool = toolFor(this, event, wasWriting);
    if (tool) this.#drags.hold(tool, event);
  }
}
