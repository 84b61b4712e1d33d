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

/** Remembers whether a close is part of a quit: on macOS the program otherwise outlives its window. */
export class CloseGuard {
  readonly #endProgram: () => void;
  #quitAfterClose = false;

  constructor(endProgram: () => void) {
    this.#endProgram = endProgram;
  }

  closeRequested(window: DesktopWindow): void {
    this.#quitAfterClose = false;
    window.push('onCloseRequested');
  }

  quitRequested(window: DesktopWindow | undefined): void {
    this.#quitAfterClose = true;
    if (window?.isLoaded) window.push('onCloseRequested');
    else if (window) void window.close();
    else this.#endProgram();
  }

  closed(): void {
    if (this.#quitAfterClose || process.platform !== 'darwin') this.#endProgram();
  }
}
