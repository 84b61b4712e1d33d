/*
 * Offers publishMake on the bridge; its requests share one PublishTexts, which makes one-at-a-time
 * hold across callers.
 */
import { finishBeforeEnd } from '../closing';
import type { Program } from '../program';
import { PublishTexts } from './publishTexts';

export function registerPublishIpc({ bridge, apiKey }: Program): void {
  const texts = new PublishTexts(apiKey);

  bridge.install({
    publishMake: (_caller, request) => finishBeforeEnd(texts.make(request)),
  });
}
