/*
 * Builds three working rulers and, next to them, a tray and a dial that are still pictures. A
 * ruler reports through two callbacks, which `note` turns into data attributes on its element: the
 * preview holds the latest value, the committed ones pile up in order.
 */
import { type RulerOptions, ruler } from '../ruler';
import { div, fromMarkup, make, note, noted, section } from './html';

/** The number a ruler sets, as a view shows it. */
function scale(id: string, options: RulerOptions): HTMLElement {
  const body = make('div', 'fw-ruler', { id });
  body.append(div('fw-ruler__scale'), div('fw-ruler__fade'), div('fw-ruler__needle'));
  const bezel = div('fw-bezel', body);
  // The scale must be inside `body` by now, or `ruler` throws. The two callbacks come after the
  // spread, so they replace any that `options` holds.
  const spinner = ruler(body, {
    ...options,
    onPreview: (value) => note(body, 'preview', value),
    onCommit: (value) => note(body, 'committed', value),
  });
  Object.assign(body, { spinner });
  return bezel;
}

function tray(): HTMLElement {
  const days = ['Mon', 'Tue', 'Wed', 'Thu', 'Fri'];
  const tiles = days.map((day, index) => {
    // Index 2, Wed the 14th, is current; Thu and Fri are future, and the two days before get no
    // extra class.
    const state = index === 2 ? 'is-current' : index > 2 ? 'is-future' : '';
    return div(`fw-tile ${state}`.trim(), div('fw-tile__top', day), div('fw-tile__num', String(12 + index)));
  });
  const body = div('fw-tray', div('fw-tray__strip', ...tiles), div('fw-tray__shade'), div('fw-notch'));
  body.style.width = '420px';
  return body;
}

/**
 * The 15 degrees in `dial` are half of 360 / 12, and the path is drawn to fit one such step, so
 * both depend on this count.
 */
const SEGMENTS = 12;

function dial(lit: number): Element {
  const arc = Array.from({ length: SEGMENTS }, (_, index) => {
    // The path is drawn at the top and turned about the centre: 15, 45, 75 and so on to 345
    // degrees, which leaves a seam at the very top. `dial(4)` lights the first four, up to 105.
    const turn = (index * 360) / SEGMENTS + 15;
    const isOn = index < lit ? ' is-on' : '';
    return `<path class="fw-dial__seg${isOn}" transform="rotate(${turn} 55 55)" d="M44.5 5.5a50 50 0 0 1 21 0l-2.6 12a38 38 0 0 0-15.8 0z"/>`;
  });
  return fromMarkup(
    `<svg class="fw-dial" viewBox="0 0 110 110" role="img" aria-label="${lit} of ${SEGMENTS}">${arc.join('')}` +
      '<linearGradient id="hub" x2="0" y2="1"><stop stop-color="var(--fw-tile-lit-top)"/><stop offset="1" stop-color="var(--fw-key-bottom)"/></linearGradient>' +
      `<circle class="fw-dial__hub" style="fill: url(#hub)" cx="55" cy="55" r="27"/><text x="55" y="63" text-anchor="middle" fill="var(--text)" style="font: 500 24px var(--fw-font-numeral)">${lit}</text></svg>`,
  );
}

export function rulers(): HTMLElement {
  // Detents count from `min`, so 'sizes' has its numbers at 14, 19, 24 and 29. Its middle ticks
  // fall on the major ones, which win.
  const small = div(
    'halves',
    scale('sizes', { min: 14, max: 32, step: 1, value: 20, unitPx: 12, majorEvery: 5, midEvery: 5 }),
    scale('amounts', { min: 0, max: 100, step: 5, value: 5 }),
  );
  small.style.gap = '14px';
  return section(
    'Rulers, tray and dial: the scale slides, the index stays',
    scale('speeds', {
      min: 0,
      max: 3,
      step: 0.05,
      value: 1.5,
      // Two decimals hide the rounding errors of steps of 0.05, and `Number` drops the zeros
      // again: 0.5 goes through "0.50" to "0.5".
      format: (value) => String(Number(value.toFixed(2))),
    }),
    small,
    div('fw-row', noted('Tray of tiles under the index notch', tray()), dial(4)),
  );
}
