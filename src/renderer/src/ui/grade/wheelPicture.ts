import { wheelColour } from '#shared/grade/wheelMath';

let picture: { readonly canvas: HTMLCanvasElement; readonly radiusPx: number } | null = null;

/** The disc under all wheels, in device pixels: at every point the colour that a push to it leans toward. */
export function wheelPicture(sizePx: number, radiusPx: number): HTMLCanvasElement {
  if (picture?.canvas.width !== sizePx || picture.radiusPx !== radiusPx) {
    picture = { canvas: drawDisc(sizePx, radiusPx), radiusPx };
  }
  return picture.canvas;
}

function drawDisc(sizePx: number, radiusPx: number): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  canvas.width = sizePx;
  canvas.height = sizePx;
  const image = new ImageData(sizePx, sizePx);
  for (let row = 0; row < sizePx; row++) {
    for (let column = 0; column < sizePx; column++) {
      const x = (column + 0.5 - sizePx / 2) / radiusPx;
      const y = (sizePx / 2 - row - 0.5) / radiusPx;
      const distance = Math.hypot(x, y);
      if (distance > 1) continue;
      // Dark in the middle, where the puck rests.
      const light = 255 * (0.35 + 0.35 * distance);
      const rim = Math.min(1, (1 - distance) * radiusPx + 0.5);
      const color = wheelColour(x, y).map((channel) => channel * light);
      image.data.set([...color, 255 * rim], (row * sizePx + column) * 4);
    }
  }
  canvas.getContext('2d')?.putImageData(image, 0, 0);
  return canvas;
}
