import { CAPTION_STYLE, layoutCaption } from '#shared/captions/captionLayout';
import { withoutMarkup } from '#shared/captions/markup';
import type { Surface } from '../drawn/surface';
import { loadFaces } from '../drawn/words';

function captionFont(): string {
  return getComputedStyle(document.body).fontFamily || '"Segoe UI", system-ui, sans-serif';
}

/** Answers whether any had to be waited for. */
export function loadCaptionFaces(text: string): Promise<boolean> {
  return loadFaces(`${CAPTION_STYLE.fontWeight} 16px ${captionFont()}`, text);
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
  const words = withoutMarkup(text);
  surface.clearRect(0, 0, width, height);
  surface.textRendering = 'geometricPrecision';
  surface.textAlign = 'left';
  const { lines } = layoutCaption(words, width, height, (line, fontPx) => {
    surface.font = `${fontWeight} ${fontPx}px ${family}`;
    return surface.measureText(line).width;
  });
  // All boxes first: none lies over the letters of the line above it.
  surface.fillStyle = boxColor;
  for (const { boxX, boxY, boxW, boxH } of lines) surface.fillRect(boxX, boxY, boxW, boxH);
  surface.fillStyle = textColor;
  for (const { text: line, direction, textX, baselineY } of lines) {
    surface.direction = direction;
    surface.fillText(line, textX, baselineY);
  }
}
