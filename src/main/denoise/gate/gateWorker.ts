import { answerJob } from '../../process/thread';
import type { GateJob } from './gateJob';
import { runGateJob } from './runGateJob';

// A thread that cleans one file.

const STEP = 0.005;

void answerJob<GateJob, number[], number>(async (job, signal, tell) => {
  let told = -1;
  const tones = await runGateJob(job, signal, (fraction) => {
    if (fraction < 1 && fraction < told + STEP) return;
    told = fraction;
    tell(fraction);
  });
  return tones.map(({ hz }) => Math.round(hz * 100) / 100);
});
