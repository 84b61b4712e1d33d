/*
 * Keeps one whole CRF value and shows it in three places: a readout that takes typing, a ruler and
 * a row of preset keys. Whichever of them is used, the new value goes through one method that
 * stores it and redraws all three. While the ruler moves, only the readout follows. The value
 * starts from storage, or from the default when nothing usable is stored.
 */
import { writeNumber } from '#faywick/figures';
import type { Spinner } from '#faywick/physics';
import { CRF_PRESETS, EXPORT_CRF } from '#shared/types/exportJob';
import { complete, fw, refuse } from '../../faywick/fw';
import { bezel, make, rulerBody } from '../../parts/make';
import { makeTypable, parseTyped } from '../../parts/panel/typable';
import { segKeys } from '../../parts/segKeys';
import { showPressed } from '../../parts/segSlot';
import { ports } from '../../state/ports';

const CRF_KEY = 'velloc.exportCrf';
const DESC =
  'Lower numbers look better and make bigger files. 18 looks like the source, 23 is the usual web setting, 28 is small.';

/** Sets the video's quality by a ruler, by typing or by keys, and remembers it. */
export class QualityControl {
  readonly el: HTMLElement;
  readonly #readout = make('span', 'fw-readout fw-readout--panel');
  readonly #presets: HTMLElement;
  readonly #spinner: Spinner | undefined;
  /**
   * Read before the constructor's body runs, so the ruler can be built with the right starting
   * value.
   */
  #value = storedCrf();

  constructor() {
    const well = make(
      'div',
      'fw-well export-quality',
      make('span', 'fw-label', 'Quality (CRF)'),
      this.#readout,
    );
    makeTypable(this.#readout, {
      name: 'Quality',
      desc: DESC,
      current: () => String(this.#value),
      // Rounded before the range check. Text that parses to NaN fails both comparisons and is
      // refused.
      onCommit: (text) => this.#takeTyped(Math.round(parseTyped(text))),
    });
    const ruler = rulerBody();
    this.#spinner = fw()?.ruler(ruler, {
      min: EXPORT_CRF.min,
      max: EXPORT_CRF.max,
      step: 1,
      unitPx: 12,
      majorEvery: 5,
      value: this.#value,
      // Only the digits change here. The value, the storage and the preset keys wait for the
      // commit.
      onPreview: (value) => {
        writeNumber(this.#readout, String(value));
      },
      onCommit: (value) => this.#apply(value),
    });
    ruler.addEventListener('pointerdown', () => {
      if (!this.#spinner?.resting) this.#readout.classList.add('is-live');
    });
    fw()?.attachTip(ruler, { name: 'Quality', desc: DESC });

    const presets = CRF_PRESETS.map(String).map((value) => ({
      value,
      face: value,
      name: `Quality ${value}`,
      desc: DESC,
    }));
    this.#presets = segKeys('Quality', 'export-quality__presets', presets, (value) =>
      this.#apply(Number(value)),
    );
    this.el = make('div', 'export-group', bezel('', well), bezel('', ruler), this.#presets);
    // Has to come last, because it needs the readout, the ruler and the presets.
    this.#show();
  }

  /** The H.264 constant rate factor. */
  get value(): number {
    return this.#value;
  }

  #takeTyped(value: number): void {
    const { min, max } = EXPORT_CRF;
    if (value >= min && value <= max) this.#apply(value);
    else refuse(this.#readout, `Quality: type a number from ${min} to ${max}.`);
  }

  #apply(value: number): void {
    const isNew = value !== this.#value;
    this.#value = value;
    // Shown even when the value is the same, so a drag that ends where it began still loses its
    // live look. Storing and flashing are for new values only.
    this.#show();
    if (!isNew) return;
    ports.storage.setItem(CRF_KEY, String(value));
    complete(this.#readout, 'fw-flash');
  }

  #show(): void {
    this.#readout.classList.remove('is-live');
    writeNumber(this.#readout, String(this.#value));
    // The ruler's position counts from the lowest CRF, which lies at 0, hence the subtraction.
    this.#spinner?.jumpTo(this.#value - EXPORT_CRF.min);
    showPressed(this.#presets, String(this.#value));
  }
}

function storedCrf(): number {
  const { min, max, defaultValue } = EXPORT_CRF;
  // A missing entry becomes NaN, because Number(null) would be 0. NaN fails the range check, so
  // the default is used.
  const stored = Number(ports.storage.getItem(CRF_KEY) ?? Number.NaN);
  return stored >= min && stored <= max ? Math.round(stored) : defaultValue;
}
