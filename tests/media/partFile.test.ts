import { mkdir, mkdtemp, open, readdir, readFile, rm, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { freeFilePath, freeVideoPath } from '#main/files/freeNames';
import { fillFile, partPathFor, writeWholeFile } from '#main/files/partFile';

vi.mock('node:fs/promises', async (load) => {
  const all = await load<typeof import('node:fs/promises')>();
  return { ...all, mkdir: vi.fn(all.mkdir), open: vi.fn(all.open) };
});

test('a file that is given up half-way leaves nothing, and the reason is told', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
  const cancelled = AbortSignal.abort();
  const filling = fillFile(join(folder, 'film.mp4'), async (partPath) => {
    await writeFile(partPath, 'half');
    cancelled.throwIfAborted();
  });
  await expect(filling).rejects.toBe(cancelled.reason);
  expect(await readdir(folder)).toEqual([]);
  const removed = fillFile(join(folder, 'film.mp4'), (partPath) => rm(partPath, { force: true }));
  await expect(removed).rejects.toThrow('Another program has removed film.mp4 while it was being written.');
  const longName = 'A name so long that its part has a shorter one: does the stick take it?.mp4';
  const refused = fillFile(join(folder, longName), async (path) => {
    if (!/[:?]/.test(path)) return await writeFile(path, 'hours of work');
    throw Object.assign(new Error('EINVAL: invalid argument'), { code: 'EINVAL', path });
  });
  await expect(refused).rejects.toThrow('This disk does not take such a name.');
  const unplugged = fillFile(join(folder, 'film.mp4'), () => rm(folder, { recursive: true }));
  await expect(unplugged).rejects.toThrow(`There is no folder ${folder}.`);
});

test('a file can lie right on a disk, whose own folder Windows refuses to make', async () => {
  const disk = await mkdtemp(join(tmpdir(), 'velloc-test-'));
  const refusal = Object.assign(new Error('EPERM: operation not permitted, mkdir'), { code: 'EPERM' });
  vi.mocked(mkdir).mockRejectedValueOnce(refusal);
  await fillFile(join(disk, 'film.mp4'), (partPath) => writeFile(partPath, 'a film'));
  expect(await readFile(join(disk, 'film.mp4'), 'utf8')).toBe('a film');
  // The system names it so, too, when it tells what is wrong.
  expect(partPathFor('/film.mp4', '.part')).toBe('/film.part.mp4');
});

test('a file in a folder that takes no others keeps its content when the disk is full', async () => {
  const path = join(await mkdtemp(join(tmpdir(), 'velloc-test-')), 'Talk.velloc.json');
  await writeFile(path, 'the last edit');
  const closed = Object.assign(new Error('EACCES: permission denied'), { code: 'EACCES' });
  const file = await open(path, 'r+');
  vi.spyOn(file, 'writeFile').mockImplementation(async () => {
    await file.truncate(4);
    throw new Error('ENOSPC: no space left on device, write');
  });
  vi.mocked(open).mockRejectedValueOnce(closed).mockResolvedValueOnce(file);
  await expect(writeWholeFile(path, 'a long new edit')).rejects.toThrow();
  expect(await readFile(path, 'utf8')).toBe('the last edit');
});

test.skipIf(process.platform === 'win32')('a link whose disk is away keeps its name', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
  const link = join(folder, 'Talk.mp4');
  await symlink(join(folder, 'unplugged/Talk.mp4'), link);
  expect([freeVideoPath(link), freeFilePath(link)]).toEqual(Array(2).fill(join(folder, 'Talk-1.mp4')));
});
