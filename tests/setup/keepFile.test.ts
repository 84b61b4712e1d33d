/*
 * Checks which kept files are cleared away. Each result lies in a folder of its own, whose time
 * tells when it was last wanted, so the test sets those times back instead of waiting.
 */
import { mkdtemp, readdir, rm, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { keepFile } from '#main/files/keepFile';

test('what was kept goes once something newer is there and nobody has wanted it for long', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
  // The option is part of what is asked for, so each word gets its own file.
  const keep = (option: string) =>
    keepFile(folder, 'tool', { program: 'ffmpeg', options: [option] }, (part) => writeFile(part, option));
  const [old, wanted] = [await keep('old'), await keep('wanted')];
  // utimes takes seconds, not milliseconds: 90 days are 7,776,000 s.
  const monthsAgo = Date.now() / 1000 - 90 * 24 * 3600;
  for (const path of [old, wanted]) await utimes(dirname(path), monthsAgo, monthsAgo);
  // Asking again makes it count as wanted now. The next new file then clears away only the old
  // one.
  await keep('wanted');
  const newest = await keep('newest');
  const left = [wanted, newest].map((path) => dirname(path)).sort();
  expect((await readdir(folder)).map((name) => join(folder, name)).sort()).toEqual(left);
  await rm(folder, { recursive: true });
});
