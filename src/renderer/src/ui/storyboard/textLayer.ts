import type { StoryboardText } from '#shared/types/storyboard';
import { make } from '../../parts/make';
import { storyboardFont, TEXT_LINE_HEIGHT } from './storyboardFont';

export const EMPTY_TEXT = 'Text';

/**
 * The words on the page, each a box that can be rewritten in its place. They are laid out in canvas pixels and scaled as
 * a whole: in small type, the browser would set letters on whole pixels of the screen.
 */
export class TextLayer {
  readonly el = make('div', 'page-texts');
  readonly #boxes = new Map<string, HTMLElement>();
  #texts: readonly StoryboardText[] = [];
  #writtenId: string | null = null;
  #finish: (() => void) | null = null;

  get isWriting(): boolean {
    return this.#finish !== null;
  }

  /** As they stand on the page, also in the middle of a word. */
  get texts(): StoryboardText[] {
    return this.#texts.map((text) => {
      const box = text.id === this.#writtenId && this.#boxes.get(text.id);
      return box ? { ...text, text: wordsIn(box) } : text;
    });
  }

  render(texts: readonly StoryboardText[], scale: number): void {
    this.#texts = texts;
    this.el.style.scale = String(scale);
    this.el.style.setProperty('--pixel', `${1 / scale}px`);
    for (const [id, box] of this.#boxes) {
      if (texts.some((text) => text.id === id)) continue;
      box.remove();
      this.#boxes.delete(id);
    }
    for (const { id, text, x, y, size, color } of texts) {
      const box = this.#boxes.get(id) ?? make('div', 'page-text');
      this.#boxes.set(id, box);
      // What is being written stays as it is.
      if (id !== this.#writtenId && box.textContent !== text) box.textContent = text;
      box.style.font = storyboardFont(size);
      Object.assign(box.style, {
        left: `${x}px`,
        top: `${y}px`,
        color,
        lineHeight: String(TEXT_LINE_HEIGHT),
      });
      if (!box.isConnected) this.el.append(box);
    }
  }

  /** The topmost text at a place in canvas pixels. */
  at(x: number, y: number): StoryboardText | undefined {
    return this.#texts.findLast((text) => {
      const box = this.#boxes.get(text.id);
      const right = text.x + (box?.offsetWidth ?? 0);
      const bottom = text.y + (box?.offsetHeight ?? 0);
      return x >= text.x && x <= right && y >= text.y && y <= bottom;
    });
  }

  /**
   * Makes the box a field with all its words picked, until Escape, Ctrl+Enter or a press elsewhere. `isTyped` says that
   * some were typed, perhaps the same ones.
   */
  rewrite(id: string, onDone: (text: string, isTyped: boolean) => void): void {
    const box = this.#boxes.get(id);
    if (!box || this.isWriting) return;
    const written = new AbortController();
    let isTyped = false;
    this.#writtenId = id;
    this.#finish = () => {
      this.#finish = null;
      this.#writtenId = null;
      written.abort();
      box.contentEditable = 'false';
      getSelection()?.removeAllRanges();
      onDone(wordsIn(box), isTyped);
    };
    const during = { signal: written.signal };
    const noteTyped = () => {
      isTyped = box.textContent.trim() !== '';
    };
    box.addEventListener('input', noteTyped, during);
    box.addEventListener('blur', () => this.finish(), during);
    box.addEventListener(
      'keydown',
      (event) => {
        event.stopPropagation();
        if (event.isComposing) return;
        const isDone = event.key === 'Enter' && (event.ctrlKey || event.metaKey);
        if (event.key === 'Escape' || isDone) this.finish();
      },
      during,
    );
    box.contentEditable = 'plaintext-only';
    box.focus();
    getSelection()?.selectAllChildren(box);
  }

  finish(): void {
    this.#finish?.();
  }

  isIn(target: EventTarget | null): boolean {
    return target instanceof Element && target.closest('[contenteditable="plaintext-only"]') !== null;
  }
}

function wordsIn(box: HTMLElement): string {
  return box.textContent.replaceAll('\r', '').replace(/\n+$/, '') || EMPTY_TEXT;
}
