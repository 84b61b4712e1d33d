/*
 * Looks for humming tones if the job asks for it, learns the noise with the cuts for those tones
 * at hand, then streams the decoded file through one lane per channel into the encoder. Each step
 * needs what the one before it found, so they run in turn. Each has its own stretch of the
 * progress, and 1 is told only once the output is complete.
 */
import type { FoundNoise } from '#shared/types/denoise';
import type { GateJob, Progress } from './gateJob';
import { floorGain, SAMPLE_RATE } from './gateMath';
import { interleave, separate } from './interleave';
import { Lane } from './lane';
import { findHum, isHeard, learnNoise } from './learn';
import { type Notch, notchesFor } from './notchBank';
import { decodeArgs, encodeArgs, readPcm, startEncoder } from './pcm';

/** The part of the whole job that one hearing of the file before the cleaning takes. */
const LEARN_SHARE = 0.2;

/** Writes the cleaned copy and answers what was found to clean. The signal gives it up. */
export async function runGateJob(job: GateJob, signal: AbortSignal, tell: Progress): Promise<FoundNoise> {
  // In steady mode with hum the two hearings take 0 to 0.2 and 0.2 to 0.4, and cleaning the rest.
  // In other modes cleaning has all of it.
  const learnShare = job.mode === 'steady' ? LEARN_SHARE : 0;
  const humShare = job.hum ? learnShare : 0;
  const tones = job.hum ? await findHum(job, signal, part(tell, 0, humShare)) : [];
  const notches = notchesFor(tones, job.amount);
  const noises = await learnNoise(job, notches, signal, part(tell, humShare, learnShare));
  const cleaned = humShare + learnShare;
  await clean(job, notches, noises, signal, part(tell, cleaned, 1 - cleaned));
  tell(1);
  // Tones count even at amount 0, where they get no notches.
  return {
    hasNoise: tones.length > 0 || noises.some(isHeard),
    hums: tones.map(({ hz }) => Math.round(hz * 100) / 100),
  };
}

async function clean(
  job: GateJob,
  notches: readonly Notch[],
  noises: readonly Float64Array[],
  signal: AbortSignal,
  tell: Progress,
): Promise<void> {
  const { ffmpeg, path, clock, outPath, channels, durationSec, amount, declick, removed } = job;
  const lanes = noises.map((noise) => new Lane(noise, floorGain(amount), notches, removed));
  const encoder = startEncoder(ffmpeg, encodeArgs(channels, outPath), signal);
  let heardSec = 0;
  try {
    await readPcm(
      ffmpeg,
      decodeArgs(path, { clock, channels, declick }),
      channels,
      async (samples) => {
        const parts = separate(samples, channels);
        // Waiting here makes readPcm wait too, so the decoder can't run far ahead of the encoder.
        await encoder.write(
          interleave(lanes.map((lane, channel) => lane.push(parts[channel] as Float32Array))),
        );
        heardSec += samples.length / channels / SAMPLE_RATE;
        if (durationSec > 0) tell(Math.min(0.99, heardSec / durationSec));
      },
      signal,
    );
    await encoder.write(interleave(lanes.map((lane) => lane.flush())));
  } catch (error) {
    // Waits until the encoder has stopped, and swallows its failure so that the first error is the
    // one thrown.
    await encoder.giveUp();
    throw error;
  }
  await encoder.end();
}

/** A stretch of a longer progress. */
function part(tell: Progress, from: number, share: number): Progress {
  return (fraction) => tell(from + share * Math.min(1, Math.max(0, fraction)));
}
