import { type Ask, type FromThread, type Jobs, transferOf } from './messages';

interface Asker {
  resolve(answer: unknown): void;
  reject(why: Error): void;
}

/** The page's door to a thread of its own, which starts with the first question. Inside, `serve` answers. */
export class Thread<Does extends Jobs, News = never> {
  readonly #start: () => Worker;
  readonly #hear: (news: News) => void;
  readonly #askers = new Map<number, Asker>();
  #worker: Worker | null = null;
  /** Whether its script has answered, so that it is known to run. */
  #isUp = false;
  #lastId = 0;
  /** Why nothing is answered any more. */
  #end: Error | null = null;

  /** `start` makes the worker. `hear` is told what the thread tells unasked. */
  constructor(start: () => Worker, hear: (news: News) => void = () => {}) {
    this.#start = start;
    this.#hear = hear;
  }

  /** How many questions have no answer yet. */
  get waiting(): number {
    return this.#askers.size;
  }

  /** Fails when the job does, or when the thread ends before it. */
  ask<Job extends keyof Does & string>(
    job: Job,
    ...args: Parameters<Does[Job]>
  ): Promise<Awaited<ReturnType<Does[Job]>>> {
    const id = ++this.#lastId;
    return new Promise((resolve, reject) => {
      if (this.#end) throw this.#end;
      this.#send({ id, job, args });
      this.#askers.set(id, { resolve: resolve as Asker['resolve'], reject });
    });
  }

  /** Has a job done without an answer. Jobs begin in the order in which they are asked for. */
  tell<Job extends keyof Does & string>(job: Job, ...args: Parameters<Does[Job]>): void {
    if (!this.#end) this.#send({ id: null, job, args });
  }

  /** For good: whatever is asked from now on fails, too. */
  end(why = new Error('The thread was ended.')): void {
    this.#end = why;
    this.#worker?.terminate();
    this.#failAll(why);
  }

  #send(ask: Ask): void {
    this.#worker ??= this.#startWorker();
    this.#worker.postMessage(ask, transferOf(ask.args));
  }

  #startWorker(): Worker {
    const worker = this.#start();
    worker.onmessage = ({ data }: MessageEvent<FromThread>) => {
      this.#isUp = true;
      this.#receive(data);
    };
    worker.onerror = ({ message }) => {
      const why = new Error(message || 'A thread could not be started.');
      if (this.#isUp) this.#failAll(why);
      else this.end(why);
    };
    return worker;
  }

  #receive(message: FromThread): void {
    if (message.kind === 'news') {
      this.#hear(message.news as News);
      return;
    }
    const asker = this.#askers.get(message.id);
    this.#askers.delete(message.id);
    if (message.kind === 'answer') asker?.resolve(message.answer);
    else asker?.reject(new Error(message.why));
  }

  #failAll(why: Error): void {
    for (const { reject } of this.#askers.values()) reject(why);
    this.#askers.clear();
  }
}
