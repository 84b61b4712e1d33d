/*
 * Sets up a ruler number for the speed, with preset keys, and puts the keys for fitting and for
 * quiet stretches beside it. A speed set by ruler, typing or preset goes to the store through
 * `apply`, and the store's answer decides what the user is told. `show` only displays a speed and
 * edits nothing.
 */
import { MAX_SPEED, MIN_SPEED } from '#shared/types/project';
import { SAMPLE_ABOVE_SPEED } from '#shared/types/timing';
import { shortNumber } from '#shared/words';
import { registerUi } from '../../faywick/uiRegistry';
import { bezel, make } from '../../parts/make';
import { parseTyped } from '../../parts/panel/typable';
import type { ProjectStore } from '../../state/projectStore';
import { FitRow } from './fitRow';
import { QuietRow } from './quietRow';
import { RulerNumber } from './rulerNumber';

/**
 * A preset goes to `apply` without the range check that typed numbers get, so a value added here
 * has to lie within the allowed speeds.
 */
const PRESETS = [1, 2, 5, 10, 30];

/** The speed at the playhead, and what speeds up more than the clip. */
export class SpeedControl {
  readonly el: HTMLElement;
  readonly #speed: RulerNumber;

  constructor(store: ProjectStore) {
    const speed = new RulerNumber(store, {
      name: 'Speed',
      unit: 'x',
      start: 1,
      step: 0.05,
      min: MIN_SPEED,
      max: MAX_SPEED,
      rulerMax: MAX_SPEED,
      desc:
        "Click to type the speed at the playhead (the event playing there, or the clip's own), 0.1x to 30x, for " +
        'example 1.5. Later clips move to make room. Above 16x the clip is sampled: 1 s plays out of every ' +
        'speed x 1 s.',
      format: formatSpeed,
      // Three steps of 0.05 make 0.15000000000000002, which becomes 0.15. Only ruler values pass
      // through here; a typed 1.234 goes to the store as it is.
      clean: (value) => Number(value.toFixed(2)),
      parse: parseTyped,
      // The ruler begins at 0, below the slowest speed, so a hand can let go there. The old speed
      // is then shown again.
      tooLow: (value) => `Speed: ${value}x would never end. The slowest is 0.1x.`,
      typeHint: 'Speed: type a value from 0.1x to 30x.',
      presets: PRESETS.map((value) => ({
        value,
        label: `${value}x`,
        name: `Speed ${value}x`,
        desc: presetDesc(value),
      })),
      // The outcome is passed on whole, since the store may refuse or do something else than
      // asked, and the ruler number words its answer from that.
      apply: (value) => store.setSpeedForSelected(value),
    });
    this.#speed = speed;
    registerUi('speedWell', speed.well);
    this.el = make(
      'div',
      'speed-control',
      make('div', 'speed-control__dial', bezel('speed-control__well', speed.well), speed.bezel),
      make(
        'div',
        'speed-control__keys',
        make('div', 'key-row', ...speed.keys),
        make('div', 'speed-control__edit-keys', new FitRow(store).el, new QuietRow(store).el),
      ),
    );
  }

  show(speed: number, isShared: boolean): void {
    this.#speed.show(speed, isShared);
  }
}

function formatSpeed(speed: number): string {
  return shortNumber(speed);
}

function presetDesc(speed: number): string {
  const desc =
    'Set the speed at the playhead: the event playing there (it glides to this speed over its length), or the ' +
    "clip's own before its first event. Later clips move to make room.";
  // A speed right at the limit still gets the plain text. Above it the speed itself gives the
  // seconds: 30 reads "out of every 30 s".
  if (speed <= SAMPLE_ABOVE_SPEED) return desc;
  return (
    `${desc} This fast, the clip is sampled: 1 s of picture and sound out of every ${formatSpeed(speed)} s, ` +
    'at normal speed.'
  );
}
