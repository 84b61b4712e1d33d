/*
 * Puts tint looks and events into words for the user. An event's text ends with its look, which
 * describeLook builds from the amounts that are in use.
 */
import type { TintEvent, TintLook } from '../types/tint';
import { formatTimecode, shortNumber } from '../words';

/** A look as it stands in a sentence. */
export function describeLook(look: TintLook): string {
  const { fill, fillColor, wash, washColor } = look;
  // Gives a list of one or no entries, so that spreading it leaves out an amount of 0 without a
  // stray comma. A hue of 20 reads "Hue +20".
  const signed = (name: string, amount: number) =>
    amount === 0 ? [] : [`${name} ${amount > 0 ? '+' : ''}${shortNumber(amount, 0)}`];
  const parts = [
    ...(fill > 0 ? [`Fill ${shortNumber(fill, 0)}% ${fillColor}`] : []),
    ...(wash > 0 ? [`Wash ${shortNumber(wash, 0)}% ${washColor}`] : []),
    ...signed('Hue', look.hue),
    ...signed('Saturation', look.saturation),
    ...signed('Brightness', look.brightness),
    ...signed('Contrast', look.contrast),
  ];
  // With no parts the join is an empty string, which is falsy and gives way to the fixed words.
  return parts.join(', ') || 'normal (no tint)';
}

export function describeTintEvent({ atSec, durSec, ease, look }: TintEvent, fps: number): string {
  return (
    `Tint event at ${formatTimecode(atSec, fps)}, ${shortNumber(durSec)} s ` +
    `(${ease === 'smooth' ? 'smooth' : 'even'}) to: ${describeLook(look)}. ` +
    'Drag to slide it, drag an end to change how fast, Delete to remove it.'
  );
}
