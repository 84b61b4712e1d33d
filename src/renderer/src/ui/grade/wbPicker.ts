import { previewFrame } from '../../grade/previewMedia';
import { swallow, takeKeyboard } from '../../parts/keyboard';
import type { ProjectStore } from '../../state/projectStore';
import { type ColourPick, colourAt } from './colourAt';

export interface PickerHandlers {
  /** The colour under the pointer; null while it is outside the preview. */
  hover(pick: ColourPick | null): void;
  pick(pick: ColourPick): void;
  /** Escape was pressed. */
  stop(): void;
}

/**
 * Takes a colour from a track's picture in the preview. While it is on, the preview's own tools hear nothing, except
 * with Alt held. It stays on until its owner stops it.
 */
export class WbPicker {
  readonly #store: ProjectStore;
  readonly #handlers: PickerHandlers;
  #trackId: string | null = null;
  #release: (() => void) | null = null;
  /** Where the pointer is now, while the colour of where it was is being read. */
  #next: PointerEvent | null = null;
  #isReading = false;

  constructor(store: ProjectStore, handlers: PickerHandlers) {
    this.#store = store;
    this.#handlers = handlers;
  }

  get active(): boolean {
    return this.#trackId !== null;
  }

  start(trackId: string): void {
    this.stop();
    this.#trackId = trackId;
    previewFrame()?.classList.add('is-picking');
    const listening = new AbortController();
    const first = { capture: true, signal: listening.signal };
    window.addEventListener('pointerdown', (event) => this.#press(event), first);
    window.addEventListener('pointermove', (event) => this.#move(event), first);
    const giveKeyboardBack = takeKeyboard((event) => {
      if (event.key !== 'Escape') return;
      swallow(event);
      this.#handlers.stop();
    });
    this.#release = () => {
      listening.abort();
      giveKeyboardBack();
    };
  }

  stop(): void {
    this.#trackId = null;
    this.#next = null;
    this.#release?.();
    this.#release = null;
    previewFrame()?.classList.remove('is-picking');
  }

  #press(event: PointerEvent): void {
    if (event.altKey || !isInPreview(event)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (event.button === 0) void this.#read(event, (pick) => this.#handlers.pick(pick));
  }

  #move(event: PointerEvent): void {
    if (event.altKey) return;
    if (!isInPreview(event)) {
      this.#next = null;
      this.#handlers.hover(null);
      return;
    }
    event.stopImmediatePropagation();
    this.#next = event;
    void this.#follow();
  }

  /** As fast as colours can be read: places that the pointer has left meanwhile are skipped. */
  async #follow(): Promise<void> {
    if (this.#isReading) return;
    this.#isReading = true;
    while (this.#next) {
      const event = this.#next;
      this.#next = null;
      await this.#read(event, (pick) => this.#handlers.hover(pick));
    }
    this.#isReading = false;
  }

  async #read({ clientX, clientY }: PointerEvent, tell: (pick: ColourPick) => void): Promise<void> {
    const trackId = this.#trackId;
    if (!trackId) return;
    const pick = await colourAt(this.#store, trackId, clientX, clientY);
    if (trackId === this.#trackId) tell(pick);
  }
}

function isInPreview({ target }: Event): boolean {
  return target instanceof Node && Boolean(previewFrame()?.contains(target));
}
