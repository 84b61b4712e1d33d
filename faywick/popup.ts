import { writeWords } from './figures';
import { zoomOf } from './pixels';

/** Where a popup begins along one direction, in the page's own pixels. */
export interface Along {
  readonly at: number;
  /** Taken when the popup would pass the window's far edge; without it the popup is pushed back inside. */
  readonly otherwise?: number;
}

/** A place in the window, as pointer events give it. */
export interface Spot {
  readonly x: number;
  readonly y: number;
}

/**
 * Lays a popup with a fixed place on screen beside a control or a spot: every tooltip, list and menu comes
 * through here. `where` gets the control's box and the popup's size.
 */
export function placePopup(
  popup: HTMLElement,
  beside: Element | Spot,
  marginPx: number,
  where: (box: DOMRectReadOnly, width: number, height: number) => { readonly x: Along; readonly y: Along },
): void {
  const zoom = zoomOf(popup);
  const { offsetWidth: width, offsetHeight: height } = popup;
  const { x, y } = where(boxOf(beside, zoom), width, height);
  popup.style.left = `${fitted(x, width, innerWidth / zoom, marginPx)}px`;
  popup.style.top = `${fitted(y, height, innerHeight / zoom, marginPx)}px`;
}

function boxOf(beside: Element | Spot, zoom: number): DOMRectReadOnly {
  if (!(beside instanceof Element)) return new DOMRect(beside.x / zoom, beside.y / zoom);
  const { x, y, width, height } = beside.getBoundingClientRect();
  return new DOMRect(x / zoom, y / zoom, width / zoom, height / zoom);
}

function fitted({ at, otherwise = at }: Along, size: number, room: number, marginPx: number): number {
  const last = room - marginPx - size;
  return Math.round(Math.max(marginPx, Math.min(last, at > last ? otherwise : at)));
}

/** Names reach a popup as text, whatever they hold. */
export function textIn(className: string, text: string): HTMLElement {
  const element = document.createElement('span');
  element.className = className;
  writeWords(element, text);
  return element;
}
