import { writeWords } from './figures';
import { settings } from './settings';
import { type SoundName, sound } from './sounds';

/** A class that runs the animation of its own name once and then leaves its element. */
export type OneShot = 'fw-pop' | 'fw-flash' | 'fw-drop' | 'fw-refuse';

const root = document.documentElement;

let lastCompleteMs = -1e9;
let bootTimer: number | undefined;

/** The kit's clock: milliseconds that never jump back. */
export function now(): number {
  return performance.now();
}

/** Plays a one-shot animation from its beginning, also while it is still playing. */
export function restart(element: Element | null | undefined, oneShot: OneShot): void {
  if (!element) return;
  element.classList.remove(oneShot);
  computeStyle(element);
  element.classList.add(oneShot);
}

/**
 * A one-shot class leaves its element with its animation, also with one cut short because the element was hidden
 * or taken away: it would play again when next shown.
 */
document.addEventListener(
  'animationstart',
  ({ target, animationName }) => {
    if (!(target instanceof Element) || !target.classList.contains(animationName)) return;
    const playing = () =>
      target
        .getAnimations()
        .find((animation) => animation instanceof CSSAnimation && animation.animationName === animationName);
    const leave = () => {
      if (!playing()) target.classList.remove(animationName);
    };
    void Promise.resolve(playing()?.finished).then(leave, leave);
  },
  true,
);

/** Without this the browser would not notice that a class was away for a moment. */
function computeStyle(element: Element): void {
  void getComputedStyle(element).animationName;
}

export function haptic(ms = 4): void {
  // The browser complains on the console when nobody has touched the page yet.
  if (!settings.haptics || !navigator.userActivation?.hasBeenActive) return;
  try {
    navigator.vibrate?.(ms);
  } catch {}
}

/**
 * The answer to a finished action. Answers false and does nothing when the last completion or refusal was only
 * a moment ago.
 */
export function complete(
  element?: Element | null,
  animation?: OneShot | null,
  soundName: SoundName = 'settle',
  hapticMs = 8,
): boolean {
  const time = now();
  if (time - lastCompleteMs < settings.completionWindowMs) return false;
  lastCompleteMs = time;
  if (animation) restart(element, animation);
  sound(soundName);
  haptic(hapticMs);
  return true;
}

/** The answer to an action that can't be done: never dropped. */
export function refuse(element?: Element | null, message = ''): void {
  lastCompleteMs = now();
  restart(element, 'fw-refuse');
  sound('buzz');
  haptic(20);
  if (message) status(message, true, element);
}

/** Writes into the status line nearest to the element, else into the page's first. */
export function status(message: string, isRefusal = false, element?: Element | null): void {
  const line = nearestStatusLine(element);
  if (!line) return;
  writeWords(line, message);
  line.classList.toggle('is-refusal', isRefusal);
}

function nearestStatusLine(element?: Element | null): Element | null {
  for (let scope = element; scope; scope = scope.parentElement) {
    const line = scope.querySelector('[data-fw-status]');
    if (line) return line;
  }
  return document.querySelector('[data-fw-status]');
}

/** Lets the displays flicker on again, in the whole page or inside one element. */
export function powerOn(element?: Document | Element | null): void {
  if (element instanceof Element && element !== root) {
    element.classList.remove('fw-boot');
    computeStyle(element);
    element.classList.add('fw-boot');
    setTimeout(() => element.classList.remove('fw-boot'), settings.powerOnMs);
    return;
  }
  bootPage();
  sound('power');
}

/** While the page's root lacks the class `fw-on`, its displays come up flickering. */
export function bootPage(): void {
  root.classList.remove('fw-on');
  computeStyle(root);
  clearTimeout(bootTimer);
  bootTimer = window.setTimeout(() => root.classList.add('fw-on'), settings.powerOnMs);
}

/** Takes a colour as three or six hex digits, with or without "#". */
export function setAccent(color: string): void {
  const digits = color.replace(/^#/, '');
  const hex = digits.length === 3 ? digits.replace(/./g, '$&$&') : digits;
  const channels = [0, 2, 4].map((at) => Number.parseInt(hex.slice(at, at + 2), 16)).join(', ');
  root.style.setProperty('--accent', `#${hex}`);
  root.style.setProperty('--accent-glow', `rgba(${channels}, 0.45)`);
  root.style.setProperty('--accent-soft', `rgba(${channels}, 0.14)`);
}
