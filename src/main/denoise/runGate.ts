import { runOnThread } from '../process/thread';
import type { GateJob, Progress } from './gate/gateJob';

/** Cleans a file on a thread of its own and answers the hum tones that were cut. */
export function runGate(job: GateJob, signal: AbortSignal, tell: Progress): Promise<number[]> {
  return runOnThread('gateWorker', job, { what: 'noise reduction', signal, tell });
}
