import { parentPort, workerData } from 'node:worker_threads';
import { dismissKeeper } from '#desktop/host/keeper';
import type { GateJob, GateMessage } from './gateJob';
import { runGateJob } from './runGateJob';

// A thread that cleans one file. Any message gives the job up: ending the thread would leave its programs running.

const STEP = 0.005;

const post = (message: GateMessage) => parentPort?.postMessage(message);
const stop = new AbortController();
parentPort?.once('message', () => stop.abort(new Error('given up.')));

let told = -1;
const tell = (fraction: number) => {
  if (fraction < 1 && fraction < told + STEP) return;
  told = fraction;
  post({ kind: 'progress', fraction });
};

try {
  const tones = await runGateJob(workerData as GateJob, stop.signal, tell);
  post({ kind: 'done', hums: tones.map(({ hz }) => Math.round(hz * 100) / 100) });
} catch (error) {
  post({ kind: 'failed', why: error instanceof Error ? error.message : String(error) });
}
await dismissKeeper();
parentPort?.close();
