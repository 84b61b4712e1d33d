/*
 * Shows a number as digit drums, each driven by a spinner of its own. A spinner's position moves
 * its strip of digits, and the number is read back from the spinners' values, not stored apart.
 * Setting a number starts the drums one after another through timers, which are kept in a set so
 * that a later call can cancel them.
 */
import { bindLinear } from './bindings';
import { Spinner } from './physics';
import { sound } from './sounds';

export interface DrumOptions {
  /** How many drums. */
  readonly digits: number;
  /** How many of the drums show decimal places. */
  readonly dp?: number;
  readonly value?: number;
  readonly digitPx?: number;
  readonly windowPx?: number;
  readonly liveLast?: boolean;
  /**
   * Called once all drums have come to rest, not for each drum.
   */
  readonly onCommit?: (value: number) => void;
}

export interface Drums {
  /** The number shown. */
  readonly value: number;
  /** Turns to the number; answers whether anything has to turn. */
  set(value: number): boolean;
  /** Shows the number at once, silently. */
  jump(value: number): void;
}

const WHEEL = { count: 10, friction: 0.991, stiffness: 0.0016, damping: 0.052 };
const TURN_DELAY_MS = 60;
/** Three rounds of digits, of which the middle one is shown. */
const STRIP = '0123456789'.repeat(3);

/** A number as a row of digit drums, each turned by hand. */
export function drums(box: HTMLElement, options: DrumOptions): Drums {
  const { digits: count, dp = 0, value = 0, digitPx = 48, windowPx = 72 } = options;
  const waiting = new Set<number>();

  // Scales, pads and keeps the last digits: 12.5 on four drums with one decimal place gives 0, 1,
  // 2, 5. A number too long loses its leading digits, so 12345 on four drums without decimals
  // shows 2345.
  const digitsOf = (number: number) =>
    Array.from(
      String(Math.round(number * 10 ** dp))
        .padStart(count, '0')
        .slice(-count),
      Number,
    );
  const shown = () => Number(spinners.map((spinner) => spinner.value).join('')) / 10 ** dp;
  // Runs whenever one spinner commits, but reports only when no drum is still turning or waiting
  // for its start.
  const commit = () => {
    if (waiting.size === 0 && spinners.every((spinner) => spinner.resting)) options.onCommit?.(shown());
  };
  const stopWaiting = () => {
    for (const timer of waiting) clearTimeout(timer);
    waiting.clear();
  };

  const spinners = digitsOf(value).map((digit, place) => {
    // With four drums and one decimal place the point goes before the last drum.
    if (dp > 0 && place === count - dp) box.append(part('fw-drum-sep', '.'));
    const strip = part('fw-drum__strip');
    strip.append(...Array.from(STRIP, (text) => part('fw-drum__digit', text)));
    const drum = part(options.liveLast && place === count - 1 ? 'fw-drum fw-drum--live' : 'fw-drum');
    drum.append(strip);
    box.append(drum);

    const spinner = new Spinner({
      ...WHEEL,
      value: digit,
      onPreview: (position) => {
        // The second remainder brings negative positions into range too: -1 becomes 9.
        const inRound = ((position % 10) + 10) % 10;
        // Centres the digit of the middle round in the window: for 3, with the default sizes, 13 *
        // 48 - 36 + 24 = 612 px. The rounds on either side fill the window above 0 and below 9.
        const upPx = (inRound + 10) * digitPx - windowPx / 2 + digitPx / 2;
        strip.style.transform = `translateY(${-upPx}px)`;
      },
      onDetent: () => sound('fine'),
      onCommit: commit,
    });
    bindLinear(drum, spinner, digitPx, 'y');
    return spinner;
  });

  return {
    get value() {
      return shown();
    },
    set(next) {
      // Starts left over from an earlier number would turn drums to its digits.
      stopWaiting();
      const digits = digitsOf(next);
      // Drums still moving are included even if their value fits already. Reversed, the last drum
      // starts first and the others follow 60 ms apart.
      const turning = spinners
        .map((spinner, place) => ({ spinner, digit: digits[place] ?? 0 }))
        .filter(({ spinner, digit }) => !spinner.resting || spinner.value !== digit)
        .reverse();
      for (const [order, { spinner, digit }] of turning.entries()) {
        const timer = window.setTimeout(() => {
          // Taken out before the spin, or a commit would find this drum still waiting.
          waiting.delete(timer);
          spinner.spinTo(digit);
        }, order * TURN_DELAY_MS);
        waiting.add(timer);
      }
      return turning.length > 0;
    },
    jump(next) {
      stopWaiting();
      for (const [place, digit] of digitsOf(next).entries()) spinners[place]?.jumpTo(digit);
    },
  };
}

function part(className: string, text = ''): HTMLElement {
  const element = document.createElement('span');
  element.className = className;
  element.textContent = text;
  return element;
}
