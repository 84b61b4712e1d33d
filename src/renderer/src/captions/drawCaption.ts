import { CAPTION_STYLE, layoutCaption } from '#shared/captions/captionLayout';

type Surface = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;

const FIRST_LETTER = /\p{L}/u;
const RIGHT_TO_LEFT = /[\p{Script=Arabic}\p{Script=Hebrew}\p{Script=Syriac}\p{Script=Thaana}\p{Script=Nko}]/u;

function captionFont(): string {
  return getComputedStyle(document.body).fontFamily || '"Segoe UI", system-ui, sans-serif';
}

/** A letter whose face has not come yet would be drawn in another one. Answers whether any had to be waited for. */
export async function loadCaptionFaces(text: string): Promise<boolean> {
  const font = `${CAPTION_STYLE.fontWeight} 16px ${captionFont()}`;
  if (document.fonts.check(font, text)) return false;
  await document.fonts.load(font, text);
  return true;
}

/**
 * Draws a caption where it stands on a canvas of this size. A scaled surface shows the same smaller: letters keep
 * their places at every size.
 */
export function drawCaption(
  surface: Surface,
  text: string,
  { width, height }: { readonly width: number; readonly height: number },
): void {
  const { boxColor, textColor, fontWeight } = CAPTION_STYLE;
  const family = captionFont();
  surface.clearRect(0, 0, width, height);
  surface.textRendering = 'geometricPrecision';
  surface.textAlign = 'left';
  surface.direction = RIGHT_TO_LEFT.test(FIRST_LETTER.exec(text)?.[0] ?? '') ? 'rtl' : 'ltr';
  const { lines } = layoutCaption(text, width, height, (line, fontPx) => {
    surface.font = `${fontWeight} ${fontPx}px ${family}`;
    return surface.measureText(line).width;
  });
  // All boxes first: none lies over the letters of the line above it.
  surface.fillStyle = boxColor;
  for (const { boxX, boxY, boxW, boxH } of lines) surface.fillRect(boxX, boxY, boxW, boxH);
  surface.fillStyle = textColor;
  for (const { text: words, textX, baselineY } of lines) surface.fillText(words, textX, baselineY);
}
