import './prompter.css';
import { directionOf } from '#shared/readingDirection';
import { countWords, paragraphsOf } from '../../capture/prompterScript';
import { make } from '../../parts/make';
import { appSetting } from '../../state/appSettingsStore';

/** Where the words are read, from the top, as a part of the height. */
const READ_LINE = 0.33;
/** After a stall the text goes on from where it was, instead of jumping ahead. */
const LONGEST_FRAME_SEC = 0.25;

/** The words scroll over the preview, from the moment it is made until it is removed. */
export class PrompterView {
  readonly #host: HTMLElement;
  readonly #el: HTMLElement;
  readonly #words: HTMLElement;
  readonly #pxPerWord: number;
  #offsetPx = 0;
  #lastMs = performance.now();
  #frame = 0;
  #isPaused = false;

  constructor(host: HTMLElement, text: string) {
    this.#host = host;
    this.#words = make(
      'div',
      'prompter__words',
      ...paragraphsOf(text).map((words) => Object.assign(make('p', '', words), { dir: directionOf(words) })),
    );
    this.#words.style.fontSize = `${appSetting('prompterTextPx')}px`;
    const readLine = make('div', 'prompter__line');
    readLine.style.top = `${READ_LINE * 100}%`;
    this.#el = make('div', 'prompter', this.#words, readLine);
    this.#el.addEventListener('wheel', (event) => this.#turn(event), { passive: false });
    // The preview below has tools of its own.
    this.#el.addEventListener('pointerdown', (event) => event.stopPropagation());
    this.#el.addEventListener('click', () => this.#pause());
    host.append(this.#el);

    const words = countWords(text);
    this.#pxPerWord = words === 0 ? 0 : this.#words.offsetHeight / words;
    this.#scrollTo(0);
    this.#frame = requestAnimationFrame(this.#move);
  }

  remove(): void {
    cancelAnimationFrame(this.#frame);
    this.#el.remove();
  }

  readonly #move = (nowMs: number): void => {
    const sec = Math.min(LONGEST_FRAME_SEC, Math.max(0, nowMs - this.#lastMs) / 1000);
    this.#lastMs = nowMs;
    if (!this.#isPaused) {
      const pxPerSec = (this.#pxPerWord * appSetting('prompterWpm')) / 60;
      this.#scrollTo(this.#offsetPx + pxPerSec * sec);
    }
    this.#frame = requestAnimationFrame(this.#move);
  };

  /** The words glide by fractions of a pixel: in whole ones slow text trembles. */
  #scrollTo(offsetPx: number): void {
    this.#offsetPx = Math.min(this.#words.offsetHeight, Math.max(0, offsetPx));
    const topPx = this.#host.clientHeight * READ_LINE - this.#offsetPx;
    this.#words.style.transform = `translateY(${topPx}px)`;
  }

  #turn(event: WheelEvent): void {
    event.preventDefault();
    event.stopPropagation();
    this.#scrollTo(this.#offsetPx + event.deltaY);
  }

  #pause(): void {
    this.#isPaused = !this.#isPaused;
    this.#el.classList.toggle('is-paused', this.#isPaused);
  }
}
