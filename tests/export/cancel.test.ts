/*
 * Cancels, closes and kills exports at various moments and checks what stays on disk. The first
 * tests use an export runner within this process; the later ones start the whole program and end
 * it while it writes. An export leaves traces in two places: a part file beside the wanted output,
 * and working folders in the system's temporary folder that carry the process id in their names.
 * The edits are made long enough that there is time to step in before the writing is done.
 */
import { once } from 'node:events';
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { makeDrawnFolder } from '#main/export/frameFolders';
import type { ExportProgress, ExportSettings } from '#shared/types/exportJob';
import type { Project } from '#shared/types/project';
import { clip } from '../support/clips';
import { aClip, anAsset, aProject } from '../support/documents';
import { newExportRunner } from '../support/exportRunner';
import { startProgram } from '../support/program';
import { vellocOf } from '../support/vellocOf';

let folder: string;
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
});
afterEach(() => rm(folder, { recursive: true }));

/** Takes a second or more to write. */
async function longEdit(clips: number): Promise<Project> {
  const project = aProject();
  Object.assign(project.canvas, { width: 540, height: 960 });
  const path = await clip('h264', { seconds: 20 });
  project.assets.push(anAsset({ id: 'film', path, width: 320, height: 180, durationSec: 20 }));
  // The film's 20 seconds are shared out evenly, each piece once as picture and once as sound.
  // With 40 clips a piece is 0.5 s long, and the one at index 1 plays 0.5 to 1 of the source at
  // 0.5 on the timeline.
  const sec = 20 / clips;
  for (let at = 0; at < clips; at += 1) {
    const stretch = { timelineStartSec: at * sec, sourceInSec: at * sec, sourceOutSec: (at + 1) * sec };
    project.clips.push(aClip({ assetId: 'film', ...stretch }));
    project.clips.push(aClip({ assetId: 'film', trackId: 'a1', ...stretch }));
  }
  return project;
}

/**
 * The process id in the name keeps out folders of other programs that run at the same time, and
 * also the folder that this test made itself.
 */
function exportFolders(processId: number | undefined): Promise<string[]> {
  return readdir(tmpdir()).then((names) =>
    names.filter((name) => name.startsWith('velloc-') && name.includes(`-${processId}-`)),
  );
}

/**
 * Tells from the progress whether it is time to cancel. A null in its place below means at once,
 * without waiting for any progress.
 */
type Moment = (progress: ExportProgress) => boolean;
const whileWriting: Moment = ({ phase }) => phase === 'write';

test.each<[string, number, Partial<ExportSettings>, Moment | null]>([
  ['before anything runs', 1, {}, null],
  ['while the loudness is measured', 1, { loudnessLufs: -14 }, ({ phase }) => phase === 'loudness'],
  ['while the video is written', 1, {}, whileWriting],
  ['while its second part is written', 40, {}, ({ fraction }) => fraction > 0.55],
  ['while frames are written', 1, { pngFrames: true }, whileWriting],
])('a cancel %s leaves nothing behind', async (_, clips, settings, moment) => {
  const project = await longEdit(clips);
  const runner = newExportRunner();
  const wanted = { outputPath: join(folder, 'talk.mp4'), crf: 20, ...settings };
  const result = runner.start(project, wanted, (progress) => {
    // Progress may be reported again after this, so `cancel` has to bear being called more than
    // once.
    if (moment?.(progress)) runner.cancel();
  });
  // Runs in the same turn as `start`, with no await between them, so the export has hardly begun.
  if (!moment) runner.cancel();
  expect(await result).toMatchObject({ status: 'canceled', outputPath: wanted.outputPath });
  expect(await readdir(folder)).toEqual([]);
  expect(await exportFolders(process.pid)).toEqual([]);
  expect(runner.busy).toBe(false);
});

test('a second export is refused, and takes its drawn frames with it', async () => {
  const project = await longEdit(1);
  const runner = newExportRunner();
  const settings = { outputPath: join(folder, 'talk.mp4'), crf: 20 };
  const first = runner.start(project, settings, () => {});
  // Made while the first export runs. With the second start the folder is handed over, so even a
  // refused export has to remove it; ENOENT shows that the folder itself is gone and not just
  // empty.
  const dir = await makeDrawnFolder(0);
  const second = await runner.start(project, { ...settings, drawnFrames: { dir, layers: [] } }, () => {});
  expect(second).toMatchObject({ status: 'failed', message: 'An export is already running.' });
  await expect(readdir(dir)).rejects.toThrow('ENOENT');
  runner.cancel();
  expect((await first).status).toBe('canceled');
});

/**
 * Returns once the part file exists and is noted in the data folder, so that a test can end the
 * program at a point where there is something to clean up.
 */
async function exportInProgram() {
  const program = await startProgram();
  const project = await longEdit(1);
  const settings = { outputPath: join(folder, 'talk.mp4'), crf: 20 };
  // The answer never arrives: the page is gone by then.
  void vellocOf(program.page)
    .exportStart(project, settings)
    .catch(() => {});
  await vi.waitFor(async () => expect(await readdir(folder)).toEqual(['talk.velloc-part.mp4']), 10_000);
  // It is noted for the next start just after it was made.
  const notes = join(program.dataFolder, 'unfinished');
  // A note can vanish between listing and reading; it then counts as empty, and the wait goes on.
  const noted = async () =>
    Promise.all((await readdir(notes)).map((name) => readFile(join(notes, name), 'utf8').catch(() => '')));
  // The closing quote belongs to what is looked for: a note that is only half written doesn't
  // match yet.
  await vi.waitFor(async () => expect(`${await noted()}`).toContain('talk.velloc-part.mp4"'), 10_000);
  // Listening for the exit starts here, before the caller ends the program, as an exit that came
  // earlier would be missed. The promise is wrapped in an object, since returning it alone would
  // make the caller wait for it.
  return { program, ended: once(program.process, 'exit') };
}

test('closing the window during an export ends the program when the file is written', async () => {
  const { program, ended } = await exportInProgram();
  await using _program = program;
  void vellocOf(program.page)
    .confirmClose()
    .catch(() => {});
  // Exit code 0 and no signal: the program ended by itself, after the part file had become the
  // finished one.
  expect(await ended).toEqual([0, null]);
  expect(await readdir(folder)).toEqual(['talk.mp4']);
});

test('what an export has left that was cut off is gone after the next start', async () => {
  const { program, ended } = await exportInProgram();
  // SIGKILL can't be caught, so the program gets no chance to tidy up and the part file stays. The
  // next start on the same data folder has to do it, going by the notes.
  program.process.kill('SIGKILL');
  await ended;
  expect(await readdir(folder)).toEqual(['talk.velloc-part.mp4']);
  await using _next = await startProgram({ VELLOC_DATA_DIR: program.dataFolder });
  await expect.poll(() => readdir(folder)).toEqual([]);
  await expect.poll(() => exportFolders(program.process.pid)).toEqual([]);
  await program.stop();
});

test('an export that is ended by force leaves nothing behind', async () => {
  const { program, ended } = await exportInProgram();
  await using _program = program;
  // SIGTERM can be handled, so here the program itself has to clean up. While it hasn't ended, the
  // race below gives undefined after 300 ms and another signal is sent; the exit gives an array,
  // which ends the loop.
  program.process.kill('SIGTERM');
  // A busy program may take two signals for one.
  while (!(await Promise.race([ended, setTimeout(300)]))) program.process.kill('SIGINT');
  expect(await ended).toEqual([0, null]);
  expect(await readdir(folder)).toEqual([]);
  expect(await exportFolders(program.process.pid)).toEqual([]);
});
