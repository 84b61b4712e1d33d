import { type PlaceColumns, placeColumns, type Room, setLength } from './packedColumns';

/** Room for the keys of a column, and for a ruler that a hand can still take in. */
const LEAST_PX = 220;
const MOST_PX = 500;
/** A line. Narrower columns have to bring at least that much more into sight. */
const WORTH_PX = 16;

interface Layout {
  /** How many columns stand beside each other. */
  readonly count: number;
  /** Whether rulers and fields have their full height. */
  readonly isRoomy: boolean;
  /** How far from the left each column stands, once that is settled. */
  readonly lefts?: readonly number[];
}

/**
 * Columns of one width, which share that of their panel: as few beside each other as show everything without
 * scrolling, so that rulers and fields are wide; where that can't be had, as many as leave the least out of sight.
 */
export function shareWidth(panel: HTMLElement): PlaceColumns {
  // The same columns in the same room always stand alike: what a press makes appear moves only what is under it.
  const layouts = new Map<string, Layout>();
  let size = '';
  return (columns, room) => {
    const all = [...panel.children];
    const place = ({ count, isRoomy, lefts }: Layout) => {
      panel.classList.toggle('fw-roomy', isRoomy);
      const sharePx = Math.floor((room.width + room.gapX) / count);
      for (const column of columns) {
        const span = Math.min(count, Math.ceil((leastPx(column) + room.gapX) / sharePx));
        setLength(column, 'width', span * sharePx - room.gapX);
      }
      return placeColumns(columns, room, lefts);
    };
    if (size !== `${room.width} x ${room.height}`) layouts.clear();
    size = `${room.width} x ${room.height}`;
    const key = columns.map((column) => all.indexOf(column)).join();
    const known = layouts.get(key);
    if (known) return place(known);
    const layout = choose(columns, room, place);
    const height = place(layout);
    layouts.set(key, { ...layout, lefts: columns.map(({ offsetLeft }) => offsetLeft - room.left) });
    return height;
  };
}

function choose(columns: readonly HTMLElement[], room: Room, place: (layout: Layout) => number): Layout {
  const { width, height, gapX } = room;
  const fewest = Math.ceil((width + gapX) / (MOST_PX + gapX));
  const most = Math.max(fewest, Math.floor((width + gapX) / (LEAST_PX + gapX)));
  let best: Layout = { count: fewest, isRoomy: false };
  let leastHiddenPx = Number.POSITIVE_INFINITY;
  for (let count = fewest; count <= most; count++) {
    const layout = { count, isRoomy: false };
    if (place(layout) <= height) {
      const roomy = { count, isRoomy: true };
      return place(roomy) <= height ? roomy : layout;
    }
    const px = hiddenPx(columns, room.top + height);
    if (px <= leastHiddenPx - WORTH_PX) [leastHiddenPx, best] = [px, layout];
  }
  return best;
}

/** Style sheets tell which columns need more than the others: these take the room of several. */
function leastPx(column: HTMLElement): number {
  return Number.parseFloat(getComputedStyle(column).getPropertyValue('--least-width')) || LEAST_PX;
}

function hiddenPx(columns: readonly HTMLElement[], sightPx: number): number {
  const hidden = columns.map(({ offsetTop, offsetHeight }) =>
    Math.max(0, offsetTop + offsetHeight - sightPx),
  );
  return hidden.reduce((sum, px) => sum + px, 0);
}
