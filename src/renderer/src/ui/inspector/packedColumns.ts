import './packedColumns.css';
import { skylinePack } from './skylinePack';

/** What is packed into this width, in order. Hidden elements are left out later. */
type ChooseColumns = (container: HTMLElement, widthPx: number, gapPx: number) => readonly Element[];

/**
 * Keeps the columns of a container packed into its width, so that it scrolls down and never sideways. Sizes are
 * heard between layout and paint: no column is ever seen in its old place.
 */
export function attachPackedColumns(
  container: HTMLElement,
  chooseColumns: ChooseColumns = ({ children }) => [...children],
): void {
  container.classList.add('is-packed');
  const sizes = new ResizeObserver(() => pack(container, chooseColumns));
  const watch = () => {
    sizes.disconnect();
    for (const element of [container, ...container.children]) sizes.observe(element);
  };
  new MutationObserver(watch).observe(container, { childList: true });
  watch();
}

function pack(container: HTMLElement, chooseColumns: ChooseColumns): void {
  const style = getComputedStyle(container);
  const [left, top, right, columnGap, rowGap] = [
    style.paddingLeft,
    style.paddingTop,
    style.paddingRight,
    style.columnGap,
    style.rowGap,
  ].map((length) => Number.parseFloat(length) || 0) as [number, number, number, number, number];
  const width = container.clientWidth - left - right;
  if (width <= 0) return;

  const columns = chooseColumns(container, width, columnGap)
    .filter(
      (column): column is HTMLElement =>
        column instanceof HTMLElement && getComputedStyle(column).display !== 'none',
    )
    .sort((one, other) => orderOf(one) - orderOf(other));
  const sizes = columns.map(({ offsetWidth, offsetHeight }) => ({
    width: offsetWidth,
    height: offsetHeight,
  }));
  const { places, height } = skylinePack(sizes, width, columnGap, rowGap);
  for (const [at, { x, y }] of places.entries()) {
    setLength(columns[at], 'left', left + x);
    setLength(columns[at], 'top', top + y);
  }
  setLength(container, '--packed-h', height);
}

/** Style sheets may bring a column forward, as among flexible ones. */
function orderOf(column: HTMLElement): number {
  return Number(getComputedStyle(column).order);
}

function setLength(element: HTMLElement | undefined, property: string, px: number): void {
  const length = `${px}px`;
  if (element && element.style.getPropertyValue(property) !== length) {
    element.style.setProperty(property, length);
  }
}
