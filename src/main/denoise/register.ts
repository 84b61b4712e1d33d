import { cleanAskKey } from '#shared/denoise/cleanKey';
import { AskedRenders } from '../media/askedRenders';
import type { Program } from '../program';

export function registerDenoiseIpc({ bridge, cleanCopies }: Program): void {
  const asked = new AskedRenders();

  bridge.install({
    cleanPrepare: ({ window }, request) => {
      const key = cleanAskKey(request.path, request.denoise, request.removed) ?? '';
      // Of all that is tried on a file only the last copy has to stay.
      const holder = `${window.id} ${request.path}`;
      return asked.run(window, key, (signal) => cleanCopies.prepare(request, { signal, holder }));
    },
    cleanGiveUp: ({ window }, askKey) => asked.giveUp(window, askKey),
  });
}
