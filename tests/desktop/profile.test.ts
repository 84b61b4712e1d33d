/*
 * Checks that isRunning accepts Node.js processes and refuses ids that now belong to something
 * else.
 */
import { spawn } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { expect, test } from 'vitest';
import { isRunning } from '#desktop/host/profile';

test.runIf(process.platform === 'linux')(
  'whoever has the id of an earlier run now is not that run',
  async () => {
    // Linux takes thread ids from the same numbers as process ids, so a thread, too, can carry the
    // id of a run that has ended.
    const thread =
      readdirSync('/proc/self/task')
        .map(Number)
        .find((id) => id !== process.pid) ?? 0;
    const other = spawn('sleep', ['30']);
    const run = spawn(process.execPath, ['-e', 'setTimeout(() => {}, 30_000)']);
    await Promise.all([other, run].map((child) => new Promise((started) => child.once('spawn', started))));
    expect([run.pid, process.pid, other.pid, thread].map((id) => isRunning(id ?? 0))).toEqual([
      true,
      true,
      false,
      false,
    ]);
    other.kill();
    run.kill();
  },
);
