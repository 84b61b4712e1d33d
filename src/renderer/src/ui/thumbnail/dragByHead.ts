/*
 * Moves a floating element with the pointer: a press with the main button on the head, but not on
 * a button in it, captures the pointer, and moves set left and top until the capture is lost.
 */
import { pointIn } from '#desktop/page/zoom';

/** So much of the window always stays in reach. */
const LEAST_WIDTH_PX = 80;
const LEAST_HEIGHT_PX = 40;

/** Lets the user move a floating window by its head. */
export function dragByHead(floating: HTMLElement, head: HTMLElement): void {
  head.addEventListener('pointerdown', (press) => {
    if (press.button !== 0 || (press.target as Element).closest('button')) return;
    press.preventDefault();
    // Where in the window it was gripped; subtracting this keeps that spot under the pointer.
    const held = pointIn(floating, press);
    const ended = new AbortController();
    const { signal } = ended;
    const move = (event: PointerEvent) => {
      const { clientWidth, clientHeight } = document.body;
      const { x, y } = pointIn(document.body, event);
      // In a body 1000 wide, left ends at 920, so 80 pixels stay in view. The outer max wins in a
      // body narrower than that and gives 0.
      const left = Math.max(0, Math.min(clientWidth - LEAST_WIDTH_PX, x - held.x));
      const top = Math.max(0, Math.min(clientHeight - LEAST_HEIGHT_PX, y - held.y));
      Object.assign(floating.style, { left: `${left}px`, top: `${top}px`, right: 'auto' });
    };
    head.addEventListener('pointermove', move, { signal });
    head.addEventListener('lostpointercapture', () => ended.abort(), { signal });
    head.setPointerCapture(press.pointerId);
  });
}
