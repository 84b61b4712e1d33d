/** One array for each channel, from samples in which the channels take turns. */
export function separate(samples: Float32Array, channels: number): Float32Array[] {
  // A single channel is handed back as the same array, not a copy.
  if (channels === 1) return [samples];
  return Array.from({ length: channels }, (_, channel) => {
    const own = new Float32Array(samples.length / channels);
    // Of two channels, channel 1 finds its sample 3 at 3 * 2 + 1 = 7.
    for (let i = 0; i < own.length; i += 1) own[i] = samples[i * channels + channel] as number;
    return own;
  });
}

export function interleave(parts: readonly Float32Array[]): Float32Array {
  const [first = new Float32Array(0)] = parts;
  if (parts.length === 1) return first;
  // The shortest part sets the length: parts of 5 and 3 samples give 6, and the longer one's last
  // 2 are dropped.
  const length = Math.min(...parts.map((part) => part.length));
  const samples = new Float32Array(length * parts.length);
  for (const [channel, part] of parts.entries()) {
    for (let i = 0; i < length; i += 1) samples[i * parts.length + channel] = part[i] as number;
  }
  return samples;
}
