import type { Page } from 'puppeteer-core';
import type { Velloc } from '#shared/bridge';
import type { PlaybackState } from '#shared/types/media';

/** In the page. */
declare const velloc: Velloc;

/**
 * The file that the window plays for this one: a copy when it needs one, or when the player has failed on `unplayable`,
 * which is the file or its copy.
 */
export async function playedPath(
  page: Page,
  path: string,
  unplayable?: string,
  isOnlySlow?: boolean,
): Promise<string> {
  const state = await page.evaluate(
    ({ path, unplayable, isOnlySlow }) =>
      new Promise<PlaybackState>((resolve, reject) => {
        const stop = velloc.onProxyProgress((progress) => {
          if (progress.path === path) answer(progress.state);
        });
        const answer = (state: PlaybackState) => {
          if (state.kind === 'making') return;
          stop();
          resolve(state);
        };
        velloc.preparePlayback(path, unplayable, isOnlySlow).then(answer, reject);
      }),
    { path, unplayable, isOnlySlow },
  );
  if (state.kind === 'proxy') return state.proxyPath;
  if (state.kind === 'native') return path;
  throw new Error(`${path} does not play: ${JSON.stringify(state)}`);
}
