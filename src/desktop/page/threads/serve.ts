import { type Ask, type FromThread, type Jobs, transferOf } from './messages';

/** The whole of a thread's inside: it does what the page asks of its `Thread`. */
export function serve(jobs: Jobs): void {
  addEventListener('message', ({ data: { id, job, args } }: MessageEvent<Ask>) => {
    const run = () => (jobs[job] as (...args: readonly unknown[]) => unknown)(...args);
    if (id === null) run();
    else void answer(id, run);
  });
}

/** Tells the page what it has not asked. */
export function tellPage(news: unknown): void {
  post({ kind: 'news', news });
}

async function answer(id: number, run: () => unknown): Promise<void> {
  try {
    const answer = await run();
    post({ kind: 'answer', id, answer }, transferOf([answer]));
  } catch (error) {
    post({ kind: 'failed', id, why: error instanceof Error ? error.message : String(error) });
  }
}

function post(message: FromThread, transfer: Transferable[] = []): void {
  postMessage(message, { transfer });
}
