import { bezel, make } from '../../parts/make';

/** A figure with its unit, keys beside it, and a note below. */
export class ExportWell {
  readonly el: HTMLElement;
  readonly figure = make('span', 'fw-readout fw-readout--panel');
  readonly unit = make('span', 'fw-unit');
  readonly note = make('div', 'export-note');

  constructor(keys: readonly HTMLElement[]) {
    const figure = make('div', 'export-card__figure', this.figure, this.unit);
    const head = make('div', 'export-card__head', figure, make('div', 'export-card__keys', ...keys));
    this.el = bezel('', make('div', 'fw-well export-card', head, this.note));
  }
}
