import './packedColumns.css';
import { skylinePack } from './skylinePack';

/** Under the last column of a panel that scrolls. One that doesn't has no need of it, nor of a scroll bar for it. */
const END_PX = 12;

/** Where columns are packed, in the container's own pixels. */
export interface Room {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  /** What is in sight without scrolling. */
  readonly height: number;
  readonly gapX: number;
  readonly gapY: number;
}

/** Places the columns of a container that are shown, and answers how high they are together. */
export type PlaceColumns = (columns: readonly HTMLElement[], room: Room) => number;

/**
 * Keeps the columns of a container packed into its width, so that it scrolls down and never sideways. Sizes are
 * heard between layout and paint: no column is ever seen in its old place.
 */
export function attachPackedColumns(container: HTMLElement, place: PlaceColumns = placeColumns): void {
  container.classList.add('is-packed');
  const sizes = new ResizeObserver(() => pack(container, place));
  const watch = () => {
    sizes.disconnect();
    for (const element of [container, ...container.children]) sizes.observe(element);
  };
  new MutationObserver(watch).observe(container, { childList: true });
  watch();
}

/** As wide as they are, and as far from the left as told. */
export function placeColumns(
  columns: readonly HTMLElement[],
  room: Room,
  lefts: readonly number[] = [],
): number {
  const sizes = columns.map(({ offsetWidth, offsetHeight }, at) => ({
    width: offsetWidth,
    height: offsetHeight,
    x: lefts[at],
  }));
  const { places, height } = skylinePack(sizes, room.width, room.gapX, room.gapY);
  for (const [at, { x, y }] of places.entries()) {
    setLength(columns[at], 'left', room.left + x);
    setLength(columns[at], 'top', room.top + y);
  }
  return height;
}

function pack(container: HTMLElement, place: PlaceColumns): void {
  const room = roomIn(container);
  if (room.width <= 0) return;
  const columns = [...container.children]
    .filter(
      (column): column is HTMLElement =>
        column instanceof HTMLElement && getComputedStyle(column).display !== 'none',
    )
    .sort((one, other) => orderOf(one) - orderOf(other));
  const height = place(columns, room);
  setLength(container, '--packed-h', height > room.height ? height + END_PX : height);
}

function roomIn(container: HTMLElement): Room {
  const style = getComputedStyle(container);
  const px = (length: string) => Number.parseFloat(length) || 0;
  const [left, top] = [px(style.paddingLeft), px(style.paddingTop)];
  return {
    left,
    top,
    width: container.clientWidth - left - px(style.paddingRight),
    height: container.clientHeight - top,
    gapX: px(style.columnGap),
    gapY: px(style.rowGap),
  };
}

/** Style sheets may bring a column forward, as among flexible ones. */
function orderOf(column: HTMLElement): number {
  return Number(getComputedStyle(column).order);
}

export function setLength(element: HTMLElement | undefined, property: string, px: number): void {
  const length = `${px}px`;
  if (element && element.style.getPropertyValue(property) !== length) {
    element.style.setProperty(property, length);
  }
}
