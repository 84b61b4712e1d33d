import type { Page } from 'puppeteer-core';
import type { Velloc } from '#shared/bridge';
import type { PlaybackState } from '#shared/types/media';

/** In the page. */
declare const velloc: Velloc;

/**
 * The file that the window plays for this one: a copy when it needs one, or when `force` says that the player has
 * failed on it.
 */
export async function playedPath(page: Page, path: string, force = false): Promise<string> {
  const state = await page.evaluate(
    (path, force) =>
      new Promise<PlaybackState>((resolve, reject) => {
        const stop = velloc.onProxyProgress((progress) => {
          if (progress.path === path) answer(progress.state);
        });
        const answer = (state: PlaybackState) => {
          if (state.kind === 'making') return;
          stop();
          resolve(state);
        };
        velloc.preparePlayback(path, force).then(answer, reject);
      }),
    path,
    force,
  );
  if (state.kind === 'proxy') return state.proxyPath;
  if (state.kind === 'native') return path;
  throw new Error(`${path} does not play: ${JSON.stringify(state)}`);
}
