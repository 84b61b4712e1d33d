/*
 * Builds the section of number displays. Most are still text in a well; the drums are a working
 * control, whose commits are written to the element's data attributes by `note`.
 */
import { drums } from '../drums';
import { writeFigures } from '../figures';
import { div, make, note, section } from './html';

function figure(value: string, unit: string, state = '', well = ''): HTMLElement {
  const readout = make('span', `fw-readout ${state}`.trim(), {}, value);
  return div('fw-bezel', div(`fw-well ${well}`.trim(), readout, make('span', 'fw-unit', {}, unit)));
}

function timecode(state = ''): HTMLElement {
  const readout = make('div', `fw-readout fw-readout--timecode ${state}`.trim());
  writeFigures(readout, '00:00:11:12');
  return div('fw-well', readout);
}

export function readouts(): HTMLElement {
  const number = make('div', 'fw-drums', { id: 'drums' });
  const set = drums(number, {
    digits: 4,
    dp: 1,
    value: 123.4,
    liveLast: true,
    // Committed values are collected, not replaced: 125 and then 130 leave "125 130" in
    // `data-committed`.
    onCommit: (value) => note(number, 'committed', value),
  });
  // Hangs what `drums` returned on the element, so that a script on the page can reach it through
  // `#drums`.
  Object.assign(number, { drums: set });
  return section(
    'Readouts',
    div(
      'fw-row',
      figure('118.5', '%'),
      figure('1.5', 'x', 'is-live'),
      figure('0', 'too slow', 'is-alert', 'fw-well--sheen'),
      number,
    ),
    div(
      'fw-row',
      timecode(),
      timecode('is-live'),
      div('fw-status', 'Exported Movie.mp4.'),
      div('fw-status is-refusal', 'Undo: nothing to undo.'),
    ),
  );
}
