import type { FoundNoise } from '#shared/types/denoise';
import { runOnThread } from '../process/thread';
import type { GateJob, Progress } from './gate/gateJob';

/** Cleans a file on a thread of its own. */
export function runGate(job: GateJob, signal: AbortSignal, tell: Progress): Promise<FoundNoise> {
  return runOnThread('gateWorker', job, { what: 'noise reduction', signal, tell });
}
