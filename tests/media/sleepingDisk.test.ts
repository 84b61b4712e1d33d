import { execFileSync } from 'node:child_process';
import { closeSync, openSync } from 'node:fs';
import { mkdir, mkdtemp, open, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { askDisk } from '#desktop/host/mediaDisks';

test.runIf(process.platform !== 'win32')(
  'films on a disk that does not answer hold up neither a save nor the films of another',
  async () => {
    const folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
    const asleep = join(folder, 'asleep');
    await mkdir(asleep);
    // Who opens a pipe waits until somebody writes to it.
    const pipes = Array.from({ length: 20 }, (_, index) => join(asleep, `${index}.mp4`));
    execFileSync('mkfifo', pipes);
    const waiting = pipes.map((path) => askDisk(path, () => open(path)).then((file) => file.close()));

    const project = join(folder, 'talk.velloc.json');
    await writeFile(project, 'saved');
    expect(await readFile(project, 'utf8')).toBe('saved');
    expect((await askDisk(project, () => stat(project))).size).toBe(5);

    const writers = pipes.map((path) => openSync(path, 'r+'));
    await Promise.all(waiting);
    for (const writer of writers) closeSync(writer);
    await rm(folder, { recursive: true });
  },
);
