/*
 * Keeps a canvas over the frame in step with the caption at the playhead. It renders on every
 * change in the store, but paints only when the text or the canvas size differs from what `#drawn`
 * remembers. Painting happens at once, and again if the typefaces had to be waited for.
 */
import { captionAt } from '#shared/captions/timelineCaptions';
import { drawCaption, loadCaptionFaces } from '../../captions/drawCaption';
import { captionsShown } from '../../state/appSettingsStore';
import type { ProjectStore } from '../../state/projectStore';
import { frameSurface } from './frameSurface';

/** The caption under the playhead, over the pictures, just as an export burns it in. */
export class CaptionOverlay {
  readonly #store: ProjectStore;
  readonly #surface: HTMLCanvasElement;
  /** What is drawn, and at which size. */
  #drawn = '';

  constructor(frame: HTMLElement, store: ProjectStore) {
    this.#store = store;
    this.#surface = frameSurface(frame, 'caption-overlay', () => {
      this.#drawn = '';
      this.#render();
    });
    this.#surface.role = 'img';
    store.subscribe(() => this.#render());
    this.#render();
  }

  #render(): void {
    const { playheadSec, project } = this.#store;
    const text = captionsShown() ? captionAt(this.#store.captions(), playheadSec)?.text : undefined;
    const { width, height } = project.canvas;
    // For example `1920 x 1080 Hello`. No caption is the empty string, which is also the initial
    // state, so nothing is touched until one appears.
    const wanted = text === undefined ? '' : `${width} x ${height} ${text}`;
    if (wanted === this.#drawn) return;
    this.#drawn = wanted;
    this.#surface.ariaLabel = text ?? '';
    this.#surface.classList.toggle('is-shown', text !== undefined);
    if (text !== undefined) void this.#draw(text);
  }

  async #draw(text: string): Promise<void> {
    const { canvas } = this.#store.project;
    const context = this.#surface.getContext('2d');
    if (!context) return;
    const draw = () => {
      // Lets the caption be drawn in project units: a surface 960 wide for a canvas of 1920 is
      // scaled by 0.5. It is set, not multiplied, so a second draw does not scale twice.
      context.setTransform(
        this.#surface.width / canvas.width,
        0,
        0,
        this.#surface.height / canvas.height,
        0,
        0,
      );
      drawCaption(context, text, canvas);
    };
    draw();
    // Kept across the wait: if another caption has come up meanwhile, the late draw must not cover
    // it.
    const { ariaLabel } = this.#surface;
    const wasWaitedFor = await loadCaptionFaces(text);
    if (wasWaitedFor && this.#surface.ariaLabel === ariaLabel) draw();
  }
}
