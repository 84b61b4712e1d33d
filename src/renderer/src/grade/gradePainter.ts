// The window's side of the worker that draws graded pictures.

import type { CubeLut } from '#shared/grade/cubeLut';
import type { Answer, Answers, FromPainter, Question, ToPainter } from './worker/messages';

const askers = new Map<number, (answer: Answer | null) => void>();
const lostListeners = new Set<() => void>();
let worker: Worker | null = null;
let lastId = 0;

/** Calls back when pictures that were sent, and maybe those on screen, are gone. Answers how to stop that. */
export function onPicturesLost(listener: () => void): () => void {
  lostListeners.add(listener);
  return () => lostListeners.delete(listener);
}

/** Null when it can't be done, as for a picture that can't be read. */
export function askPainter<Kind extends keyof Answers>(
  question: Extract<Question, { readonly kind: Kind }>,
): Promise<Answers[Kind] | null> {
  const id = ++lastId;
  const { picture } = question.wish;
  const answer = new Promise<Answer | null>((resolve) => askers.set(id, resolve));
  send({ kind: 'ask', id, question }, picture instanceof VideoFrame ? [picture] : []);
  return answer as Promise<Answers[Kind] | null>;
}

export function forgetSurface(surface: number): void {
  send({ kind: 'forget', surface });
}

/** Has the painter mix the look into every grade that names its file; null takes it out again. */
export function takeLook(path: string, lut: CubeLut | null): void {
  send({ kind: 'look', path, lut }, lut ? [lut.data.buffer as ArrayBuffer] : []);
}

function send(message: ToPainter, transfer: Transferable[] = []): void {
  worker ??= startWorker();
  worker.postMessage(message, transfer);
}

function startWorker(): Worker {
  const started = new Worker(new URL('./worker/painter.ts', import.meta.url), { type: 'module' });
  started.onmessage = ({ data }: MessageEvent<FromPainter>) => receive(data);
  started.onerror = ({ message }) => {
    console.warn('[grade] the painter has failed:', message);
    for (const id of askers.keys()) settle(id, null);
  };
  return started;
}

function receive(message: FromPainter): void {
  if (message.kind === 'lost') for (const listener of lostListeners) listener();
  else settle(message.id, message.answer);
}

function settle(id: number, answer: Answer | null): void {
  askers.get(id)?.(answer);
  askers.delete(id);
}
