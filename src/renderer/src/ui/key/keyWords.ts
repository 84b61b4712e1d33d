/*
 * Picks the one sentence that tells how a clip's key stands. The first check that fits answers, so
 * a disabled key on a clip with motion is reported as off, and the motion is not mentioned.
 */
import { keyUsable } from '#shared/key/chromaKeyMath';
import { keyAmountOf, keyModeOf } from '#shared/key/keyAmounts';
import type { ChromaKey } from '#shared/types/key';

/** What the clip shows of its key. */
export function keyState(key: ChromaKey | undefined, hasMotion: boolean): string {
  if (!key) return 'No key. Pick the screen colour to key out a green or blue screen.';
  if (!key.enabled) return 'Key off: the clip shows as shot.';
  if (hasMotion) return 'Not keyed: motion effects switch the key off. Remove them to key this picture.';
  if (!keyUsable(key)) {
    return 'The screen colour is too grey to key on. Pick the screen again, or press Luma to key by brightness.';
  }
  if (keyModeOf(key) === 'chroma') return 'Keyed: the tracks below show through the screen.';
  // Whatever is not chroma is worded as luma. A core of 0 gives the second sentence, any amount
  // above it the first.
  return keyAmountOf(key, 'core') > 0
    ? 'Luma key: black goes. Small black spots inside the character, such as eyes, are kept; black clothes are not.'
    : 'Luma key: everything this dark goes, inside the character too. Core Protect keeps the inside.';
}
