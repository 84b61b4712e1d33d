/*
 * Builds the section of controls that choose among values, and below it still pictures of the
 * popups. Segments and tick boxes are made as plain buttons first and then handed to `segmented`
 * and `tickBox`; the dropdowns and the icon segments come ready from their own modules. The popups
 * are put together by hand from the same class names and stand in the row as ordinary children,
 * without going through `placePopup`.
 */
import { iconDropdown } from '../iconDropdown';
import { iconSeg } from '../iconSeg';
import { icon } from '../icons/icons';
import { textIn } from '../popup';
import { segmented } from '../segmented';
import { tickBox } from '../tickBox';
import { div, fromMarkup, make, noted, section } from './html';

function words(): HTMLElement {
  const track = make('div', 'fw-seg', { role: 'group', 'aria-label': 'Loudness', id: 'segmented' });
  for (const value of ['Off', '-16', '-14']) {
    // Each button carries the attribute as a word: '-14' starts with "true", the other two with
    // "false".
    const attributes = { type: 'button', 'data-value': value, 'aria-pressed': String(value === '-14') };
    track.append(make('button', '', attributes, value));
  }
  // The track is handed over once all its buttons are inside.
  segmented(track);
  return track;
}

function tick(text: string, isOn: boolean): HTMLElement {
  const box = make('button', 'fw-tick', { type: 'button', 'aria-checked': String(isOn) }, text);
  tickBox(box);
  return box;
}

/**
 * The `icon` values are keys of the icon table; 'wide' and 'tall' are added by drawings.ts, which
 * has to be loaded before a dropdown is built.
 */
const SHAPES = [
  { value: 'wide', icon: 'wide', name: '1920 x 1080 wide' },
  { value: 'tall', icon: 'tall', name: '1080 x 1920 tall' },
];

const ENDS = [
  { value: 'stop', icon: 'end', name: 'Stop' },
  { value: 'repeat', icon: 'repeat', name: 'Start again' },
  { value: 'reset', icon: 'reset', name: 'Go back' },
];

function dropdown(state?: 'hover' | 'open', size?: 'sm'): HTMLElement {
  const { el } = iconDropdown({ name: 'Canvas', value: 'tall', options: SHAPES, size });
  // Only the attribute is set, no list is opened. A script cannot bring about a real hover either,
  // so that look is asked for with `data-state`.
  if (state === 'open') el.setAttribute('aria-expanded', 'true');
  else if (state) el.dataset.state = state;
  return el;
}

/**
 * `state` takes further classes for the row. An empty `key` still gets its span, so all rows have
 * the same three children: icon, name and key.
 */
function row(drawing: string, name: string, state = '', key = ''): HTMLElement {
  const item = make('div', `fw-menu__item ${state}`.trim(), {}, fromMarkup(icon(drawing)));
  item.append(textIn('fw-menu__name', name), textIn('fw-menu__key', key));
  return item;
}

/** The popups as they look when open. */
function popups(): HTMLElement {
  // One row carries two marks that are independent of each other: `is-hot` for the pointer,
  // `aria-checked` for the value in force.
  const picked = row('tall', '1080 x 1920 tall', 'is-hot');
  picked.setAttribute('aria-checked', 'true');
  const list = div('fw-menu', row('wide', '1920 x 1080 wide'), picked);
  const menu = div(
    'fw-menu',
    row('check', 'Snapping', '', 'N'),
    div('fw-menu__sep'),
    row('add', 'Remove Marker', 'is-hot'),
    row('bin', 'Remove All 3 Markers', 'fw-menu__item--danger'),
  );
  const caps = div('fw-tip__keys', textIn('fw-tip__cap', 'N'));
  const tip = div(
    'fw-tip is-shown',
    div('fw-tip__head', textIn('fw-tip__name', 'Snapping: On'), caps),
    div('fw-tip__desc', 'Dragged clips and edges snap to the playhead and to other clip edges.'),
  );
  list.style.width = menu.style.width = '225px';
  const body = div(
    'fw-row',
    noted('List: picked and under the pointer', list),
    noted('Menu: ticked, hot, harmful', menu),
    noted('Tooltip, at most 240 px', tip),
  );
  body.style.alignItems = 'start';
  return body;
}

export function choices(): HTMLElement {
  const lamps = make('div', 'lamps');
  // The empty state gives a plain `fw-led`, trimmed of the space that the template leaves behind
  // it.
  lamps.append(...['', 'is-on', 'is-warn'].map((state) => make('span', `fw-led ${state}`.trim())));
  return section(
    'Choices',
    div(
      'fw-row',
      noted('Segmented', words()),
      noted('Icons, 26 x 22', iconSeg({ name: 'At the End', value: 'repeat', options: ENDS })),
      noted('Dropdown 46 x 34', dropdown()),
      noted('Hover', dropdown('hover')),
      noted('Open', dropdown('open')),
      noted('40 x 28', dropdown(undefined, 'sm')),
      noted('Tick box', tick('Off', false)),
      noted('Checked', tick('On', true)),
      noted('Lamps', lamps),
    ),
    popups(),
  );
}
