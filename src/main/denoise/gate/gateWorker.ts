/*
 * Runs one gate job and answers with its result, thinning progress to steps of 0.005, though a
 * fraction of 1 always goes through.
 */
import type { FoundNoise } from '#shared/types/denoise';
import { answerJob } from '../../process/thread';
import type { GateJob } from './gateJob';
import { runGateJob } from './runGateJob';

// A thread that cleans one file.

const STEP = 0.005;

void answerJob<GateJob, FoundNoise, number>((job, signal, tell) => {
  let told = -1;
  return runGateJob(job, signal, (fraction) => {
    if (fraction < 1 && fraction < told + STEP) return;
    told = fraction;
    tell(fraction);
  });
});
