import { restingAudio } from './restingAudio';
import { settings } from './settings';

export type Wave = 'square' | 'triangle' | 'sawtooth';

interface Layer {
  readonly hz: number;
  readonly seconds: number;
  readonly volume: number;
  readonly wave: Wave;
  readonly endHz?: number;
  readonly delaySec?: number;
}

/** Each sound is a few tones that start together, each after its own delay. */
export const SOUND_TABLE = {
  key: [{ hz: 1900, seconds: 0.035, volume: 0.05, wave: 'square' }],
  heavy: [{ hz: 1100, seconds: 0.045, volume: 0.055, wave: 'square' }],
  detent: [{ hz: 1700, seconds: 0.02, volume: 0.045, wave: 'square' }],
  fine: [{ hz: 2600, seconds: 0.01, volume: 0.025, wave: 'square' }],
  settle: [
    { hz: 900, seconds: 0.05, volume: 0.05, wave: 'square' },
    { hz: 600, seconds: 0.06, volume: 0.03, wave: 'triangle' },
  ],
  confirm: [
    { hz: 1700, seconds: 0.05, volume: 0.04, wave: 'square' },
    { hz: 2300, seconds: 0.06, volume: 0.04, wave: 'square', delaySec: 0.07 },
  ],
  buzz: [{ hz: 170, seconds: 0.18, volume: 0.06, wave: 'sawtooth' }],
  whir: [{ hz: 300, seconds: 0.22, volume: 0.03, wave: 'sawtooth', endHz: 900 }],
  power: [
    { hz: 700, seconds: 0.03, volume: 0.03, wave: 'square' },
    { hz: 900, seconds: 0.06, volume: 0.04, wave: 'square', delaySec: 0.09 },
    { hz: 1500, seconds: 0.08, volume: 0.04, wave: 'square', delaySec: 0.17 },
  ],
} as const satisfies Record<string, readonly Layer[]>;

export type SoundName = keyof typeof SOUND_TABLE;

/** An exponential fade can't begin or end in silence. */
const FLOOR = 0.0001;
const LEAST_START = 0.0002;

const audioOutput = restingAudio({ latencyHint: 'interactive' });

export function sound(name: SoundName): void {
  const layers: readonly Layer[] = SOUND_TABLE[name] ?? [];
  for (const { hz, seconds, volume, wave, endHz, delaySec } of layers) {
    tone(hz, seconds, volume, wave, endHz, delaySec);
  }
}

/** One short tone that fades away; with an end frequency it glides there. */
export function tone(
  hz: number,
  seconds: number,
  volume: number,
  wave: Wave = 'square',
  endHz?: number,
  delaySec = 0,
): void {
  if (!settings.sounds) return;
  try {
    const output = audioOutput();
    const start = output.currentTime + delaySec;
    const end = start + seconds;

    const oscillator = output.createOscillator();
    oscillator.type = wave;
    oscillator.frequency.setValueAtTime(hz, start);
    if (endHz) oscillator.frequency.exponentialRampToValueAtTime(endHz, end);

    const gain = output.createGain();
    gain.gain.setValueAtTime(Math.max(volume * settings.volume, LEAST_START), start);
    gain.gain.exponentialRampToValueAtTime(FLOOR, end);

    oscillator.connect(gain).connect(output.destination);
    oscillator.start(start);
    oscillator.stop(end + 0.01);
  } catch {
    // A machine without a sound device stays silent; the next tone tries again.
  }
}

/**
 * The browser takes up to half a second to wake its sound system, during which the page stands still. Asked for
 * the devices it does so by itself, and the first click is heard at once. Settled when it is awake.
 */
export async function wakeSpeakers(): Promise<void> {
  // The page is seen first.
  await new Promise((drawn) => requestAnimationFrame(drawn));
  // A busy browser may find no idle moment for long.
  await new Promise((atRest) => requestIdleCallback(atRest, { timeout: 1000 }));
  await navigator.mediaDevices?.enumerateDevices().catch(() => {});
}
