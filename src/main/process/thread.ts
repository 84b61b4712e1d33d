// Jobs on threads of their own. Each is a script of the built program, named in vite.main.config.ts, which answers one
// job and ends.

import { join } from 'node:path';
import { parentPort, SHARE_ENV, Worker, workerData } from 'node:worker_threads';
import { dismissKeeper } from '#desktop/host/keeper';
import { buildFolder } from '../folders';
import { whileOpen } from './runProgram';

/** Any number of times "progress", then one of the others. */
type Message<Answer, Progress> =
  | { readonly kind: 'progress'; readonly progress: Progress }
  | { readonly kind: 'done'; readonly answer: Answer }
  | { readonly kind: 'failed'; readonly why: string };

interface ThreadOptions<Progress> {
  /** What the thread is called when it ends without an answer. */
  readonly what: string;
  readonly signal?: AbortSignal;
  readonly tell?: (progress: Progress) => void;
}

/** Has the thread `script` do a job. */
export function runOnThread<Job, Answer, Progress>(
  script: string,
  job: Job,
  { what, signal, tell }: ThreadOptions<Progress>,
): Promise<Answer> {
  const run = (signal: AbortSignal) =>
    new Promise<Answer>((resolve, reject) => {
      // A copy would tell Windows' names apart by their capitals.
      const worker = new Worker(join(buildFolder, `main/${script}.js`), {
        workerData: job,
        env: SHARE_ENV,
      });
      // Ending the thread would leave its programs running.
      const giveUp = () => worker.postMessage('stop');
      signal.addEventListener('abort', giveUp, { once: true });
      worker.on('message', (message: Message<Answer, Progress>) => {
        if (message.kind === 'progress') tell?.(message.progress);
        else if (message.kind === 'done') resolve(message.answer);
        else reject(new Error(message.why));
      });
      worker.on('error', reject);
      worker.on('exit', (code) => {
        signal.removeEventListener('abort', giveUp);
        const how = code === 0 ? 'without finishing' : `(${code})`;
        reject(new Error(`the ${what} worker stopped ${how}.`));
      });
    });
  return whileOpen(signal, run);
}

/** The whole of such a script. Any message gives the job up. */
export async function answerJob<Job, Answer, Progress>(
  work: (job: Job, signal: AbortSignal, tell: (progress: Progress) => void) => Promise<Answer>,
): Promise<void> {
  const post = (message: Message<Answer, Progress>) => parentPort?.postMessage(message);
  const stop = new AbortController();
  parentPort?.once('message', () => stop.abort(new Error('given up.')));
  try {
    const answer = await work(workerData, stop.signal, (progress) => post({ kind: 'progress', progress }));
    post({ kind: 'done', answer });
  } catch (error) {
    post({ kind: 'failed', why: error instanceof Error ? error.message : String(error) });
  }
  await dismissKeeper();
  parentPort?.close();
}
