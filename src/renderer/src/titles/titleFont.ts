import type { Measure } from '#shared/lineBreaks';
import { layoutTitle, type TitleLayout } from '#shared/titles/titleLayout';
import type { TitleDoc } from '#shared/types/title';

/** Linux has none of the first two: there the program's own face serves, and one by one those for other scripts. */
const TITLE_FONT = [
  '"Segoe UI", "Helvetica Neue", "Inter"',
  // Before all that know some emoji in black.
  '"Noto Color Emoji"',
  '"Noto Sans Arabic", "Noto Sans Hebrew", "Arial", sans-serif',
].join(', ');

/** In font sizes: as wide as most letters are. */
const USUAL_WIDTH = 0.55;

let measuring: OffscreenCanvasRenderingContext2D | null | undefined;

export function fontFor({ bold, size }: TitleDoc): string {
  return `${bold ? 700 : 400} ${size}px ${TITLE_FONT}`;
}

function titleMeasurer(doc: TitleDoc): Measure {
  measuring ??= new OffscreenCanvas(1, 1).getContext('2d');
  const surface = measuring;
  if (!surface) return (text) => text.length * doc.size * USUAL_WIDTH;
  const font = fontFor(doc);
  return (text) => {
    surface.font = font;
    surface.textRendering = 'geometricPrecision';
    return surface.measureText(text).width;
  };
}

export function titleLayoutFor(doc: TitleDoc, canvasW: number, canvasH: number): TitleLayout {
  return layoutTitle(doc, canvasW, canvasH, titleMeasurer(doc));
}
