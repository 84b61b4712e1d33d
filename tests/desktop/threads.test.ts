import { expect, test } from 'vitest';
import type { Ask, FromThread } from '#desktop/page/threads/messages';
import { Thread } from '#desktop/page/threads/thread';

type Doubler = { double(value: number): number; note(): void };

class StandIn {
  onmessage: (event: { data: FromThread }) => void = () => {};
  onerror: (event: { message: string }) => void = () => {};
  readonly asked: Ask[] = [];
  postMessage(ask: Ask): void {
    this.asked.push(ask);
  }
  terminate(): void {}
}

function started() {
  const worker = new StandIn();
  const thread = new Thread<Doubler>(() => worker as unknown as Worker);
  return { worker, thread };
}

test('each question gets its own answer, in whatever order they come', async () => {
  const { worker, thread } = started();
  const [one, two] = [thread.ask('double', 1), thread.ask('double', 2)];
  thread.tell('note');
  // `tell` posts a message like `ask` does, but adds nothing to wait for, as the count of 0
  // further down shows.
  expect(worker.asked.map(({ job, args }) => [job, ...args])).toEqual([
    ['double', 1],
    ['double', 2],
    ['note'],
  ]);
  // The second question is answered first, by the id it was posted with. A failure settles its
  // question too, so nothing is left waiting.
  worker.onmessage({ data: { kind: 'answer', id: worker.asked[1]?.id ?? 0, answer: 4 } });
  worker.onmessage({ data: { kind: 'failed', id: worker.asked[0]?.id ?? 0, why: 'too small.' } });
  expect([await two, thread.waiting]).toEqual([4, 0]);
  await expect(one).rejects.toThrow('too small.');
});

test('nobody waits for a thread that could not be started', async () => {
  const { worker, thread } = started();
  const asked = thread.ask('double', 1);
  worker.onerror({ message: 'no such script.' });
  await expect(asked).rejects.toThrow('no such script.');
  // The error is kept: a question asked after it fails the same way instead of waiting forever.
  await expect(thread.ask('double', 1)).rejects.toThrow('no such script.');
});
