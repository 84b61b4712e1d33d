/*
 * Checks for which system and error code onceFree tries a task again, with process.platform
 * replaced for each case.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { onceFree } from '#desktop/host/heldFiles';

const { platform } = process;
afterEach(() => void Object.defineProperty(process, 'platform', { value: platform }));

test.each([
  ['win32', 'EBUSY', 3],
  ['win32', 'EPERM', 3],
  ['win32', 'ENOENT', 1],
  ['linux', 'EPERM', 1],
])('on %s a file with %s is tried %i times', async (system, code, tries) => {
  Object.defineProperty(process, 'platform', { value: system });
  const task = vi.fn(async () => 'moved');
  // Two failures, then 'moved': three calls mean that both were retried, one call that the first
  // error was final.
  for (let i = 0; i < 2; i++) task.mockRejectedValueOnce(Object.assign(new Error(), { code }));
  await onceFree(task).catch(() => {});
  expect(task).toHaveBeenCalledTimes(tries);
});
