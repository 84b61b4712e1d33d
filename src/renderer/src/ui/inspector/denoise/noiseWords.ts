import { reductionDb, voiceReductionDb } from '#shared/denoise/denoiseAmount';
import { humWords, NO_NOISE } from '#shared/denoise/noiseWords';
import type { Denoise } from '#shared/types/denoise';
import { percent } from '#shared/words';
import type { CleanStatus } from '../../../state/cleanAudio';

/** Less than this takes out next to nothing. */
const LOW_AMOUNT = 30;
/** The speech model does its work from here on. */
const LOW_VOICE_AMOUNT = 80;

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
  switch (status.kind) {
    case 'making':
      return `Cleaning the sound: ${percent(status.fraction)}. The original plays until it is ready.`;
    case 'ready': {
      if (!status.answer.hasNoise) return `Not cleaned: ${NO_NOISE}`;
      const heard = isRemovedHeard
        ? 'Playing only the noise taken out.'
        : `Playing the cleaned sound. ${lowAmount(denoise) ?? 'The export uses the same.'}`;
      return heard + humWords(denoise, status.answer.hums, 'No steady hum found.');
    }
    case 'failed':
      return `Not cleaned: ${status.why}`;
    default:
      return 'Cleaning the sound shortly...';
  }
}

/** What to try where the noise is hardly turned down, if it is. */
function lowAmount({ mode, amount }: Denoise): string | null {
  if (amount <= 0) return null;
  const isVoice = mode === 'voice';
  if (amount >= (isVoice ? LOW_VOICE_AMOUNT : LOW_AMOUNT)) return null;
  const db = Math.round(isVoice ? voiceReductionDb(amount) : reductionDb(amount));
  return `Amount ${amount}% takes the noise down only ${db} dB: try ${isVoice ? '80 to 100' : '50 to 80'}.`;
}
