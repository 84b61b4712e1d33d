import { bindLinear } from './bindings';
import { Spinner } from './physics';
import { sound } from './sounds';

export interface RulerOptions {
  readonly min: number;
  readonly max: number;
  readonly step: number;
  readonly value: number;
  /** Pixels between detents. */
  readonly unitPx?: number;
  /** Every this many detents a major tick with a number. */
  readonly majorEvery?: number;
  readonly midEvery?: number;
  /** The text of a number on the scale. */
  readonly format?: (value: number) => string;
  readonly friction?: number;
  /** While the scale moves. */
  readonly onPreview?: (value: number, position: number) => void;
  /** When the scale has come to rest. */
  readonly onCommit?: (value: number, detent: number) => void;
}

const FRICTION = 0.993;
/** Detents that are drawn beyond either end of what is seen: wide enough for a number, and for a few frames' way. */
const SPARE = 8;
/** How near to either end a number has gone, and on what way to there it fades. */
const NUMBER_ENDS_PX = 12;
const NUMBER_FADES_PX = 24;

/** Sets a number by dragging a scale under a fixed needle. The element holds a `fw-ruler__scale`. */
export function ruler(element: HTMLElement, options: RulerOptions): Spinner {
  const { min, max, step, value, unitPx = 10, majorEvery = 10 } = options;
  const scale = element.querySelector<HTMLElement>('.fw-ruler__scale');
  if (!scale) throw new Error('A ruler needs a "fw-ruler__scale" inside.');

  const last = Math.round((max - min) / step);
  const valueAt = (detent: number) => min + detent * step;
  // The view shows the value in words; nobody wants to hear the whole scale.
  scale.ariaHidden = 'true';

  let middlePx = 0;
  let place = 0;
  let drawnAt = Infinity;
  const slide = () => {
    // A scale may have thousands of marks, of which a few dozen are seen.
    if (middlePx > 0 && Math.abs(place - drawnAt) > SPARE / 2) {
      drawnAt = Math.round(place);
      const reach = Math.ceil(middlePx / unitPx) + SPARE;
      scale.replaceChildren(
        drawMarks(Math.max(0, drawnAt - reach), Math.min(last, drawnAt + reach), options),
      );
    }
    scale.style.transform = `translateX(${middlePx - place * unitPx}px)`;
    // As a whole: 420 with a faded 4 would read 20.
    for (const number of scale.querySelectorAll<HTMLElement>('.fw-ruler__num')) {
      const toEndPx = middlePx - Math.abs(Number.parseFloat(number.style.left) - place * unitPx);
      number.style.opacity = String((toEndPx - NUMBER_ENDS_PX) / NUMBER_FADES_PX);
    }
  };
  const spinner = new Spinner({
    min: 0,
    max: last,
    value: Math.round((value - min) / step),
    friction: options.friction ?? FRICTION,
    onPreview: (position) => {
      place = position;
      slide();
      options.onPreview?.(valueAt(Math.round(position)), position);
    },
    onDetent: (detent) => sound(detent % majorEvery === 0 ? 'detent' : 'fine'),
    onCommit: (detent) => options.onCommit?.(valueAt(detent), detent),
  });
  bindLinear(element, spinner, unitPx, 'x');
  settleBeforeOthers(element, spinner);
  // Also hears when the element comes onto the page: nothing is drawn before.
  new ResizeObserver(([entry]) => {
    const px = Math.round((entry?.contentRect.width ?? 0) / 2);
    if (px === 0 || px === middlePx) return;
    middlePx = px;
    drawnAt = Infinity;
    element.style.setProperty('--fw-middle', `${middlePx}px`);
    slide();
  }).observe(element);
  return spinner;
}

/** A press or key elsewhere acts on what it finds: by then the value of a scale that still runs has to be told. */
function settleBeforeOthers(element: HTMLElement, spinner: Spinner): void {
  let moved = new AbortController();
  const settle = ({ target }: Event) => {
    if (!element.contains(target as Node)) spinner.settle();
    if (spinner.resting) moved.abort();
  };
  element.addEventListener('pointerdown', () => {
    moved.abort();
    moved = new AbortController();
    for (const type of ['pointerdown', 'keydown']) {
      document.addEventListener(type, settle, { capture: true, signal: moved.signal });
    }
  });
}

function drawMarks(first: number, last: number, options: RulerOptions): DocumentFragment {
  const { min, step, unitPx = 10, majorEvery = 10, midEvery = 5, format = String } = options;
  const marks = document.createDocumentFragment();
  const add = (detent: number, className: string) => {
    const mark = document.createElement('span');
    mark.className = className;
    mark.style.left = `${detent * unitPx}px`;
    marks.append(mark);
    return mark;
  };
  for (let detent = first; detent <= last; detent++) {
    if (detent % majorEvery === 0) {
      add(detent, 'fw-ruler__tick fw-ruler__tick--major');
      add(detent, 'fw-ruler__num').textContent = format(min + detent * step);
    } else {
      add(detent, detent % midEvery === 0 ? 'fw-ruler__tick fw-ruler__tick--mid' : 'fw-ruler__tick');
    }
  }
  return marks;
}
