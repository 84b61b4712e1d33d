import { once } from 'node:events';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import type { SpectrumLevels } from '#shared/types/media';
import { programFolder } from '../folders';

const SCRIPT = join(programFolder, 'build/main/spectrumWorker.js');

/**
 * Works out a spectrum on a thread of its own: an hour of sound takes seconds, in which the main process has to
 * go on answering the window. The thread starts with the first piece, so files that wait for their turn need none.
 */
export class SpectrumThread {
  #worker: Worker | undefined;
  #busy: Promise<unknown> = Promise.resolve();

  /** Answers as soon as the thread is at work on the piece, so that the next one is read meanwhile. */
  async push(piece: Uint8Array): Promise<void> {
    await this.#busy;
    this.#busy = this.#ask(piece);
    // Whoever waits next hears of a failure.
    this.#busy.catch(() => {});
  }

  async finish(): Promise<SpectrumLevels> {
    await this.#busy;
    return (await this.#ask(null)) as SpectrumLevels;
  }

  end(): void {
    void this.#worker?.terminate();
  }

  async #ask(piece: Uint8Array | null): Promise<unknown> {
    this.#worker ??= new Worker(SCRIPT);
    this.#worker.postMessage(piece);
    const [answer] = await once(this.#worker, 'message');
    return answer;
  }
}
