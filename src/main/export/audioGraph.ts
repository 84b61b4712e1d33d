// The sound of an export: every heard clip as one chain of filters, mixed over a silent bed.

import { isSampled } from '#shared/speed/sampledSpeed';
import type { SoundPlan } from '#shared/types/exportPlan';
import type { SoundItem } from '#shared/types/soundItem';
import { num } from '../ffmpeg/ffmpegFormat';
import { STEREO } from '../ffmpeg/stereo';
import { soundFadeFilters } from './fadeFilters';
import { rampAudioLines } from './rampFilters';
import { sampledAudioFilters } from './sampleFilters';
import { cutFilters, tempoFilters, tempoRunUpSec, volumeFilters } from './soundFilters';
import { AUDIO_RATE, soundEnd, soundHead } from './soundInputs';

const LIMITER = 'alimiter=limit=0.95:attack=1:release=50:level=0';

/** What the whole mix passes through at last. A loudness filter leaves its own sample rate. */
export function finishFilters(loudnorm: string | null): string {
  return `${loudnorm ? `${loudnorm},aresample=${AUDIO_RATE},` : ''}${LIMITER}`;
}

/** A gliding volume changes from frame to frame: in longer ones than this millisecond it would crackle. */
const SHORT_FRAMES = 'asetnsamples=n=48:p=0';

/** The graph's lines; the last one ends in [aout]. The sounds are its inputs, in their order. */
export function buildAudioGraph(plan: SoundPlan): string[] {
  const sounds = plan.sounds.flatMap(soundLines);
  const labels = ['[sil]', ...plan.sounds.map((_, index) => `[s${index}]`)];
  return [
    // The bed decides how long the mix is.
    `aevalsrc=0|0:s=${AUDIO_RATE}:c=stereo:d=${num(plan.durationSec)},${STEREO}[sil]`,
    ...sounds,
    `${labels.join('')}amix=inputs=${labels.length}:duration=first:normalize=0:dropout_transition=0[aout]`,
  ];
}

/** The tempo comes first, so that everything after it counts in the sound's own timeline seconds. */
function soundLines(sound: SoundItem, index: number): string[] {
  const { speed, leadSec, durSec, ramp } = sound;
  const source = `[${index}:a:0]`;
  const output = `[s${index}]`;
  const tail = [
    ...cutFilters('lowCutHz', sound.lowCutHz, sound.lowCutLine, index),
    ...cutFilters('highCutHz', sound.highCutHz, sound.highCutLine, index),
    ...(sound.volumeLine?.length ? [SHORT_FRAMES] : []),
    ...volumeFilters(sound.volume, sound.volumeLine),
    ...soundFadeFilters(sound.fades, sound.startSec),
    ...delayFilters(sound.startSec),
  ];
  if (ramp) {
    const head = soundHead(sound, tempoRunUpSec(speed));
    return rampAudioLines(source, head, ramp, durSec, index, tail, output);
  }
  const isPlain = speed === 1 || isSampled(speed);
  const { filters: head, earlySec } = soundHead(sound, isPlain ? 0 : tempoRunUpSec(speed));
  const tempo = isSampled(speed)
    ? sampledAudioFilters(speed, leadSec, durSec, AUDIO_RATE)
    : tempoFilters(speed, earlySec);
  return [`${source}${[...head, ...tempo, ...soundEnd(sound), ...tail].join(',')}${output}`];
}

/** To the sample: pieces of one running sound must meet exactly, or a click is heard. */
function delayFilters(startSec: number): string[] {
  const ms = Number(num(startSec * 1000));
  if (ms < 0.5) return [];
  const delay = Number.isInteger(ms) ? ms : `${Math.round(startSec * AUDIO_RATE)}S`;
  return [`adelay=${delay}:all=1`];
}
