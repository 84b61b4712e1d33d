import { reductionDb } from '#shared/denoise/denoiseAmount';
import { humWords } from '#shared/denoise/humWords';
import type { Denoise } from '#shared/types/denoise';
import { percent } from '#shared/words';
import type { CleanStatus } from '../../../state/cleanAudio';

/** Less than this takes out next to nothing. */
const LOW_AMOUNT = 30;

/** What becomes of a clip's noise, in one line. */
export function noiseState(
  denoise: Denoise | undefined,
  status: CleanStatus,
  isRemovedHeard: boolean,
): string {
  if (!denoise) return 'No noise reduction. Press Reduce Noise to take out steady hiss and room noise.';
  const { on, mode, amount, print, declick } = denoise;
  if (!on) return 'Off: the clip plays as recorded.';
  if (mode === 'learned' && !print) {
    return 'Learned: press Learn Noise to teach it what the noise sounds like.';
  }
  if (amount <= 0 && !declick) return 'Amount is 0: nothing is taken out.';
  if (amount < LOW_AMOUNT) {
    const db = Math.round(reductionDb(amount));
    return `Amount ${amount}% takes the noise down only ${db} dB, hard to hear. Try 50 to 80.`;
  }
  switch (status.kind) {
    case 'making':
      return `Cleaning the sound: ${percent(status.fraction)}. The original plays until it is ready.`;
    case 'ready': {
      const heard = isRemovedHeard
        ? 'Playing only the noise taken out.'
        : 'Playing the cleaned sound. The export uses the same.';
      return heard + humWords(denoise, status.answer.hums, 'No steady hum found.');
    }
    case 'failed':
      return `Not cleaned: ${status.why}`;
    default:
      return 'Cleaning the sound shortly...';
  }
}
