import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, readdirSync, renameSync, symlinkSync, writeFileSync } from 'node:fs';
import { cp, mkdir, mkdtemp, readdir, rename, rm, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { isRunning } from '#desktop/host/isRunning';
import { makeFolderBeside, makeRunFolder, removeRunFolder } from '#desktop/host/runFolders';
import { noteUnfinished, sweepUnfinished } from '#desktop/host/unfinished';
import { startProgram } from '../support/program';

test('the program starts though the path of the temporary folder is long', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'long-'.repeat(30)));
  await (await startProgram({ TMPDIR: folder })).stop();
  await rm(folder, { recursive: true });
});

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

test('what a killed run has left is removed, and nothing else whatever its name', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'runs-'));
  const notes = join(folder, 'notes');
  vi.stubEnv('TMPDIR', folder);
  await sweepUnfinished(notes);
  const goesOn = spawn(process.execPath, ['-e', 'setTimeout(() => {}, 30_000)']);
  await once(goesOn, 'spawn');
  const killed = spawnSync(process.execPath, ['--version']);
  const folderOf = async ({ pid }: { pid?: number | undefined }) => {
    const made = await makeRunFolder('velloc-speech');
    const note = (await readdir(notes)).find((name) => name.startsWith(`${process.pid}-`)) ?? '';
    await rename(join(notes, note), join(notes, note.replace(/^\d+/, `${pid}`)));
    return made;
  };
  const [left, inUse, replaced, linked] = [
    await folderOf(killed),
    await folderOf(goesOn),
    await folderOf(killed),
    await folderOf(killed),
  ];
  const own = join(folder, `velloc-backup-${killed.pid}-a1b2c3`);
  await mkdir(own);
  await writeFile(join(own, 'film.mp4'), '');
  for (const path of [replaced, linked]) await rm(path, { recursive: true });
  const half = join(folder, 'talk.part.mp4');
  await writeFile(half, '');
  // As earlier versions noted it.
  await writeFile(join(notes, `${killed.pid}-1`), JSON.stringify(half));
  await cp(own, replaced, { recursive: true });
  await symlink(own, linked);

  await sweepUnfinished(notes);
  expect([left, half, inUse, replaced, linked].map(existsSync)).toEqual([false, false, true, true, true]);
  expect([await readdir(own), await readdir(replaced)]).toEqual([['film.mp4'], ['film.mp4']]);
  goesOn.kill();
  vi.unstubAllEnvs();
  await rm(folder, { recursive: true });
});

test('what was left on a disk that had gone is removed once that is back', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'runs-'));
  const [notes, disk, gone] = ['notes', 'disk', 'gone'].map((name) => join(folder, name)) as [
    string,
    string,
    string,
  ];
  await mkdir(disk);
  await writeFile(join(disk, 'talk.part.mp4'), 'half');
  await sweepUnfinished(notes);
  const note = await noteUnfinished(join(disk, 'talk.part.mp4'));
  await rename(disk, gone);
  await note[Symbol.asyncDispose]();
  await rename(gone, disk);
  await sweepUnfinished(notes);
  expect([await readdir(disk), await readdir(notes)]).toEqual([[], []]);
  await rm(folder, { recursive: true });
});

test.runIf(process.platform === 'linux')(
  "what others put in a folder's place is left alone, even while the folder is being removed",
  async () => {
    const shared = await mkdtemp(join(tmpdir(), 'runs-'));
    const names = Array.from({ length: 3000 }, (_, frame) => `frame_${frame}.png`);
    const fill = (folder: string) => {
      for (const name of names) writeFileSync(join(folder, name), '');
    };
    const own = join(shared, 'own');
    await mkdir(own);
    fill(own);

    const part = await makeFolderBeside(join(shared, 'part-'));
    fill(part);
    const removed = removeRunFolder(part);
    while (readdirSync(part).length === names.length) await new Promise(setImmediate);
    renameSync(part, join(shared, 'away'));
    symlinkSync(own, part);
    await removed;
    expect(readdirSync(own)).toHaveLength(names.length);

    const replaced = await makeFolderBeside(join(shared, 'part-'));
    await rename(replaced, join(shared, 'gone'));
    await rename(own, replaced);
    await removeRunFolder(replaced);
    expect(readdirSync(replaced)).toHaveLength(names.length);
    await rm(shared, { recursive: true });
  },
);
