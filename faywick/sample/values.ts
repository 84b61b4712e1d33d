/*
 * Builds a section of swatches, one for each custom property named here, each with its name and
 * value.
 */
import { div, make, section } from './html';

const SHOWN =
  'bg titlebar panel panel-2 raised line line-strong line-hover text text-mid text-dim text-faint accent danger warning present gateway gateway-plate fw-housing-top fw-housing-bottom fw-well-top fw-well-bottom fw-key-top fw-key-bottom fw-key-press-top fw-key-press-bottom fw-tile-lit-top fw-tile-lit-bottom';

export function values(): HTMLElement {
  const styles = getComputedStyle(document.documentElement);
  const swatches = SHOWN.split(' ').map((name) => {
    const color = make('div', 'fw-swatch', { style: `background: var(--${name})` });
    // Read once as text, while the swatch keeps following its variable: when that changes later,
    // the two differ.
    const value = styles.getPropertyValue(`--${name}`);
    return make('div', '', {}, color, make('b', '', {}, name), div('fw-note', value));
  });
  return section('Values', div('swatches', ...swatches));
}
