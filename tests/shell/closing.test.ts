/*
 * Hands finishBeforeEnd a promise that takes 50 ms and awaits two finishWork calls at once: by
 * then the promise must be done and console.log called just once.
 */
import { expect, test, vi } from 'vitest';
import { finishBeforeEnd, finishWork } from '#main/closing';

test('work that goes on after the window has closed is waited for, and told of once', async () => {
  const tell = vi.spyOn(console, 'log').mockImplementation(() => {});
  let isDone = false;
  void finishBeforeEnd(
    new Promise<void>((resolve) => setTimeout(resolve, 50)).then(() => {
      isDone = true;
    }),
  );
  await Promise.all([finishWork(), finishWork()]);
  expect([isDone, tell.mock.calls.length]).toEqual([true, 1]);
  tell.mockRestore();
});
