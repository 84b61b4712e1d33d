import type { PlacedRect } from '#shared/compose/placeSource';

/**
 * Lays an element over a picture's place in the frame; `scale` is layout pixels for each canvas pixel. The element
 * keeps its size and is transformed, which knows parts of a pixel: a slow glide runs smoothly.
 */
export function placeElement(
  { style }: HTMLElement,
  rect: PlacedRect,
  rotationDeg: number,
  scale: number,
): void {
  const { width, height, centerX, centerY } = rect;
  // Browsers leave out whole pixels of it where another film covers it. Larger ones would show as a line.
  const ownWidth = 10_000;
  const ownHeight = (ownWidth * height) / width;
  style.width = `${ownWidth}px`;
  style.height = `${ownHeight}px`;
  style.transform = [
    `translate(${centerX * scale - ownWidth / 2}px, ${centerY * scale - ownHeight / 2}px)`,
    `rotate(${rotationDeg}deg)`,
    `scale(${(width * scale) / ownWidth})`,
  ].join(' ');
}
