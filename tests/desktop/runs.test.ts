/*
 * Tests how runs of the program are told apart and how their leftovers are removed. Folders and
 * half-made files are noted under the process id of the run that makes them, and sweepHalfMade
 * goes by these notes. The tests rename or write notes in the name of an ended run, put other
 * things in the noted places, and check that the sweep removes the leftovers and spares the rest.
 * Each works in a temporary folder of its own.
 */
import { spawn, spawnSync } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { existsSync, readdirSync, renameSync, symlinkSync, writeFileSync } from 'node:fs';
import { appendFile, cp, mkdir, mkdtemp, readdir, rename, rm, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { noteHalfMade, sweepHalfMade } from '#desktop/host/halfMade';
import { isRunning } from '#desktop/host/isRunning';
import { makeFolderBeside, makeRunFolder, removeRunFolder } from '#desktop/host/runFolders';
import { isInUse } from '../../scripts/build.mjs';
import { startProgram } from '../support/program';

test('the program starts though the path of the temporary folder is long', async () => {
  // The repeated part alone has 150 characters.
  const folder = await mkdtemp(join(tmpdir(), 'long-'.repeat(30)));
  await (await startProgram({ TMPDIR: folder })).stop();
  await rm(folder, { recursive: true });
});

test.runIf(process.platform === 'linux')(
  'whoever has the id of an earlier run now is not that run',
  async () => {
    // Threads and processes share one range of ids on Linux, so a thread may have the id of an
    // earlier run.
    const thread =
      readdirSync('/proc/self/task')
        .map(Number)
        .find((id) => id !== process.pid) ?? 0;
    const other = spawn('sleep', ['30']);
    const run = spawn(process.execPath, ['-e', 'setTimeout(() => {}, 30_000)']);
    await Promise.all([other, run].map((child) => new Promise((started) => child.once('spawn', started))));
    const { execPath } = process;
    // Some systems have several, under such names.
    for (const ownName of [execPath, '/usr/bin/node-22']) {
      // The child was started under the real path, so it has to be recognised though this process
      // now goes by another name.
      process.execPath = ownName;
      const ids = [run.pid, process.pid, other.pid, thread];
      expect(ids.map((id) => isRunning(id ?? 0))).toEqual([true, true, false, false]);
    }
    process.execPath = execPath;
    other.kill();
    run.kill();
  },
);

test.each([
  ['has ended', 'ESRCH', false],
  ['goes on for another account', 'EPERM', true],
])('a run that %s is taken for that, and its build too', async (_, code, goesOn) => {
  const build = await mkdtemp(join(tmpdir(), 'build-'));
  await mkdir(join(build, 'runs'));
  await writeFile(join(build, 'runs', `${process.pid}`), '');
  // Asking for a process by signal fails with ESRCH if there is none, but with EPERM if it exists
  // and belongs to someone else. The second therefore counts as running.
  const kill = vi.spyOn(process, 'kill').mockImplementation(() => {
    throw Object.assign(new Error(`kill ${code}`), { code });
  });
  expect([isRunning(process.pid), isInUse(build)]).toEqual([goesOn, goesOn]);
  kill.mockRestore();
  await rm(build, { recursive: true });
});

test('what a killed run has left is removed, and nothing else whatever its name', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'runs-'));
  const notes = join(folder, 'notes');
  // tmpdir() answers this folder from here on.
  vi.stubEnv('TMPDIR', folder);
  // There is nothing to sweep yet, but makeRunFolder is not told where notes go; they land in this
  // folder because of this call.
  await sweepHalfMade(notes);
  const goesOn = spawn(process.execPath, ['-e', 'setTimeout(() => {}, 30_000)']);
  await once(goesOn, 'spawn');
  // spawnSync returns after the process has ended, so this is the id of a run that is over.
  const killed = spawnSync(process.execPath, ['--version']);
  // Makes a folder as this process and then renames its note, so that it seems to belong to the
  // given process. The note is found by this process's id, so there may be just one such note at a
  // time; hence the calls below wait for each other.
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
  // The name looks like one of the program's and holds the ended run's id, but no note speaks of
  // it, so it has to stay.
  const own = join(folder, `velloc-backup-${killed.pid}-a1b2c3`);
  await mkdir(own);
  await writeFile(join(own, 'film.mp4'), '');
  // Their notes remain. Further down a copy of own and a link to it take these places, and neither
  // may be removed on the strength of the old note.
  for (const path of [replaced, linked]) await rm(path, { recursive: true });
  const [half, film, growing] = ['talk.part.mp4', 'talk.mp4', 'talk-1.part.mp4'].map((name) =>
    join(folder, name),
  ) as [string, string, string];
  for (const path of [half, film, growing]) {
    await writeFile(path, '');
    // As earlier versions noted it.
    await writeFile(join(notes, `${killed.pid}-${randomUUID()}`), JSON.stringify(path));
  }
  const ofContainer = join(folder, 'talk-2.part.mp4');
  await writeFile(ofContainer, '');
  // The count has the form in which Linux names a process id namespace. An id counted in another
  // namespace says nothing about the processes here, so this file has to stay.
  const noteOfIt = JSON.stringify({ path: ofContainer, count: 'pid:[1]' });
  await writeFile(join(notes, `${killed.pid}-${randomUUID()}`), noteOfIt);
  // The folder may be one that the user had before.
  const usersOwn = [join(notes, '2027-holiday.mp4'), join(notes, 'film.json')];
  for (const path of usersOwn) await writeFile(path, JSON.stringify({ path: film }));
  // The note names an ended run, so growth is the one sign that somebody still writes to this
  // file.
  const goesOnWriting = setInterval(() => void appendFile(growing, '.'), 1000);
  await cp(own, replaced, { recursive: true });
  await symlink(own, linked);

  await sweepHalfMade(notes);
  clearInterval(goesOnWriting);
  expect([left, half].map(existsSync)).toEqual([false, false]);
  for (const path of [inUse, replaced, linked, film, growing, ofContainer, ...usersOwn]) {
    expect(existsSync(path), path).toBe(true);
  }
  // Sweeping through the link would have emptied own, so its content is checked and not just its
  // existence.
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
  await sweepHalfMade(notes);
  const note = await noteHalfMade(join(disk, 'talk.part.mp4'));
  await rename(disk, gone);
  // The disk is away, so the half-made file cannot be removed now. The last sweep can learn of it
  // only if something of the note outlives this step.
  await note[Symbol.asyncDispose]();
  await rename(gone, disk);
  await sweepHalfMade(notes);
  expect([await readdir(disk), await readdir(notes)]).toEqual([[], []]);
  await rm(folder, { recursive: true });
});

test.runIf(process.platform === 'linux')(
  "what others put in a folder's place is left alone, even while the folder is being removed",
  async () => {
    const shared = await mkdtemp(join(tmpdir(), 'runs-'));
    // So many files make the removal last long enough to be caught halfway.
    const names = Array.from({ length: 3000 }, (_, frame) => `frame_${frame}.png`);
    const fill = (folder: string) => {
      for (const name of names) writeFileSync(join(folder, name), '');
    };
    const own = join(shared, 'own');
    await mkdir(own);
    fill(own);

    const part = await makeFolderBeside(join(shared, 'part-'));
    fill(part);
    // Not awaited, because the folder is to be swapped while this is at work. The loop below waits
    // until the first file has gone.
    const removed = removeRunFolder(part);
    while (readdirSync(part).length === names.length) await new Promise(setImmediate);
    // Both calls are synchronous, so no other code of this process runs between them. Afterwards
    // the old path leads to own, whose files have the same names, and a removal that went on by
    // path would delete them.
    renameSync(part, join(shared, 'away'));
    symlinkSync(own, part);
    await removed;
    expect(readdirSync(own)).toHaveLength(names.length);

    const replaced = await makeFolderBeside(join(shared, 'part-'));
    await rename(replaced, join(shared, 'gone'));
    // This time the place is taken before the removal begins, and by a real folder instead of a
    // link.
    await rename(own, replaced);
    await removeRunFolder(replaced);
    expect(readdirSync(replaced)).toHaveLength(names.length);
    await rm(shared, { recursive: true });
  },
);
