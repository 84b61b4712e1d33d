/*
 * Makes a row of keys, one for each length limit, that speed up the whole timeline to end under
 * that limit. The store does the fitting and returns one of three outcomes; shorten() turns the
 * outcome into a status message and, unless the timeline is empty, an effect.
 */
import { shortNumber } from '#shared/words';
import { complete, status } from '../../faywick/fw';
import { uiEl } from '../../faywick/uiRegistry';
import { make } from '../../parts/make';
import type { ProjectStore } from '../../state/projectStore';
import { numberKey } from './numberKey';

/** How long a video may be on the platforms that it is for, in seconds. */
const FIT_LIMITS = [20, 30, 60, 130];

/** Keys that speed the whole edit up until it is short enough. */
export class FitRow {
  readonly el: HTMLElement;

  constructor(store: ProjectStore) {
    const keys = FIT_LIMITS.map((limitSec) => {
      const desc =
        `Speed up the whole timeline (every clip, every track) so it ends just under ${limitSec} seconds, ` +
        'however fast that is. Undo puts it back.';
      return numberKey(`Fit ${limitSec}`, { name: `Fit ${limitSec}s`, desc }, (key) =>
        shorten(store, limitSec, key),
      );
    });
    this.el = make('div', 'key-row', ...keys);
  }
}

function shorten(store: ProjectStore, limitSec: number, key: HTMLElement): void {
  const result = store.fitTimelineToLimit(limitSec);
  const say = (message: string) => status(`Fit ${limitSec}: ${message}`);
  switch (result.status) {
    // An empty timeline gets a message but no effect, as nothing was achieved.
    case 'empty':
      say('the timeline is empty, so there is nothing to fit.');
      break;
    case 'alreadyFits':
      complete(key, 'fw-flash');
      say(`already fits. The edit is ${secs(result.lengthSec)}, under ${limitSec}s. Nothing changed.`);
      break;
    case 'fitted': {
      const { oldLengthSec, newLengthSec, factor } = result;
      // The effect belongs on the speed well, where the change can be seen. The pressed key stands
      // in when no such element is found.
      complete(uiEl('speedWell') ?? key, 'fw-drop');
      say(`${secs(oldLengthSec)} -> ${secs(newLengthSec)}, everything ${speedWords(factor)}x faster.`);
    }
  }
}

function secs(sec: number): string {
  return `${shortNumber(sec, 1)}s`;
}

function speedWords(factor: number): string {
  // Two decimals are asked for below 100 and none from there on: a factor of 1.25 keeps its
  // fraction, while 140.6 is shown as a whole number.
  return shortNumber(factor, factor >= 100 ? 0 : 2);
}
