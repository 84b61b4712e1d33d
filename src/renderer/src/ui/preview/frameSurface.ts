import './frameSurface.css';
import { make } from '../../parts/make';

/** A surface over the whole picture, as fine as the screen. It is out of sight until it has the class "is-shown". */
export function frameSurface(
  frame: HTMLElement,
  className: string,
  onResized: () => void,
): HTMLCanvasElement {
  const surface = make('canvas', `frame-surface ${className}`);
  frame.append(surface);
  new ResizeObserver(([entry]) => {
    const size = entry?.devicePixelContentBoxSize[0];
    if (!size) return;
    surface.width = Math.max(1, size.inlineSize);
    surface.height = Math.max(1, size.blockSize);
    onResized();
  }).observe(surface, { box: 'device-pixel-content-box' });
  return surface;
}
