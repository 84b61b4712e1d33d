/*
 * Runs autosaves against real folders: a test puts copies there by hand or through writeAutosave,
 * then checks what listLeftovers offers and which names remain. Tests outside the last group get a
 * fresh temporary folder, shared through `folder` and removed afterwards. A `.live` mark beside a
 * copy helps to tell whether the run that wrote it still goes on, so some tests alter that mark or
 * part a copy from it. The last group starts two whole programs on one data folder and takes the
 * first through running, hanging and killed, in that order.
 */
import { spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdir, mkdtemp, readdir, readFile, rename, rm, utimes, writeFile } from 'node:fs/promises';
import { type AddressInfo, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { Autosaves } from '#main/files/autosave';
import { ProjectVersions, versionOf } from '#main/files/projectVersions';
import { createEmptyProject } from '#shared/types/project';
import { type RunningProgram, startProgram } from '../support/program';
import { vellocOf } from '../support/vellocOf';

let folder: string;
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
});
afterEach(() => rm(folder, { recursive: true }));

const leave = (name: string, content: unknown) => writeFile(join(folder, name), JSON.stringify(content));
/**
 * Sorted because readdir promises no order, so that the names can be compared as a list.
 */
const left = async () => (await readdir(folder)).sort();
const copy = (savedAtMs: number) => ({ savedAtMs, projectPath: null, project: { name: `at ${savedAtMs}` } });

test('the five newest leftovers are offered, older ones removed', async () => {
  // Written out of order, so the order of the offer cannot come from when the files appeared. Of
  // the seven, 7 to 3 come back newest first, and the listing itself deletes 1 and 2.
  for (const number of [3, 7, 1, 5, 2, 6, 4]) await leave(`session-${number}-1.json`, copy(number));
  const offered = await new Autosaves(folder).listLeftovers();
  expect(offered).toEqual([7, 6, 5, 4, 3].map((at) => ({ file: `session-${at}-1.json`, ...copy(at) })));
  expect(await left()).toEqual([3, 4, 5, 6, 7].map((number) => `session-${number}-1.json`));
});

test('what holds no whole copy is removed, what cannot be read or is something else stays', async () => {
  // Cut off in the middle, this does not parse; the next one parses but has no project. Listing
  // deletes both.
  await writeFile(join(folder, 'session-1-1.json'), '{"savedAtMs":1,"project":{');
  await leave('session-2-1.json', { savedAtMs: 2 });
  // A folder stands in for a file that another program holds.
  await mkdir(join(folder, 'session-3-1.json'));
  // Their content is a whole copy, so it is the names that keep these from being offered or
  // discarded: no `session-` at the start, `.tmp` at the end, letters where a number belongs.
  const others = ['notes.json', 'session-1-2.json.tmp', 'session-abc-1.json'];
  for (const name of others) await leave(name, copy(9));
  // The name fits a leftover, but the content has neither savedAtMs nor project, so it counts as
  // something else and stays.
  await leave('session-2027-1.json', { takes: 5 });

  const autosaves = new Autosaves(folder);
  expect(await autosaves.listLeftovers()).toEqual([]);
  for (const name of others) await autosaves.discardLeftover(name);
  expect(await left()).toEqual([...others, 'session-2027-1.json', 'session-3-1.json'].sort());
});

test('discarding takes the name of a leftover, never a path or the own file', async () => {
  await leave('session-1-1.json', copy(1));
  await mkdir(join(folder, 'autosave'));
  const autosaves = new Autosaves(join(folder, 'autosave'));
  await autosaves.writeAutosave({ name: 'Talk' }, null);
  const own = await readdir(join(folder, 'autosave'));

  // The bare names of the instance's own files, a path that climbs out of the folder and an
  // absolute one: each call has to resolve without deleting anything.
  for (const name of [...own, '../session-1-1.json', join(folder, 'session-1-1.json')]) {
    await autosaves.discardLeftover(name);
  }
  expect(await readdir(join(folder, 'autosave'))).toEqual(own);
  expect(await left()).toEqual(['autosave', 'session-1-1.json']);
});

test.each([
  ['was saved later', '{"name":"Later"}', true],
  ['was only copied later', '{"name":"Before"}', false],
  ['was written by half when the power failed', '{"name":', false],
])('unsaved work whose project %s is offered', async (_, content, isLater) => {
  const projectPath = join(folder, 'talk.velloc.json');
  const versions = new ProjectVersions();
  versions.remember(projectPath, versionOf('{"name":"Before"}'));
  const before = new Autosaves(join(folder, 'autosave'), versions);
  await before.writeAutosave({ name: 'Mine' }, projectPath);
  // Under its first name the copy belongs to this running process. The new name has no mark beside
  // it, so the copy passes for one left by an earlier run.
  const [file = ''] = (await readdir(join(folder, 'autosave'))).filter((name) => name.endsWith('.json'));
  await rename(join(folder, 'autosave', file), join(folder, 'autosave', 'session-1-1.json'));

  await writeFile(projectPath, content);
  // utimes counts in seconds. In all three cases the file's time is a minute ahead, so the time
  // cannot tell them apart and the content has to.
  await utimes(projectPath, Date.now() / 1000 + 60, Date.now() / 1000 + 60);
  const [offer] = await new Autosaves(join(folder, 'autosave')).listLeftovers();
  expect(offer?.project).toEqual({ name: 'Mine' });
  expect((offer?.fileSavedAtMs ?? 0) > Date.now()).toBe(isLater);
});

test('of several copies of one project, each is saved as work on the version that it goes on from', async () => {
  const projectPath = join(folder, 'talk.velloc.json');
  const texts = ['{"name":"First"}', '{"name":"Second"}'];
  await writeFile(projectPath, texts[1] ?? '');
  for (const [index, text] of texts.entries()) {
    // Copy 0 goes on from First, copy 1 from Second, which is what the disk holds.
    await leave(`session-${index}-1.json`, { ...copy(index), projectPath, fileVersion: versionOf(text) });
  }
  const versions = new ProjectVersions();
  const autosaves = new Autosaves(folder, versions);
  const changes = [];
  // The newest comes first. Discarding copy 1 makes Second the known version, which matches the
  // disk, so no change is reported. Discarding copy 0 then makes First the known one, and the same
  // file counts as replaced.
  for (const { file } of await autosaves.listLeftovers()) {
    await autosaves.discardLeftover(file);
    changes.push((await versions.changeOf(projectPath))?.kind);
  }
  expect(changes).toEqual([undefined, 'replaced']);
});

test('work of a page that crashed is offered to the one loaded after it, whose own work leaves it alone', async () => {
  const autosaves = new Autosaves(folder);
  await autosaves.writeAutosave({ name: 'Lost' }, null);
  // The instance that wrote the file lists it as a leftover here. From then on it is no longer the
  // own one: the next write goes to another file, and clearing removes just that.
  const [offer] = await autosaves.listLeftovers();
  expect(offer?.project).toEqual({ name: 'Lost' });
  await autosaves.writeAutosave({ name: 'New' }, null);
  await autosaves.clearAutosave();
  expect(await left()).toEqual([offer?.file]);
});

test('work of a running copy of an earlier version, whose mark is its port alone, is left alone', async () => {
  await new Autosaves(folder).writeAutosave({ name: 'Talk' }, null);
  const mark = join(folder, (await left()).find((name) => name.endsWith('.live')) ?? '');
  // The mark begins with the port, parted from the rest by a space.
  const [port = ''] = (await readFile(mark, 'utf8')).split(' ');
  await writeFile(mark, port);
  expect(await new Autosaves(folder).listLeftovers()).toEqual([]);
});

test('a clear that comes during a write has the last word', async () => {
  const autosaves = new Autosaves(folder);
  // Ten million characters keep the write busy, and it is not awaited yet, so that the clear comes
  // while it is under way.
  const write = autosaves.writeAutosave({ name: 'x'.repeat(10_000_000) }, null);
  await autosaves.clearAutosave();
  await write;
  expect(await left()).toEqual([]);
});

test('work of a run that crashed is offered at once although another program has its port', async () => {
  let calls = 0;
  // It could keep whoever asks waiting.
  await using other = createServer(() => (calls += 1)).listen(0, '127.0.0.1');
  await once(other, 'listening');
  const { port } = other.address() as AddressInfo;
  // spawnSync returns once the process has ended, so this id belongs to a run that is gone.
  const { pid } = spawnSync(process.execPath, ['--version']);
  await leave(`session-1-${pid}.json`, copy(1));
  await writeFile(join(folder, `session-1-${pid}.live`), `${port} ${pid}`);
  expect(await new Autosaves(folder).listLeftovers()).toHaveLength(1);
  expect(calls).toBe(0);
});

describe('two running copies', () => {
  let dataFolder: string;
  let first: RunningProgram;
  let second: RunningProgram;
  beforeAll(async () => {
    dataFolder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
    first = await startProgram({ VELLOC_DATA_DIR: dataFolder });
    second = await startProgram({ VELLOC_DATA_DIR: dataFolder });
  });
  afterAll(async () => {
    // The `?.` lets the cleanup go on when a program did not start.
    await Promise.all([first?.stop(), second?.stop()]);
    await rm(dataFolder, { recursive: true });
  });

  test('leave each other their autosaves, even while one hangs; once it crashed, the other offers its work', async () => {
    const autosaveFolder = join(dataFolder, 'autosave');
    const project = createEmptyProject('Unsaved', 'portrait_1080p');
    await vellocOf(first.page).autosaveWrite(project, '/edits/talk.json');
    const [file = ''] = (await readdir(autosaveFolder)).filter((name) => name.endsWith('.json'));

    const other = vellocOf(second.page);
    const expectUntouched = async () => {
      expect(await other.recoveryList()).toEqual([]);
      await other.recoveryDiscard(file);
      expect(JSON.parse(await readFile(join(autosaveFolder, file), 'utf8')).project).toEqual(project);
    };
    await expectUntouched();
    // A stopped process still exists but answers nothing, so silence must not count as a crash.
    first.process.kill('SIGSTOP');
    await expectUntouched();

    // Listening starts before the kill, so the exit cannot be missed. SIGKILL also ends a stopped
    // process and leaves it no chance to tidy up.
    const ended = once(first.process, 'exit');
    first.process.kill('SIGKILL');
    await ended;
    expect(await other.recoveryList()).toEqual([
      { file, savedAtMs: expect.any(Number), projectPath: '/edits/talk.json', project },
    ]);
    await other.recoveryDiscard(file);
    // The mark of the crashed run has to go along with its copy.
    expect(await readdir(autosaveFolder)).toEqual([]);
  });
});
