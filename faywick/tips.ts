import { now } from './core';
import { placePopup, textIn } from './popup';

export interface TipData {
  readonly name: string;
  readonly desc?: string | undefined;
  /** The hotkey chords that run the same thing. */
  readonly keys?: readonly string[] | undefined;
}

/** A function is asked whenever the tip is about to show, so that it can tell the current state. */
export type TipSource = TipData | (() => TipData);

interface Tipped extends HTMLElement {
  _fwTip?: TipSource;
}

/** After a tip has gone, the next one comes without delay for this long. */
const WARM_MS = 500;
const GAP_PX = 6;
const MARGIN_PX = 8;

const NAMELESS: TipData = {
  name: '(unnamed control)',
  desc: 'This control is missing its tooltip. Law 7.',
};

/** The window's one tooltip, made when it is first needed. */
let tip: HTMLElement | undefined;
let shownFor: Tipped | undefined;
let pending: number | undefined;
/** The pointer was moved onto it. What comes to lie under a resting one is not asked about. */
let pointedAt: Tipped | undefined;
let warmUntilMs = 0;
/** Pressed a moment ago: its tip stays away until the pointer has left and come back. */
let suppressed: Tipped | undefined;

/** Names a control and gives it its tooltip. */
export function attachTip(control: HTMLElement, source: TipSource): void {
  const tipped: Tipped = control;
  const { name, desc } = read(source);
  if (!name) console.warn('Faywick: a compact control has no tooltip name', control);
  tipped._fwTip = name ? source : NAMELESS;
  control.setAttribute('aria-label', name || NAMELESS.name);
  control.ariaDescription = desc ?? null;
  control.removeAttribute('title');
}

export function hideTip(): void {
  clearTimeout(pending);
  if (!shownFor) return;
  warmUntilMs = now() + WARM_MS;
  tip?.classList.remove('is-shown');
  shownFor = undefined;
}

/** Writes the tip anew when it is this control's that is shown. */
export function refreshTip(control: HTMLElement): void {
  if (control === shownFor) showTip(control);
}

/** Keeps the control's tip away until the pointer has left it. */
export function suppressTip(control: HTMLElement): void {
  suppressed = control;
  hideTip();
  warmUntilMs = 0;
}

function showTip(control: Tipped): void {
  if (!control._fwTip || control === suppressed || !control.isConnected) return;
  const data = read(control._fwTip);
  control.ariaDescription = data.desc ?? null;
  tip ??= makeTip();
  tip.replaceChildren(...renderTip(data));
  shownFor = control;
  placeTip(tip, control);
  tip.classList.add('is-shown');
}

function read(source: TipSource): TipData {
  return typeof source === 'function' ? source() : source;
}

function makeTip(): HTMLElement {
  const element = document.createElement('div');
  element.className = 'fw-tip';
  element.role = 'tooltip';
  document.body.append(element);
  return element;
}

function renderTip({ name, desc, keys = [] }: TipData): HTMLElement[] {
  const head = textIn('fw-tip__head', '');
  head.append(textIn('fw-tip__name', name));
  if (keys.length) {
    const caps = textIn('fw-tip__keys', '');
    caps.append(...keys.map((key) => textIn('fw-tip__cap', key)));
    head.append(caps);
  }
  return desc ? [head, textIn('fw-tip__desc', desc)] : [head];
}

function placeTip(element: HTMLElement, control: HTMLElement): void {
  placePopup(element, control, MARGIN_PX, (box, width, height) => ({
    x: { at: box.left + (box.width - width) / 2 },
    y: { at: box.bottom + GAP_PX, otherwise: box.top - GAP_PX - height },
  }));
}

/** The build writes the value in seconds. */
function delayMs(): number {
  const value = getComputedStyle(document.documentElement).getPropertyValue('--fw-tip-delay');
  return CSSNumericValue.parse(value).to('ms').value;
}

/** The nearest control with a name, if it has a tip. */
function controlAt(target: EventTarget | null): Tipped | undefined {
  const control = target instanceof Element ? target.closest<Tipped>('[aria-label]') : null;
  return control?._fwTip ? control : undefined;
}

document.addEventListener('pointerover', () => {
  if (shownFor && !shownFor.isConnected) hideTip();
});

document.addEventListener('pointermove', ({ target, buttons }) => {
  // Something is being dragged over it, and a drag of the browser's own would not tell when the pointer leaves.
  if (buttons !== 0) return;
  const control = controlAt(target);
  if (control === pointedAt) return;
  pointedAt = control;
  if (!control || control === shownFor) return;
  if (control === suppressed) suppressed = undefined;
  clearTimeout(pending);
  if (shownFor || now() < warmUntilMs) showTip(control);
  else pending = window.setTimeout(showTip, delayMs(), control);
});

document.addEventListener('pointerout', ({ target, relatedTarget }) => {
  const control = controlAt(target);
  if (!control || (relatedTarget instanceof Node && control.contains(relatedTarget))) return;
  if (control === suppressed) suppressed = undefined;
  pointedAt = undefined;
  hideTip();
});

document.addEventListener(
  'pointerdown',
  ({ target }) => {
    pointedAt = controlAt(target);
    suppressed = pointedAt ?? suppressed;
    hideTip();
    warmUntilMs = 0;
  },
  true,
);

document.addEventListener('focusin', ({ target }) => {
  const control = controlAt(target);
  if (!control || !(target instanceof Element) || !target.matches(':focus-visible')) return;
  clearTimeout(pending);
  showTip(control);
});

document.addEventListener('focusout', ({ target }) => {
  // A key that was used without the pointer has no pointer that could leave it.
  if (suppressed && controlAt(target) === suppressed && !suppressed.matches(':hover')) suppressed = undefined;
  hideTip();
});

document.addEventListener('scroll', hideTip, { capture: true, passive: true });
window.addEventListener('resize', hideTip);
