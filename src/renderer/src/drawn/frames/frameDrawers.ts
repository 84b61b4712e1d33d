import type { Box } from '#shared/types/exportLayer';
import type { Project } from '#shared/types/project';
import type { FramePlan, FromDrawer, ToDrawer } from './messages';

/** More would leave nothing of the machine to the window, and hold large photos too often. */
const MAX_THREADS = 6;

interface Asker {
  resolve(answer: never): void;
  reject(error: Error): void;
}

type Question = Extract<ToDrawer, { id: number }>;
/** Each kind of question by itself, without its number. */
type Asked = Question extends infer Each ? (Each extends Question ? Omit<Each, 'id'> : never) : never;

interface Thread {
  readonly worker: Worker;
  /** How many questions it has not answered yet. */
  asked: number;
  /** What it draws from. */
  image: ImageBitmap | null;
}

/** Threads that draw the frames of an edit, all of them at once. They last until `end`. */
export class FrameDrawers {
  readonly #threads: readonly Thread[];
  readonly #askers = new Map<number, Asker>();
  #lastId = 0;
  /** Why nothing is answered any more. */
  #fault: Error | null = null;

  constructor(project: Project) {
    const count = Math.max(1, Math.min(MAX_THREADS, navigator.hardwareConcurrency - 2));
    this.#threads = Array.from({ length: count }, () => this.#start(project));
  }

  plan(clipId: string): Promise<FramePlan> {
    return this.#ask({ kind: 'plan', clipId });
  }

  /** `image` is the picture file of a moving still. */
  draw(clipId: string, frame: number, box: Box, image: ImageBitmap | null): Promise<Blob> {
    return this.#ask({ kind: 'draw', clipId, frame, box }, image);
  }

  end(): void {
    for (const { worker } of this.#threads) worker.terminate();
    this.#failAll('The drawing was ended.');
  }

  async #ask<Answer>(asked: Asked, image: ImageBitmap | null = null): Promise<Answer> {
    if (this.#fault) throw this.#fault;
    const thread = this.#threads.reduce((free, other) => (other.asked < free.asked ? other : free));
    if (image && thread.image !== image) {
      tell(thread.worker, { kind: 'image', image });
      thread.image = image;
    }
    this.#lastId += 1;
    const id = this.#lastId;
    thread.asked += 1;
    try {
      return await new Promise<Answer>((resolve, reject) => {
        this.#askers.set(id, { resolve, reject });
        tell(thread.worker, { ...asked, id });
      });
    } finally {
      thread.asked -= 1;
    }
  }

  #start(project: Project): Thread {
    const worker = new Worker(new URL('./drawer.ts', import.meta.url), { type: 'module' });
    worker.onmessage = ({ data }: MessageEvent<FromDrawer>) => {
      const asker = this.#askers.get(data.id);
      this.#askers.delete(data.id);
      if ('failure' in data) asker?.reject(new Error(data.failure));
      else asker?.resolve(data.answer as never);
    };
    worker.onerror = ({ message }) => this.#failAll(message);
    tell(worker, { kind: 'project', project });
    return { worker, asked: 0, image: null };
  }

  #failAll(message: string): void {
    this.#fault ??= new Error(message);
    for (const { reject } of this.#askers.values()) reject(this.#fault);
    this.#askers.clear();
  }
}

function tell(worker: Worker, message: ToDrawer): void {
  worker.postMessage(message);
}
