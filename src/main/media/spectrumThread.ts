import { once } from 'node:events';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import type { SpectrumLevels } from '#shared/types/media';
import { buildFolder } from '../folders';

/** FFmpeg hands over two kilobytes at a time: a message for each would take longer than the arithmetic. */
const BLOCK_BYTES = 128 * 1024;
const SCRIPT = join(buildFolder, 'main/spectrumWorker.js');

/**
 * Works out a spectrum on a thread of its own: an hour of sound takes seconds, in which the main process has to
 * go on answering the window. The thread starts with the first piece, so files that wait for their turn need none.
 */
export class SpectrumThread {
  #worker: Worker | undefined;
  #pieces: Uint8Array[] = [];
  #gatheredBytes = 0;
  #busy: Promise<unknown> = Promise.resolve();

  /** Answers as soon as the thread is at work on what came before, so that more is read meanwhile. */
  async push(piece: Uint8Array): Promise<void> {
    this.#pieces.push(piece);
    this.#gatheredBytes += piece.length;
    if (this.#gatheredBytes >= BLOCK_BYTES) await this.#handOver();
  }

  async finish(): Promise<SpectrumLevels> {
    await this.#handOver();
    await this.#busy;
    return (await this.#ask(null)) as SpectrumLevels;
  }

  end(): void {
    void this.#worker?.terminate();
  }

  async #handOver(): Promise<void> {
    await this.#busy;
    this.#busy = this.#ask(Buffer.concat(this.#pieces));
    // Whoever waits next hears of a failure.
    this.#busy.catch(() => {});
    this.#pieces = [];
    this.#gatheredBytes = 0;
  }

  async #ask(piece: Uint8Array | null): Promise<unknown> {
    this.#worker ??= new Worker(SCRIPT);
    this.#worker.postMessage(piece);
    const [answer] = await once(this.#worker, 'message');
    return answer;
  }
}
