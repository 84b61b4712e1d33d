import type { PictureAt } from '#shared/compose/pictureLayers';
import { needsGradeLut } from '#shared/grade/activeGrade';
import { type ColorGrade, neutralGrade } from '#shared/types/grade';
import { gradeTable } from '../../../grade/gradeTable';
import type { PreviewMedia } from '../../../grade/previewMedia';
import { gradeCssFilter } from '../gradeFilterDefs';
import { GradedCanvas } from './gradedCanvas';
import type { Display } from './moment';

/**
 * How a layer's picture wears its key and its grade: by the browser's own styling, or drawn on a canvas over it. What
 * was on screen stays until the canvas has a picture.
 */
export class PictureGrade {
  readonly #layer: HTMLElement;
  readonly #media: PreviewMedia;
  readonly #onPainted: () => void;
  /** Made when the picture first needs one. */
  #canvas: GradedCanvas | null = null;
  #isPainted = false;
  /** What the player's own picture wears. */
  #plainGrade: ColorGrade | null = null;
  #picture: PictureAt | null = null;

  constructor(layer: HTMLElement, media: PreviewMedia, onPainted: () => void) {
    this.#layer = layer;
    this.#media = media;
    this.#onPainted = onPainted;
  }

  /** Whether the picture can come into sight with its grade. */
  get isReady(): boolean {
    return !this.#isPainted || !this.#canvas || this.#canvas.isFilled || this.#canvas.hasFailed;
  }

  get isSettled(): boolean {
    return !this.#isPainted || !this.#canvas || this.#canvas.isSettled;
  }

  wear(picture: PictureAt, display: Display): void {
    this.#picture = picture;
    const { grade, key, clip } = picture;
    const showsMatte = key !== null && display.matteClipId === clip.id;
    const showsSkin = !showsMatte && display.skinTrackId === clip.trackId;
    this.#isPainted = showsSkin || key !== null || (grade !== null && needsGradeLut(grade));
    if (this.#isPainted) {
      const shownGrade = (!showsMatte && grade) || neutralGrade();
      this.#canvas ??= this.#addCanvas();
      this.#canvas.show(picture, gradeTable(shownGrade, showsSkin), showsMatte, display);
    } else {
      this.#canvas?.hide();
      this.#plainGrade = grade;
    }
    this.#style();
  }

  dispose(): void {
    this.#canvas?.dispose();
  }

  #addCanvas(): GradedCanvas {
    const graded = new GradedCanvas(this.#media, () => {
      this.#style();
      this.#onPainted();
    });
    this.#layer.append(graded.canvas);
    return graded;
  }

  #style(): void {
    if (!this.#picture) return;
    const { grade, black, backdrop } = this.#picture;
    // A picture that can't be drawn shows the basic amounts at least.
    if (this.#canvas?.hasFailed) this.#plainGrade = grade;
    const canvas = this.#canvas?.isFilled ? this.#canvas : null;
    const filters = [
      canvas ? '' : gradeCssFilter(this.#plainGrade),
      black > 0 ? `brightness(${1 - black})` : '',
    ];
    this.#layer.style.filter = filters.join(' ').trim();
    this.#layer.style.backgroundColor = (canvas ? canvas.backdrop : backdrop) ?? '';
    this.#media.style.opacity = canvas ? '0' : '';
  }
}
