import { spawn, spawnSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { mkdir, mkdtemp, readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { isRunning } from '#desktop/host/isRunning';
import { inRunFolder, sweepRunFolders } from '#desktop/host/runFolders';

test.runIf(process.platform === 'linux')(
  'whoever has the id of an earlier run now is not that run',
  async () => {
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

test('what a killed run has left is removed, and nothing of those that go on', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'runs-'));
  vi.stubEnv('TMPDIR', folder);
  const { pid } = spawnSync(process.execPath, ['--version']);
  await mkdir(join(folder, `velloc-speech-${pid}-a1b2c3`));
  await inRunFolder('velloc-speech', async (own) => {
    await sweepRunFolders();
    expect(await readdir(folder)).toEqual([basename(own)]);
  });
  expect(await readdir(folder)).toEqual([]);
  vi.unstubAllEnvs();
  await rm(folder, { recursive: true });
});
