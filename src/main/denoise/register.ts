import { cleanAskKey } from '#shared/denoise/cleanKey';
import type { Program } from '../program';

export function registerDenoiseIpc({ bridge, cleanCopies }: Program): void {
  /** What each window waits for. */
  const asked = new Map<string, AbortController>();

  bridge.install({
    cleanPrepare: async ({ window }, request) => {
      const name = `${window.id} ${cleanAskKey(request.path, request.denoise, request.removed)}`;
      const stop = new AbortController();
      asked.set(name, stop);
      try {
        return await cleanCopies.prepare(request, { signal: stop.signal });
      } finally {
        if (asked.get(name) === stop) asked.delete(name);
      }
    },
    cleanGiveUp: ({ window }, askKey) => {
      asked.get(`${window.id} ${askKey}`)?.abort(new Error('The cleaned copy is not wanted any more.'));
    },
  });
}
