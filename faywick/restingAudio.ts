const AWAKE_MS = 20_000;

/**
 * Answers an audio context that is awake whenever it is asked for, and for a while after: an open sound device
 * costs processor time in silence too.
 */
export function restingAudio(options?: AudioContextOptions): () => AudioContext {
  let audio: AudioContext | undefined;
  let askedAtMs = 0;
  let isAwake = false;

  const restLater = (audio: AudioContext, ms = AWAKE_MS) => {
    setTimeout(() => {
      const leftMs = askedAtMs + AWAKE_MS - performance.now();
      if (leftMs > 0) {
        restLater(audio, leftMs);
        return;
      }
      isAwake = false;
      audio.suspend().catch(() => {});
    }, ms);
  };

  return () => {
    audio ??= new AudioContext(options);
    askedAtMs = performance.now();
    if (!isAwake) restLater(audio);
    if (!isAwake || audio.state === 'suspended') audio.resume().catch(() => {});
    isAwake = true;
    return audio;
  };
}
