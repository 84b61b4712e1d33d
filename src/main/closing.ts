import { setTimeout } from 'node:timers/promises';
import type { DesktopWindow } from '#desktop/host/types';
import type { Program } from './program';

/**
 * The close handshake: a window closes when its page has confirmed, which may first ask the user about unsaved
 * work. A page that never confirms keeps its window open.
 */
export function registerCloseIpc({ bridge }: Program): void {
  bridge.install({
    confirmClose: async ({ window }) => {
      window.allowClose();
      await window.close();
    },
  });
}

const endings: (() => void)[] = [];

/** For what nobody could follow or stop without the window. */
export function endWithWindow(end: () => void): void {
  endings.push(end);
}

const CLEAN_UP_LIMIT_MS = 3000;

const unfinished = new Set<Promise<unknown>>();

/** For work whose result the user awaits although the window has closed: the program ends after it. */
export function finishBeforeEnd<T>(work: Promise<T>): Promise<T> {
  unfinished.add(work);
  return work.finally(() => unfinished.delete(work));
}

let finished: Promise<unknown> | null = null;

/** Asked for twice: the last window closes, and then the browser ends with it. Both wait for the same work. */
export async function finishWork(): Promise<void> {
  if (unfinished.size === 0) return;
  if (!finished) {
    console.log('Sorvane: the window has closed. What it was making is finished first.');
    finished = Promise.allSettled(unfinished);
  }
  await finished;
}

/** Gives work that was given up the time to remove what it has made so far. Its programs have ended by then. */
export async function cleanUpWork(): Promise<void> {
  await Promise.race([Promise.allSettled(unfinished), setTimeout(CLEAN_UP_LIMIT_MS)]);
}

/** The program ends with its window, on a Mac as well: nothing of it would be left there to click. */
export class CloseGuard {
  readonly #endProgram: () => void;

  constructor(endProgram: () => void) {
    this.#endProgram = endProgram;
  }

  closeRequested(window: DesktopWindow): void {
    window.push('onCloseRequested');
  }

  quitRequested(window: DesktopWindow | undefined): void {
    if (window?.isLoaded) this.closeRequested(window);
    else if (window) void window.close();
    else this.#endProgram();
  }

  closed(): void {
    for (const end of endings) end();
    this.#endProgram();
  }
}
