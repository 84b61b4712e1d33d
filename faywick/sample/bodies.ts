/*
 * Builds the section that shows a small window, a toolbar and some loose parts side by side.
 * `bodies` calls `frame` and `toolbar`, and each call makes new elements, so nothing is shared
 * between two sections. The text keys come from `textKey` in keys.ts and get no handler here.
 */
import { iconKey } from '../iconKey';
import { icon } from '../icons/icons';
import { div, fromMarkup, make, noted, section } from './html';
import { textKey } from './keys';

function frame(): HTMLElement {
  const close = make(
    'button',
    'fw-close',
    { type: 'button', 'aria-label': 'Close' },
    fromMarkup(icon('close')),
  );
  const body = div(
    'fw-window',
    div('fw-titlebar', div('fw-title', 'Window'), close),
    div('fw-bezel', div('fw-well', 'Data lives in a well')),
    make('hr', 'fw-groove'),
    div(
      'fw-footer',
      div('fw-footer__say', 'Writes Movie.mp4'),
      textKey('Cancel', 'fw-key--small'),
      textKey('Export', 'fw-key--small fw-key--gateway'),
    ),
  );
  body.style.width = '330px';
  return body;
}

function toolbar(): HTMLElement {
  return div(
    'fw-toolbar',
    div(
      'fw-tsec',
      iconKey({ name: 'Cut', icon: 'cut', desc: 'Cuts the clip at the playhead.', keys: ['C'] }),
      iconKey({ name: 'Delete', icon: 'bin', keys: ['Delete'] }),
      div('fw-tsep'),
      iconKey({ name: 'Snapping', icon: 'snap', toggle: true, pressed: true }),
    ),
    div('fw-tsec', iconKey({ name: 'Add Event', icon: 'add' })),
  );
}

export function bodies(): HTMLElement {
  const side = div(
    'fw-col',
    noted('Toolbar section, 48 px', toolbar()),
    textKey('Wide key', 'fw-key--small fw-key--wide'),
    make('div', 'fw-progress', { style: '--done: 0.61' }),
    div('fw-label', 'Label'),
    div('fw-label fw-label--bright', 'Label, bright'),
  );
  // The column takes what width the window leaves, which has a fixed 330 px of its own.
  side.style.flex = '1';
  const row = div('fw-row', frame(), side);
  // Both parts start at the top and keep their own heights, instead of one following the taller
  // other.
  row.style.alignItems = 'start';
  return section('Bodies', row);
}
