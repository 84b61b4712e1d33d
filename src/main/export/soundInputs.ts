// How FFmpeg reads the sounds. Pieces of one running sound must join to the sample, or clicks are heard.

import type { SoundPlan } from '#shared/types/exportPlan';
import type { SoundItem } from '#shared/types/soundItem';
import { num } from '../ffmpeg/ffmpegFormat';
import { soundOnTime } from '../ffmpeg/soundOnTime';
import { KEEP_MONO_LEVEL, STEREO } from '../ffmpeg/stereo';
import { movieInput, readableSec } from '../media/movieInput';

export const AUDIO_RATE = 48000;

/** Decoders and filters need to hear what comes before a piece, and a little of what comes after it. */
const RUN_UP_SEC = 0.3;
const RUN_OUT_SEC = 0.1;
/** All usual sample rates have a sample at these times, so that pieces are converted alike. */
const GRID_PER_SEC = 100;

/** Appends one input for each sound. */
export function pushSoundInputs(plan: SoundPlan, args: string[]): void {
  for (const sound of plan.sounds) {
    const { path, sourceInSec, sourceDurSec } = sound;
    const fromSec = readFromSec(sound);
    const lengthSec = sourceInSec - fromSec + sourceDurSec + RUN_OUT_SEC * Math.max(1, sound.speed);
    args.push('-t', num(lengthSec), ...movieInput(path, fromSec, sound.clock));
  }
}

/** Every sound becomes stereo that starts at 0, or with so much of its file before that, if it has as much. */
export function soundHead(sound: SoundItem, wantedEarlySec = 0): { filters: string[]; earlySec: number } {
  const { startSec, sourceInSec, speed } = sound;
  const lateSec = Math.round(startSec * AUDIO_RATE) / AUDIO_RATE - startSec;
  const skipSec = Math.max(0, sourceInSec + lateSec * speed - readFromSec(sound));
  const earlySec = Math.min(skipSec, wantedEarlySec);
  const filters = [
    ...[KEEP_MONO_LEVEL, soundOnTime(AUDIO_RATE), STEREO],
    ...[`atrim=start=${num(skipSec - earlySec)}`, 'asetpts=PTS-STARTPTS'],
  ];
  return { filters, earlySec };
}

/** After its tempo, the sound ends on the sample on which the next piece may begin. */
export function soundEnd(sound: SoundItem): string[] {
  const { startSec, durSec } = sound;
  const samples = Math.round((startSec + durSec) * AUDIO_RATE) - Math.round(startSec * AUDIO_RATE);
  return [`atrim=end_sample=${samples}`];
}

function readFromSec({ sourceInSec, clock }: SoundItem): number {
  const onGridSec = Math.floor((sourceInSec - RUN_UP_SEC) * GRID_PER_SEC) / GRID_PER_SEC;
  return readableSec(Math.max(0, onGridSec), clock);
}
