/*
 * Puts real films made by FFmpeg through Recordings, in a home folder that lasts for one test. A
 * recording is opened, appended to and finished; meanwhile a note in the notes folder holds the
 * path of its raw file. Tests play a run that broke off by writing such a note or renaming one to
 * LOST_NOTE, and finishLost() then has to recover the file or leave it alone. What counts is which
 * files are left, for the user's own must never be touched.
 */
import { randomUUID } from 'node:crypto';
import { appendFile, mkdir, mkdtemp, open, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Recordings } from '#main/capture/recordings';
import { measureTimes } from '#main/media/measure';
import { runFfmpeg } from '../support/ffmpeg';

let home: string;
let recordings: Recordings;

beforeEach(async () => {
  home = await mkdtemp(join(tmpdir(), 'velloc-test-recordings-'));
  // Moves the home folder, so that Videos/Sorvane lies in the temporary one and not in the user's.
  vi.stubEnv('HOME', home);
  vi.stubEnv('XDG_CONFIG_HOME', '');
  recordings = new Recordings(join(home, 'notes'));
});

afterEach(async () => {
  vi.unstubAllEnvs();
  await rm(home, { recursive: true });
});

/** The note of a run that has ended, although another program has its process id by now. */
const LOST_NOTE = `1 ${process.pid} ${randomUUID()}`;

/** Half a second of pictures, as a recorder gives them. */
function film(codec = 'libvpx', format = 'webm'): Promise<Buffer> {
  // Five pictures, 100 ms apart. Without B-frames the packets lie in the order in which they are
  // shown.
  const source = ['-f', 'lavfi', '-i', 'testsrc=size=64x64:rate=10:duration=0.5'];
  return runFfmpeg([...source, '-c:v', codec, '-bf', '0', '-f', format, '-']);
}

test.each([
  ['libvpx', 'webm', 'Camera 20261110-194426.webm'],
  ['libx264', 'matroska', 'Camera 20261110-194426.mp4'],
])(
  'a camera that began late (%s) is in step with the voice from its second picture on',
  async (codec, format, name) => {
    const rawPath = await recordings.open('camera', '20261110-194426');
    await recordings.append(rawPath, await film(codec, format));
    const path = await recordings.finish(rawPath, 70);
    expect(basename(path)).toBe(name);
    // framecrc lists the packets without decoding them; the third column is the time at which each
    // is shown.
    const packets = String(await runFfmpeg(['-i', path, '-c', 'copy', '-f', 'framecrc', '-']));
    const timesMs = [...packets.matchAll(/^0, +\d+, +(\d+),/gm)].map(([, time]) => Number(time));
    // The camera began 70 ms late. The first picture is held from 0 and the others move back by
    // 70, so 100 becomes 170.
    expect(timesMs).toEqual([0, 170, 270, 370, 470]);
  },
);

test('pictures keep to the clock of the sound card, which gives a little more than a second of sound in one', async () => {
  const tone = ['-f', 'lavfi', '-i', 'sine=duration=120', '-c:a', 'libopus', '-frame_duration', '60'];
  const pictures = ['-f', 'lavfi', '-i', 'testsrc=size=64x48:rate=1:duration=120'];
  // Times in milliseconds: at one picture a second they would be whole seconds, and the factor
  // below would be lost in rounding.
  const slides = [...pictures, '-c:v', 'libvpx', '-enc_time_base', '1:1000'];
  // Both files claim 119.88 s for 120 s of sound.
  const early = ['-bsf', 'setts=ts=TS*0.999', '-f', 'webm', '-'];
  const [voice, screen] = [await recordings.open('voice', '1'), await recordings.open('screen', '1')];
  await recordings.append(voice, await runFfmpeg([...tone, ...early]));
  await recordings.append(screen, await runFfmpeg([...slides, ...early]));
  // The screen is finished first, while the raw voice that it is measured by is still there.
  const paths = [await recordings.finish(screen, 0, voice), await recordings.finish(voice, 0, voice)];
  const [shown, heard] = await Promise.all(paths.map(measureTimes));
  // Pictures left at their own times would end about 0.12 s before the sound, which is more than
  // is allowed here.
  expect(Math.abs((shown?.endSec ?? 0) - (heard?.endSec ?? 0))).toBeLessThan(0.08);
});

test('a note that was cut off leaves the folder alone whose name is left of it', async () => {
  const folder = join(home, 'Videos/Sorvane');
  await mkdir(folder, { recursive: true });
  await mkdir(join(home, 'notes'));
  // The path ends at the folder, as if the file name had not been written any more. Taken at its
  // word, the note would have the whole folder handled as a recording.
  await writeFile(join(home, 'notes', LOST_NOTE), folder);
  expect(await recordings.finishLost()).toEqual([]);
  expect(await readdir(join(home, 'Videos'))).toEqual(['Sorvane']);
  expect(await readdir(join(home, 'notes'))).toEqual([]);
});

test.each([
  ['a film', film],
  ['what FFmpeg can not copy', async () => Buffer.from('no film')],
])(
  'what is recovered lies beside the file that the user has made of it meanwhile: %s',
  async (_, content) => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    const videos = join(home, 'Videos/Sorvane');
    const name = 'Voice 20261110-194426';
    for (const folder of [videos, join(home, 'notes')]) await mkdir(folder, { recursive: true });
    await writeFile(join(videos, `${name}.raw.webm`), await content());
    await writeFile(join(home, 'notes', LOST_NOTE), join(videos, `${name}.raw.webm`));
    await writeFile(join(videos, `${name}.webm`), 'cut by hand');
    // The name without .raw is taken by the user's file, so the recovered one gets -1.
    expect(await recordings.finishLost()).toEqual([join(videos, `${name}-1.webm`)]);
    expect(await readFile(join(videos, `${name}.webm`), 'utf8')).toBe('cut by hand');
    // The raw file is gone in both cases, even where FFmpeg could not copy it and its bytes were
    // kept as they were.
    expect(await readdir(videos)).toHaveLength(2);
  },
);

test("files of the user's that lie among the notes stay", async () => {
  const notes = join(home, 'notes');
  await mkdir(notes);
  const names = ['1-take.txt', 'Scene 1.mp4'];
  // Each holds the path of a real raw film. If one were taken for a note, that film would be
  // finished and its name changed.
  for (const name of names) await writeFile(join(notes, name), join(home, 'Scene 2.raw.webm'));
  await writeFile(join(home, 'Scene 2.raw.webm'), await film());
  expect(await recordings.finishLost()).toEqual([]);
  expect((await readdir(notes)).sort()).toEqual(names);
  expect(await readdir(home)).toContain('Scene 2.raw.webm');
});

test.each([
  ['', (name: string) => name],
  [' of an earlier version', () => `${process.pid}-${randomUUID()}`],
  [' whose process can not be seen from here', () => LOST_NOTE],
])('what another running copy%s records is left alone', async (_, noted) => {
  const notes = join(home, 'notes');
  const rawPath = await recordings.open('camera', '20261110-194426');
  await recordings.append(rawPath, await film());
  const [note = ''] = await readdir(notes);
  await rename(join(notes, note), join(notes, noted(note)));
  // In the last case the note looks just like that of a run that has ended. Only the growing file
  // shows that someone still records, so it grows each second while finishLost() looks.
  const goesOn = setInterval(() => void appendFile(rawPath, '\0'), 1000);
  expect(await new Recordings(notes).finishLost()).toEqual([]);
  clearInterval(goesOn);
  expect(await recordings.finish(rawPath)).toBe(rawPath.replace('.raw', ''));
});

test('a recording whose disk was unplugged is finished once that is back', async () => {
  const notes = join(home, 'notes');
  const rawPath = await recordings.open('camera', '20261110-194426');
  await recordings.append(rawPath, await film());
  // The folder in which a disk shows is often there without it.
  const disk = join(home, 'disk');
  // The file is gone but its folder is still there, so the folder alone does not prove that the
  // disk is back.
  await rename(rawPath, disk);
  await expect(recordings.finish(rawPath)).rejects.toThrow('its disk has gone');

  const [note = ''] = await readdir(notes);
  // Under its own name the note belongs to this running process and would be left alone.
  await rename(join(notes, note), join(notes, LOST_NOTE));
  // Nothing can be finished yet, but the note has to stay, or the file could not be found once it
  // is back.
  expect(await recordings.finishLost()).toEqual([]);
  await rename(disk, rawPath);
  expect(await recordings.finishLost()).toEqual([rawPath.replace('.raw', '')]);
  expect(await readdir(notes)).toEqual([]);
});

test('a recording ends with its disk, although the system still takes whatever comes', async () => {
  // Opened only to get at the prototype that file handles share, so that the spy also reaches
  // those that Recordings opens.
  await using anyFile = await open(join(home, 'any'), 'w');
  const rawPath = await recordings.open('camera', '20261110-194426');
  const gone = Object.assign(new Error('EIO: i/o error, fdatasync'), { code: 'EIO' });
  const sync = vi.spyOn(Object.getPrototypeOf(anyFile), 'datasync').mockRejectedValue(gone);
  // The first append still succeeds although its sync fails; the failure comes out at the next one
  // and again at finish.
  await recordings.append(rawPath, await film());
  await expect(recordings.append(rawPath, await film())).rejects.toThrow('its disk has gone');
  await expect(recordings.finish(rawPath)).rejects.toThrow('its disk has gone');
  // The note is kept, so that a later run can still recover the recording.
  expect(await readdir(join(home, 'notes'))).toHaveLength(1);
  // The hooks of these tests do not restore mocks, and this one would fail the syncs of whatever
  // test comes after.
  sync.mockRestore();
});
