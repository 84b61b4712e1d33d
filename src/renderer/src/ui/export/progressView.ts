import { writeNumber } from '#faywick/figures';
import type { ExportProgress } from '#shared/types/exportJob';
import { percent } from '#shared/words';
import { bezel, make, setText } from '../../parts/make';
import { formatLength, progressDetail } from './exportWords';
import { RemainingTime } from './remainingTime';

/** How far a job has come: a large percentage, a bar and a line of words. */
export class ExportProgressView {
  readonly #percent = make('span', 'fw-readout fw-readout--progress');
  readonly #head = make('div', 'export-progress__head', this.#percent);
  readonly #bar = make('div', 'fw-progress');
  readonly #detail = make('div', 'export-note export-progress__detail');
  readonly #remaining = new RemainingTime();
  readonly el = bezel('', make('div', 'fw-well export-progress', this.#head, this.#bar, this.#detail));

  /** Puts a key at the right end of the percentage. */
  addTrailing(element: HTMLElement): void {
    this.#head.append(element);
  }

  reset(totalSec: number): void {
    this.show(0, `${formatLength(0)} of ${formatLength(totalSec)} written`);
  }

  update(progress: ExportProgress): void {
    this.show(progress.fraction, progressDetail(progress, this.#remaining.after(progress)));
  }

  /** While the job runs. */
  show(fraction: number, detail: string): void {
    this.#percent.classList.add('is-live');
    this.#set(fraction, detail);
  }

  /** A job that did not get to its end leaves the bar where it was. */
  finish(detail: string, isFull: boolean): void {
    this.#percent.classList.remove('is-live');
    if (isFull) this.#set(1, detail);
    else setText(this.#detail, detail);
  }

  #set(fraction: number, detail: string): void {
    const done = Math.min(1, Math.max(0, fraction));
    writeNumber(this.#percent, percent(done));
    this.#bar.style.setProperty('--done', String(done));
    setText(this.#detail, detail);
  }
}
