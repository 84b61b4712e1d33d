/*
 * Checks that reads which never return do not hold up the rest of the process. Named pipes play
 * the films on a disk that does not answer: opening one blocks until a writer comes. While forty
 * such requests wait in two folders, a normal film is asked for, a project saved and a recording
 * finished. At the end the pipes get writers, so that every waiting request can complete.
 */
import { execFileSync } from 'node:child_process';
import { closeSync, openSync } from 'node:fs';
import { mkdir, mkdtemp, open, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { askDisk } from '#desktop/host/mediaDisks';
import { Recordings } from '#main/capture/recordings';
import { requireFolder } from '#main/files/exists';
import { writeWholeFile } from '#main/files/partFile';
import { runFfmpeg } from '../support/ffmpeg';

test.runIf(process.platform !== 'win32')(
  'films on a disk that does not answer hold up neither a save, nor a recording, nor the films of another',
  async () => {
    const folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
    const pipes: string[] = [];
    const waiting: Promise<void>[] = [];
    // Who opens a pipe waits until somebody writes to it.
    const openPipesIn = async (name: string) => {
      await mkdir(join(folder, name));
      // Node works on files with four threads unless told otherwise, so twenty blocked opens would
      // take them all if nothing held them back.
      const added = Array.from({ length: 20 }, (_, index) => join(folder, name, `${index}.mp4`));
      execFileSync('mkfifo', added);
      pipes.push(...added);
      waiting.push(...added.map((path) => askDisk(path, () => open(path)).then((file) => file.close())));
    };

    await openPipesIn('monday');
    const film = join(folder, 'film.mp4');
    await writeFile(film, 'a film');
    expect((await askDisk(film, () => stat(film))).size).toBe(6);

    await openPipesIn('tuesday');
    const project = join(folder, 'talk.velloc.json');
    await requireFolder(folder);
    await writeWholeFile(project, 'saved');
    expect(await readFile(project, 'utf8')).toBe('saved');

    // Whatever is looked up under the home folder now ends up in the test's folder, which is
    // deleted at the end.
    vi.stubEnv('HOME', folder);
    vi.stubEnv('XDG_CONFIG_HOME', '');
    const recordings = new Recordings(join(folder, 'notes'));
    const rawPath = await recordings.open('voice', '1');
    // One second of a tone, as a whole WebM file in a single piece.
    await recordings.append(rawPath, await runFfmpeg(['-f', 'lavfi', '-i', 'sine=d=1', '-f', 'webm', '-']));
    expect(await recordings.finish(rawPath, 0, rawPath)).toMatch(/1\.webm$/);
    vi.unstubAllEnvs();

    // Opened for reading and writing, a pipe does not wait for the other side, even if its reader
    // is still queued. The writers stay open until all have been served, as a late reader would
    // otherwise block again.
    const writers = pipes.map((path) => openSync(path, 'r+'));
    await Promise.all(waiting);
    for (const writer of writers) closeSync(writer);
    await rm(folder, { recursive: true });
  },
);
