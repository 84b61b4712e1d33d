/*
 * Shows the log of the thumbnail jobs in one floating window that is built on first use and then
 * kept. Opening attaches it to the page, listens for new entries and fetches the whole log;
 * closing stops the listening and detaches it, but the entries stay in memory. New lines are
 * appended one by one, while a fetched or cleared log is drawn afresh.
 */
import './thumbnail.css';
import type { ThumbnailLogEntry } from '#shared/types/thumbnail';
import { plural } from '#shared/words';
import { complete, fw, refuse, status } from '../../faywick/fw';
import { isField } from '../../parts/keyboard';
import { make } from '../../parts/make';
import { ports } from '../../state/ports';
import { dragByHead } from './dragByHead';

const LABELS: Readonly<Record<ThumbnailLogEntry['level'], string>> = {
  info: 'INFO',
  send: 'SEND',
  reply: 'REPLY',
  ok: 'DONE',
  error: 'ERROR',
};

const EMPTY = "Nothing yet. Press Make Thumbnail and each step, and Google's answer, shows up here.";

/** That close to its end the view follows new lines. */
const AT_END_PX = 8;

/** A window over the editor that shows what was sent to the image model and what it answered. */
class ThumbnailConsole {
  readonly #el: HTMLElement;
  readonly #well = make('div', 'fw-well console__well');
  #entries: ThumbnailLogEntry[] = [];
  /**
   * Set exactly while the console listens; it doubles as the guard against a second listener.
   */
  #stopListening: (() => void) | null = null;

  constructor() {
    const glyph = make('span', 'console__glyph');
    glyph.innerHTML = fw()?.icon('thumb-console') ?? '';
    const keys = [
      fw()?.iconKey({
        icon: 'console-copy',
        name: 'Copy All',
        size: 'sm',
        onPress: (key) => void this.copy(key),
        desc: 'Copy every line of the console, to paste into a message or a bug report.',
      }),
      fw()?.iconKey({
        icon: 'console-clear',
        name: 'Clear Console',
        size: 'sm',
        onPress: (key) => void this.clear(key),
        desc: 'Forget the lines so far. Nothing else is touched.',
      }),
      fw()?.iconKey({
        icon: 'console-close',
        name: 'Close Console',
        size: 'sm',
        onPress: () => this.close(),
        keys: ['Esc'],
        desc: 'Close the console. Its lines are kept; the console key on the Thumbnail column opens it again.',
      }),
    ];
    const title = make('span', 'console__title', 'Thumbnail Console');
    const head = make('div', 'console__head', glyph, title, ...keys.filter((key) => key !== undefined));
    this.#el = make('div', 'fw-window console', head, this.#well);
    this.#el.role = 'dialog';
    this.#el.ariaLabel = 'Thumbnail Console';
    this.#well.tabIndex = 0;
    fw()?.wireKeys(this.#el);
    dragByHead(this.#el, head);
    this.#el.addEventListener('keydown', (event) => {
      // Keys pressed inside the console don't reach handlers further up the page, such as those of
      // the editor.
      event.stopPropagation();
      if (event.key === 'Escape') this.close();
    });
  }

  get isOpen(): boolean {
    return this.#el.isConnected;
  }

  async open(): Promise<void> {
    if (!this.isOpen) document.body.append(this.#el);
    // Listening starts before the log is fetched, so an entry written in between isn't missed.
    // Opening an open console keeps the listener it has.
    this.#stopListening ??= ports.main.onThumbnailLog((entry) => this.add(entry));
    // It may come by itself, while somebody is typing.
    if (!isField(document.activeElement)) this.#well.focus({ preventScroll: true });
    // If the log can't be fetched, the lines known so far stay.
    this.#entries = await ports.main.thumbnailLog().catch(() => this.#entries);
    this.render();
  }

  close(): void {
    this.#stopListening?.();
    this.#stopListening = null;
    fw()?.hideTip();
    this.#el.remove();
  }

  /** The same entry may come by the push and with the whole log. */
  add(entry: ThumbnailLogEntry): void {
    // The id tells a repeated entry, which would otherwise show twice.
    if (this.#entries.some(({ id }) => id === entry.id)) return;
    const { scrollHeight, scrollTop, clientHeight } = this.#well;
    // Measured before the line is added, since that makes the content taller. With a height of
    // 500, scrolled to 300 and 195 visible, 5 are left and the view follows; a reader further up
    // is left where they are.
    const follows = scrollHeight - scrollTop - clientHeight <= AT_END_PX;
    // With no entries the well holds the placeholder text, which has to go before the first line.
    if (this.#entries.length === 0) this.#well.replaceChildren();
    this.#entries.push(entry);
    this.#well.append(lineOf(entry));
    if (follows) this.#well.scrollTop = this.#well.scrollHeight;
  }

  render(): void {
    this.#well.replaceChildren(...(this.#entries.length > 0 ? this.#entries.map(lineOf) : [EMPTY]));
    this.#well.scrollTop = this.#well.scrollHeight;
  }

  async copy(key: HTMLElement): Promise<void> {
    try {
      await navigator.clipboard.writeText(this.#entries.map(asText).join('\n\n'));
      complete(key, 'fw-flash');
      status(`Copied ${plural(this.#entries.length, 'console line')}.`);
    } catch (error) {
      refuse(key, `Copy All: ${(error as Error).message}`);
    }
  }

  async clear(key: HTMLElement): Promise<void> {
    try {
      await ports.main.thumbnailLogClear();
      // The lines go only after the main process has cleared its log; if that fails they stay, in
      // step with what the next opening would fetch.
      this.#entries = [];
      this.render();
      complete(key, 'fw-flash');
    } catch (error) {
      refuse(key, `Clear Console: ${(error as Error).message}`);
    }
  }
}

function asText({ timeMs, level, text }: ThumbnailLogEntry): string {
  return `${clockTime(timeMs)}  ${LABELS[level]}  ${text}`;
}

let shared: ThumbnailConsole | null = null;

function theConsole(): ThumbnailConsole {
  // Built on the first call, not on import, and the same window from then on, so its lines and
  // listener are shared by everyone who opens it.
  shared ??= new ThumbnailConsole();
  return shared;
}

export function openThumbnailConsole(): Promise<void> {
  return theConsole().open();
}

export function toggleThumbnailConsole(): void {
  const log = theConsole();
  if (log.isOpen) log.close();
  else void log.open();
}

function lineOf({ timeMs, level, text }: ThumbnailLogEntry): HTMLElement {
  // Padding to 5, the length of REPLY and ERROR, gives the texts one starting column: INFO gets
  // one space more. The copied text goes without it.
  const start = make('span', 'console__start', `${clockTime(timeMs)}  ${LABELS[level].padEnd(5)}  `);
  return make('div', `console__line console__line--${level}`, start, text);
}

/** Hours, minutes and seconds of the day here. */
function clockTime(timeMs: number): string {
  const time = new Date(timeMs);
  return [time.getHours(), time.getMinutes(), time.getSeconds()]
    .map((part) => String(part).padStart(2, '0'))
    .join(':');
}
