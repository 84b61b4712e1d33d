/*
 * Keeps a text log of one take in memory, each line stamped with the seconds since start. Between
 * start and stop it also notes changes of focus and visibility by itself, while samples and other
 * notes come from the caller. An instance serves one take: stop aborts its signal for good, and
 * listeners added with an aborted signal are never attached.
 */
import type { CaptureKind, CaptureState } from '#shared/types/capture';

/** What happened during a take, for whoever wonders about its recordings afterwards. */
export class CaptureLog {
  readonly #lines: string[] = [];
  readonly #nowMs: () => number;
  #startMs = 0;
  readonly #ending = new AbortController();

  constructor(nowMs = () => performance.now()) {
    this.#nowMs = nowMs;
  }

  start(sources: readonly (readonly [CaptureKind, CaptureState])[]): void {
    // Must come before the first note, whose stamp is counted from it.
    this.#startMs = this.#nowMs();
    this.note(`start; ${navigator.userAgent}`);
    // A missing value shows as a question mark, so a source without picture size reads "?x? @ ?
    // fps".
    for (const [kind, { label, width = '?', height = '?', frameRate = '?', mimeType }] of sources) {
      this.note(`${kind}: ${label} ${width}x${height} @ ${frameRate} fps, ${mimeType}`);
    }
    const { signal } = this.#ending;
    window.addEventListener('blur', () => this.note('window lost focus'), { signal });
    window.addEventListener('focus', () => this.note('window got focus'), { signal });
    const visibility = () => this.note(`visibility ${document.visibilityState}`);
    document.addEventListener('visibilitychange', visibility, { signal });
  }

  sample(sources: readonly (readonly [CaptureKind, CaptureState])[]): void {
    const head = `${document.hasFocus() ? 'focus' : 'NO-FOCUS'} ${document.visibilityState}`;
    this.note([head, ...sources.map(([kind, state]) => `${kind}: ${describeState(state)}`)].join(' | '));
  }

  stop(): void {
    this.#ending.abort();
    this.note('stop');
  }

  note(what: string): void {
    // A note 12345 ms after the start is stamped "12.3", padded to seven places so that the texts
    // line up.
    const sec = ((this.#nowMs() - this.#startMs) / 1000).toFixed(1);
    this.#lines.push(`${sec.padStart(7)}s  ${what}`);
  }

  text(): string {
    return this.#lines.map((line) => `${line}\r\n`).join('');
  }
}

function describeState({ isLive, isMuted, frames, bytes, chunks }: CaptureState): string {
  // Stays undefined for a source without frame counts and is dropped by the filter below, as is
  // the mute mark when false; such a source reads "live bytes 2048 chunks 4".
  const counted = frames && `frames ${frames.delivered}/${frames.total} (discarded ${frames.discarded})`;
  return [isLive ? 'live' : 'ended', isMuted && 'MUTED', counted, `bytes ${bytes} chunks ${chunks}`]
    .filter(Boolean)
    .join(' ');
}
