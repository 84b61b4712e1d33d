/*
 * Draws a title's words on a canvas of its own, which it adds to the layer hidden. `show` places
 * the canvas each time but draws only when the title, the canvas size or the display differs from
 * last time. `hide` forgets that look, so the next `show` draws afresh.
 */
import type { PictureAt } from '#shared/compose/pictureLayers';
import type { Canvas } from '#shared/types/project';
import { loadFaces } from '../../../drawn/words';
import { drawTitle } from '../../../titles/drawTitle';
import { fontFor, titleLayoutFor } from '../../../titles/titleFont';
import type { Display } from './moment';
import { placeElement } from './placeElement';

const MAX_SIDE_PX = 8192;

/** Shows a title while its picture is still to be written: what is typed is there at the next display refresh. */
export class TitleDraft {
  readonly #canvas = document.createElement('canvas');
  #look = '';

  constructor(layer: HTMLElement) {
    this.#canvas.className = 'preview-media title-draft';
    this.#canvas.hidden = true;
    layer.append(this.#canvas);
  }

  show({ asset, rect, rotationDeg }: PictureAt, { width, height }: Canvas, display: Display): void {
    const { title } = asset;
    if (!title) return;
    // Placed before the look is compared, since the look doesn't include the place.
    placeElement(this.#canvas, rect, rotationDeg, display.scale);
    this.#canvas.hidden = false;
    const look = JSON.stringify([title, width, height, display]);
    if (look === this.#look) return;
    this.#look = look;
    const draw = () => {
      const layout = titleLayoutFor(title, width, height);
      // At scale 0.25 and pixel ratio 2, a layout 1920 wide is drawn at 0.5, so 960 pixels wide.
      // One 32768 wide is held to 8192 by a factor of 0.25.
      const pxScale = Math.min(
        1,
        display.scale * display.pixelRatio,
        MAX_SIDE_PX / layout.width,
        MAX_SIDE_PX / layout.height,
      );
      // Setting the size also clears the canvas and resets its transform, so the scale below
      // doesn't add up over several draws.
      this.#canvas.width = Math.max(1, Math.round(layout.width * pxScale));
      this.#canvas.height = Math.max(1, Math.round(layout.height * pxScale));
      const ctx = this.#canvas.getContext('2d');
      ctx?.scale(pxScale, pxScale);
      if (ctx) drawTitle(ctx, title, layout);
    };
    draw();
    loadFaces(fontFor(title), title.text).then((isNew) => isNew && look === this.#look && draw());
  }

  hide(): void {
    if (this.#canvas.hidden) return;
    this.#canvas.hidden = true;
    this.#look = '';
  }
}
