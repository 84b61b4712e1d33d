/*
 * Runs exports through the export runner with FFmpeg and checks what is written: frames, stream
 * lengths, file names, and the message when an export fails. Each test has a fresh temporary
 * folder for its output and for the files it damages or replaces. The pictures of the test films
 * carry numbers that can be read back, so a list of numbers tells which source frames were written
 * and in what order. Some tests put a shell script in FFmpeg's place through an environment
 * variable to bring about failures.
 */
import { copyFile, mkdir, mkdtemp, readdir, readFile, rm, truncate, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { drawnFrameName, makeDrawnFolder, writeDrawnFrames } from '#main/export/frameFolders';
import { parseLoudnormReport } from '#main/export/loudnorm';
import { bySteadyPath } from '#main/export/steadyPath';
import { runFfmpegPass } from '#main/ffmpeg/runFfmpegPass';
import { runFfprobe } from '#main/standIns/readable';
import { drawnPattern } from '#shared/export/drawnFrames';
import { frameReading } from '#shared/export/frameReading';
import type { ExportProgress, ExportSettings } from '#shared/types/exportJob';
import { type Clip, defaultTransform, type MediaAsset, makeTrack, type Project } from '#shared/types/project';
import { clip, madeOnce } from '../support/clips';
import { aClip, anAsset, aProject } from '../support/documents';
import { newExportRunner } from '../support/exportRunner';
import { runFfmpeg } from '../support/ffmpeg';
import { frameNumbers } from '../support/frameNumber';

let folder: string;
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
});
// Stubs of the environment are undone even when a test fails, so the next test does not run with a
// strange search path, temporary folder or FFmpeg.
afterEach(async () => {
  vi.unstubAllEnvs();
  await rm(folder, { recursive: true });
});

const SIZE = { width: 320, height: 180 };

/** A small edit with four seconds of the "film" to take clips from. */
async function smallProject(): Promise<Project> {
  const project = aProject();
  Object.assign(project.canvas, SIZE);
  const film = { id: 'film', path: await clip('h264'), ...SIZE, durationSec: 4 };
  project.assets.push(anAsset(film));
  return project;
}

/** Two seconds of the film, seen and heard. */
async function shortEdit(): Promise<Project> {
  const project = await smallProject();
  // At 30 frames a second, seconds 1 to 3 are frames 30 to 89 of the film.
  const film = { assetId: 'film', sourceInSec: 1, sourceOutSec: 3 };
  project.clips.push(aClip(film), aClip({ ...film, trackId: 'a1' }));
  return project;
}

async function withPhoto(path: string): Promise<Project> {
  const project = await shortEdit();
  const photo: MediaAsset = anAsset({ id: 'own photo', kind: 'image', path, ...SIZE, hasAudio: false });
  project.assets.push(photo);
  // The photo follows the film directly and fills the third second, which is frames 60 to 89 of
  // the output.
  project.clips.push(aClip({ assetId: photo.id, timelineStartSec: 2, sourceOutSec: 1 }));
  return project;
}

/**
 * `name` is taken from the test's folder and may contain a subfolder. A failed export comes back
 * as a result with a status and a message, so callers must look at `result.status`; nothing is
 * thrown for them to catch.
 */
async function run(project: Project, name: string, settings: Partial<ExportSettings> = {}) {
  const progress: ExportProgress[] = [];
  const wanted = { outputPath: join(folder, name), crf: 20, ...settings };
  const result = await newExportRunner().start(project, wanted, (step) => progress.push(step));
  return { result, progress };
}

/**
 * Lengths are kept by codec name, so comparing the whole record also shows that no stream of
 * another codec was written. Two streams of one codec would fall together.
 */
async function lengths(path: string): Promise<Record<string, number>> {
  const { streams = [] } = await runFfprobe(path);
  return Object.fromEntries(streams.map(({ codec_name, duration }) => [codec_name, Number(duration)]));
}

test('exports find FFmpeg where the search path is called "Path", as on Windows', async () => {
  // The value has to be read first, because the stub below takes `PATH` away.
  const { PATH } = process.env;
  vi.stubEnv('PATH', undefined);
  vi.stubEnv('Path', PATH);
  expect((await run(await shortEdit(), 'film.mp4')).result).toMatchObject({ status: 'done' });
});

test('a video gets pictures, sound and its captions beside it, and replaces nothing', async () => {
  const project = await shortEdit();
  const film = project.assets.find(({ id }) => id === 'film') as MediaAsset;
  film.captions = [{ startSec: 1.5, endSec: 2.5, text: 'Guten Tag' }];
  film.captionsLanguage = 'de';
  await writeFile(join(folder, 'talk.mp4'), 'an older video');
  // This file takes the number 1 although no video has it. Video and captions share one number, so
  // both move on to 2.
  await writeFile(join(folder, 'talk-1.en_US.srt'), 'the captions of another');

  const { result, progress } = await run(project, 'talk.mp4');

  const outputPath = join(folder, 'talk-2.mp4');
  const captionsPath = join(folder, 'talk-2.de_DE.srt');
  expect(result).toMatchObject({ status: 'done', outputPath, captionsPath });
  expect(await frameNumbers(outputPath)).toEqual(Array.from({ length: 60 }, (_, frame) => 30 + frame));
  expect(await lengths(outputPath)).toEqual({ h264: 2, aac: expect.closeTo(2, 1) });
  // The captions are timed in the film's seconds. The clip starts at second 1 of the film, so 1.5
  // to 2.5 becomes 0.5 to 1.5 in the export.
  expect(await readFile(captionsPath, 'utf8')).toBe('1\r\n00:00:00,500 --> 00:00:01,500\r\nGuten Tag\r\n');
  expect(await readFile(join(folder, 'talk.mp4'), 'utf8')).toBe('an older video');
  expect(progress.at(-1)).toMatchObject({ phase: 'write', totalSec: 2, fraction: expect.closeTo(1) });
  // The full list also shows that no partly written file stays behind.
  expect((await readdir(folder)).sort()).toEqual([
    ...['talk-1.en_US.srt', 'talk-2.de_DE.srt', 'talk-2.mp4', 'talk.mp4'],
  ]);
});

test.each([1, 2, 40])('an edit of %i frames has them all', async (count) => {
  const project = await smallProject();
  // Most such lengths have no exact binary value. A length that is rounded down on the way would
  // lose the last frame, and an edit of one frame would be empty.
  const film = { assetId: 'film', sourceOutSec: count / 30 };
  project.clips.push(aClip(film), aClip({ ...film, trackId: 'a1' }));
  const { result } = await run(project, 'short.mp4');
  expect(result.status).toBe('done');
  expect(await frameNumbers(result.outputPath)).toEqual(Array.from({ length: count }, (_, frame) => frame));
});

test('films of other shapes follow each other, also one that changes its size on the way', async () => {
  const project = await smallProject();
  const lying = await clip('transportStream', { sound: 'none', firstFrame: 1000 });
  const other = await clip('transportStream', { sound: 'none', width: 240, firstFrame: 1120 });
  // Transport streams can be joined byte by byte. The second begins at 1120, right after the 120
  // frames of the first, so the numbers run on while the width changes at second 4.
  const changing = await madeOnce('changing.ts', ['-i', `concat:${lying}|${other}`, '-c', 'copy']);
  const odd = { width: 270, height: 152, firstFrame: 2000 };
  project.assets.push(
    anAsset({ id: 'changing', path: changing, ...SIZE, durationSec: 8 }),
    anAsset({ id: 'odd', path: await clip('h264', odd), ...odd, durationSec: 4 }),
  );
  const fill = { transform: { ...defaultTransform(), fitMode: 'fill' as const } };
  // The clips give 30, 60 and 30 frames. The middle one reads seconds 3 to 5 and so crosses the
  // change of size halfway.
  project.clips.push(
    aClip({ assetId: 'film', sourceInSec: 3, sourceOutSec: 4, ...fill }),
    aClip({ assetId: 'changing', timelineStartSec: 1, sourceInSec: 3, sourceOutSec: 5, ...fill }),
    aClip({ assetId: 'odd', timelineStartSec: 3, sourceInSec: 1, sourceOutSec: 2, ...fill }),
  );
  const { result } = await run(project, 'talk.mp4');
  expect(result).toMatchObject({ status: 'done' });
  const numbers = await frameNumbers(result.outputPath);
  expect(numbers).toHaveLength(120);
  // Frame 45 is the 16th of the middle clip, which begins at 1090, hence 1105. The last clip
  // begins at 2030 and ends at 2059.
  expect([numbers[0], numbers[29], numbers[45], numbers[119]]).toEqual([90, 119, 1105, 2059]);
});

test('a name that is taken during the export is left alone', async () => {
  const project = await shortEdit();
  const target = join(folder, 'talk.mp4');
  // The name is still free when the export starts and is taken by the first report of progress, so
  // the runner has to look again before it gives the video its final name.
  const result = await newExportRunner().start(project, { outputPath: target, crf: 20 }, () => {
    void writeFile(target, 'from somebody else');
  });
  expect(result).toMatchObject({ status: 'done', outputPath: join(folder, 'talk-1.mp4') });
  expect(await readFile(target, 'utf8')).toBe('from somebody else');
});

test.each([
  ['mp3', 'mp3'],
  ['WAV', 'pcm_s16le'],
  ['m4a', 'aac'],
])('sound alone is written as %s', async (ending, codec) => {
  const { result } = await run(await shortEdit(), `talk.${ending}`, { audioOnly: true });
  expect(result.status).toBe('done');
  // MP3 and AAC store sound in blocks of a fixed number of samples, so a length need not be
  // exactly two seconds. One digit allows for 0.05 seconds either way.
  expect(await lengths(result.outputPath)).toEqual({ [codec]: expect.closeTo(2, 1) });
});

test('the mix is brought to its loudness target, and silence stays silent', async () => {
  const project = await shortEdit();
  // A quiet mix makes sure that the export has to raise the level to reach the target.
  for (const one of project.clips) one.volume = 0.1;
  const loud = await run(project, 'loud.wav', { audioOnly: true, loudnessLufs: -16 });
  expect(loud.progress.map(({ phase }) => phase)).toEqual(expect.arrayContaining(['loudness', 'write']));
  const measure = ['-i', loud.result.outputPath, '-af', 'loudnorm=print_format=json', '-f', 'null', '-'];
  const { errorText } = await runFfmpegPass(measure, {});
  // With no digits after the point, the measured loudness may be up to half a unit off.
  expect(parseLoudnormReport(errorText)?.inputI).toBeCloseTo(-16, 0);

  // This is 100 dB down, below the level at which loudness measurement counts a block at all.
  // There is no usable level to scale from, and the export must still finish.
  for (const one of project.clips) one.volume = 0.00001;
  const silent = await run(project, 'silent.wav', { audioOnly: true, loudnessLufs: -16 });
  expect(silent.result.status).toBe('done');
});

test('frames go to a folder, whatever it is called', async () => {
  // In an output path FFmpeg would read `%d` as the place for the frame number, so a folder of
  // this name must not reach it as part of a pattern.
  const { result } = await run(await shortEdit(), "50%d Off it's", { pngFrames: true, crf: 0 });
  expect(result).toMatchObject({ status: 'done', outputPath: join(folder, "50%d Off it's") });
  const names = (await readdir(result.outputPath)).sort();
  expect([names.length, names[0], names.at(-1)]).toEqual([60, 'frame_000001.png', 'frame_000060.png']);
  // File names count from 1 while the film is cut from frame 30, so file 60 shows frame 89.
  expect(await frameNumbers(await readFile(join(result.outputPath, 'frame_000060.png')))).toEqual([89]);
});

/** Short clips over a long one that shows between them: more pictures than are opened at once. */
async function crowdedEdit() {
  const project = await smallProject();
  project.assets.push(
    anAsset({ id: 'long', path: await clip('h264', { seconds: 10, firstFrame: 1000 }), ...SIZE }),
  );
  // Tracks are listed from top to bottom, so the place after `v1` puts the long film beneath the
  // short clips.
  project.tracks.splice(
    project.tracks.findIndex(({ id }) => id === 'v1') + 1,
    0,
    makeTrack('below', 'video', 2),
  );
  const long = { assetId: 'long', sourceOutSec: 10 };
  project.clips.push(aClip({ ...long, trackId: 'below' }), aClip({ ...long, trackId: 'a1' }));
  // Starts as if the long film were seen throughout. The loop then overwrites the places that a
  // short clip covers, so this becomes the expected list of numbers.
  const shown = Array.from({ length: 300 }, (_, frame) => 1000 + frame);
  for (let first = 0; first + 6 <= 300; first += 12) {
    // Jumps about in the film so that neighbouring clips never simply continue each other: 0, 84,
    // 68 and so on. The largest frame asked for stays below 105, within the film's 120.
    const from = (first * 7) % 100;
    project.clips.push(
      aClip({
        assetId: 'film',
        timelineStartSec: first / 30,
        sourceInSec: from / 30,
        sourceOutSec: (from + 6) / 30,
      }),
    );
    for (let frame = 0; frame < 6; frame += 1) shown[first + frame] = from + frame;
  }
  return { project, shown };
}

test('an edit with many cuts keeps every frame, and its sound runs on', async () => {
  const { project, shown } = await crowdedEdit();
  const { result, progress } = await run(project, 'many.mp4');
  expect(result.status).toBe('done');
  expect(await frameNumbers(result.outputPath)).toEqual(shown);
  expect(await lengths(result.outputPath)).toEqual({ h264: 10, aac: expect.closeTo(10, 1) });
  const fractions = progress.map(({ fraction }) => fraction);
  // `toSorted` gives a new array, so this compares the reports as they came with their ascending
  // order. Progress must not jump back when the export moves from one part to the next.
  expect(fractions).toEqual(fractions.toSorted((a, b) => a - b));
  expect(await readdir(folder)).toEqual(['many.mp4']);
});

describe('what runs on above many cuts shows every frame once', () => {
  // Makes the frames of a clip that the program draws, using pictures of a numbered film so that
  // each can be recognised in the result.
  const drawn = async (period: number) => {
    const dir = await makeDrawnFolder(0);
    const film = await clip('h264', { seconds: 10, firstFrame: 1000, sound: 'none' });
    await runFfmpeg(['-i', film, '-start_number', '0', join(dir, 'film%d.png')]);
    // Equal strings stand for equal pictures. With a period of 40, frame 45 has the same look as
    // frame 5.
    const looks = Array.from({ length: 300 }, (_, frame) => `${frame % period}`);
    const { read, loops } = frameReading(looks, period);
    // The frames to be read are numbered anew from 0 without gaps, while the picture behind each
    // is still found by its look.
    const copies = read.map((frame, at) =>
      copyFile(join(dir, `film${looks[frame]}.png`), join(dir, drawnFrameName(0, at))),
    );
    await Promise.all(copies);
    const frames = { pattern: drawnPattern(0), count: read.length, loops, x: 0, y: 0, w: 320, h: 180 };
    return { dir, layers: [{ clipId: 'above', frames }] };
  };

  test.each<[string, Partial<Clip>, speed: number, period?: number]>([
    ['a film', {}, 1],
    ['a film that begins between two frames', { timelineStartSec: 0.02 }, 1],
    ['a fast film', { sourceOutSec: 10, speed: 2 }, 2],
    ['a drawn clip', { assetId: 'light' }, 1, 300],
    ['a drawn clip that repeats', { assetId: 'light' }, 1, 40],
  ])('%s', async (_, changes, speed, period) => {
    const { project } = await crowdedEdit();
    project.assets.push(anAsset({ id: 'light', kind: 'image', highlight: true }));
    // The first track is the topmost, so this clip covers all the cuts for as long as it runs.
    project.tracks.unshift(makeTrack('above', 'video', 3));
    const above = aClip({ id: 'above', trackId: 'above', assetId: 'long', sourceOutSec: 10, ...changes });
    project.clips.push(above);
    // Only the drawn cases have a period. The others get no drawn frames and are read from the
    // long film.
    const { result } = await run(project, 'above.mp4', period ? { drawnFrames: await drawn(period) } : {});
    expect(result).toMatchObject({ status: 'done' });
    // A start at 0.02 seconds is 0.6 frames, so the clip is first seen in frame 1, and that frame
    // must show the clip's first picture.
    const first = Math.ceil(above.timelineStartSec * 30);
    const shown = (await frameNumbers(result.outputPath)).slice(first, 300 / speed);
    // At speed 2, output frame 10 must show 1020, and the ten seconds of film are over after 150
    // frames. With a period of 40, frame 45 shows 1005 again.
    expect(shown).toEqual(shown.map((_, frame) => 1000 + ((frame * speed) % (period ?? 300))));
  });
});

// Percent signs, quotes and line breaks have a meaning in FFmpeg's sequence patterns, filter
// graphs and file lists. The path must arrive there as plain text.
test.each(["my%20drawings/red%03d 'dress'.png", '%03d\nof spring/red.png'])(
  '%j is exported',
  async (name) => {
    const path = join(folder, name);
    await mkdir(dirname(path));
    await copyFile(await clip('png', { firstFrame: 500 }), path);
    const { result } = await run(await withPhoto(path), 'talk.mp4');
    expect(result.status).toBe('done');
    expect((await frameNumbers(result.outputPath)).slice(60)).toEqual(Array(30).fill(500));
  },
);

test('no letter in the name of the temporary folder hinders an export', async () => {
  const sticker = join(folder, 'sticker.gif');
  await runFfmpeg(['-f', 'lavfi', '-i', 'testsrc=s=320x180:r=5:d=1', sticker]);
  const photo = await clip('jpeg', { firstFrame: 500 });
  const temporary = join(folder, "it's 50%20d [off]: why?");
  await mkdir(temporary);
  // Node reads this variable at each call of `tmpdir()`, so it has to be set before the export
  // starts. The test's own folder was made earlier, and the odd one lies inside it and is removed
  // along with it.
  vi.stubEnv('TMPDIR', temporary);
  // A fully transparent picture, so that the burned captions go through the export without
  // covering the numbers that are read at the end.
  const blank = await runFfmpeg([
    ...['-f', 'lavfi', '-i', 'color=black@0:s=320x180,format=rgba', '-frames:v', '1'],
    ...['-f', 'image2pipe', '-c:v', 'png', 'pipe:1'],
  ]);
  const project = await withPhoto(photo);
  project.assets.push(anAsset({ id: 'sticker', kind: 'image', path: sticker, ...SIZE, hasAudio: false }));
  project.clips.push(aClip({ assetId: 'sticker', timelineStartSec: 3, sourceOutSec: 1 }));
  const burnedCaptions = { dir: await makeDrawnFolder(0), times: [{ startSec: 0, endSec: 1 }] };
  await writeDrawnFrames(burnedCaptions.dir, 0, 0, [blank, blank]);
  const { result } = await run(project, 'talk.mp4', { burnedCaptions });
  expect(result).toMatchObject({ status: 'done' });
  expect((await frameNumbers(result.outputPath)).slice(60, 90)).toEqual(Array(30).fill(500));
});

test('a damaged or missing file is named before anything is written', async () => {
  const path = join(folder, 'half.png');
  await copyFile(await clip('png'), path);
  // The start of the PNG stays whole, so the file still looks like a picture and fails only when
  // its data is read.
  await truncate(path, 2000);
  const damaged = await run(await withPhoto(path), 'talk.mp4');
  expect(damaged.result).toMatchObject({ status: 'failed', message: expect.stringContaining('half.png') });

  const missing = await run(await withPhoto(join(folder, 'gone.png')), 'talk.mp4');
  expect(missing.result).toMatchObject({ status: 'failed', message: expect.stringContaining('gone.png') });

  const song = join(folder, 'song.wav');
  const bytes = await readFile(await clip('wav'));
  // The two bytes that follow the mark and length of the `fmt ` chunk name the codec. The rest of
  // the file stays a proper WAV, so the fault shows up only at decoding.
  bytes.writeUInt16LE(0x1234, bytes.indexOf('fmt ') + 8);
  await writeFile(song, bytes);
  const project = await shortEdit();
  project.assets.push(anAsset({ id: 'song', kind: 'audio', path: song, hasVideo: false }));
  project.clips.push(aClip({ assetId: 'song', trackId: 'a1', timelineStartSec: 2, sourceOutSec: 1 }));
  const strange = await run(project, 'talk.mp4');
  const why = expect.stringMatching(/^The sound of song.wav cannot be read: Decod(er|ing) /);
  expect(strange.result).toMatchObject({ status: 'failed', message: why });

  const film = join(folder, 'film.mp4');
  // Latin-1 maps each byte to one character and back, so the binary file survives as a string. The
  // new codec name has the same length, which leaves all sizes and offsets in the MP4 correct.
  const content = await readFile(await clip('h264'), 'latin1');
  await writeFile(film, content.replaceAll('avc1', 'zzzz'), 'latin1');
  const filmEdit = aProject([aClip()]);
  Object.assign(filmEdit.assets[0] as MediaAsset, { path: film });
  const strangeFilm = await run(filmEdit, 'talk.mp4');
  const whyFilm = expect.stringMatching(/^The picture of film.mp4 cannot be read: Decod(er|ing) /);
  expect(strangeFilm.result).toMatchObject({ status: 'failed', message: whyFilm });
  // Just the inputs are left: none of the four attempts has made an output file or left a part of
  // one.
  expect((await readdir(folder)).sort()).toEqual(['film.mp4', 'half.png', 'song.wav']);
});

test('an empty timeline and a folder that is gone are refused', async () => {
  expect((await run(aProject(), 'talk.mp4')).result).toMatchObject({
    status: 'failed',
    message: 'The timeline is empty.',
  });
  const gone = await run(await shortEdit(), 'gone/talk.mp4');
  expect(gone.result).toMatchObject({
    status: 'failed',
    message: `There is no folder ${join(folder, 'gone')}.`,
  });
  expect(await readdir(folder)).toEqual([]);
});

/** Stands in for FFmpeg when it writes a file: `lines` see its arguments. */
async function standIn(lines: string): Promise<void> {
  const path = join(folder, 'ffmpeg.sh');
  // Calls without `faststart`, an option for writing MP4 files, go straight on to the real FFmpeg.
  // Only the call that writes the video reaches `lines`, so measuring and decoding work as usual.
  const isWriting = 'case "$*" in *faststart*) ;; *) exec ffmpeg "$@";; esac';
  await writeFile(path, `#!/bin/bash\n${isWriting}\n${lines}\n`, { mode: 0o755 });
  vi.stubEnv('VELLOC_FFMPEG', path);
}

test('a stick that is pulled while frames are written there is told of', async () => {
  const stick = join(folder, 'stick');
  await mkdir(stick);
  const path = join(folder, 'ffmpeg.sh');
  // Frames are written without the option that `standIn` looks for, so this script picks out the
  // call by the file names. It removes the folder and fails, and the message must name the missing
  // folder instead of FFmpeg's exit.
  const pull = `case "$*" in *frame_*) rm -r "${stick}"; exit 1;; esac`;
  await writeFile(path, `#!/bin/bash\n${pull}\nexec ffmpeg "$@"\n`, { mode: 0o755 });
  vi.stubEnv('VELLOC_FFMPEG', path);
  const { result } = await run(await shortEdit(), 'stick/frames', { pngFrames: true });
  expect(result).toMatchObject({ status: 'failed', message: `There is no folder ${stick}.` });
});

test('FFmpeg ending well with too little written is a failure, and so is a full disk', async () => {
  const project = await shortEdit();
  // In the first case both streams end at 0.4 seconds. In the second the sound is complete but
  // there is no picture at all, which counts as 0 seconds written.
  for (const [inputs, writtenSec] of [
    ['-f lavfi -i color=d=0.4 -f lavfi -i sine=d=0.4', 0.4],
    ['-f lavfi -i sine=d=2', 0],
  ]) {
    // `shift` drops every argument but the last, the output path, which becomes `$1`. FFmpeg then
    // writes a proper file and ends with success, so only its length can give the failure away.
    await standIn(`shift $(($# - 1)); exec ffmpeg -v error -y ${inputs} "$1"`);
    const short = await run(project, 'talk.mp4');
    expect(short.result).toMatchObject({
      status: 'failed',
      message: `Only ${writtenSec} of 2 seconds were written: ffmpeg stopped without saying why.`,
    });
  }

  // Bash counts this limit in blocks of 1024 bytes, so a file can grow to 20 KiB. Ignoring the
  // signal carries over to FFmpeg, which then sees a failed write and can report it; otherwise the
  // signal would end it without a word.
  await standIn('trap "" XFSZ; ulimit -f 20; exec ffmpeg "$@"');
  const full = await run(project, 'talk.mp4');
  expect(full.result).toMatchObject({ status: 'failed', message: expect.stringContaining('File too large') });
  // The user knows nothing of the file that is filled first.
  expect(full.result.message).not.toContain('velloc-part');
  await standIn('echo "Error writing trailer of $PWD/a.mp4: No space left on device" >&2; exit 1');
  expect((await run(project, 'talk.mp4')).result.message).toBe('The disk is full.');
  expect(await readdir(folder)).toEqual(['ffmpeg.sh']);
});

test.runIf(process.platform === 'linux')(
  "a link that others put in the video's place while it is written leads to no other film",
  async () => {
    const film = join(folder, 'holiday.mp4');
    await writeFile(film, 'a film');
    const part = join(folder, 'talk.velloc-part.mp4');
    // The part file is moved off and a link to the film takes its name before FFmpeg starts.
    // Opening that name afresh would write over the film, so the export has to notice the exchange
    // and fail.
    await standIn(`mv "${part}" "${folder}/away"; ln -s "${film}" "${part}"; exec ffmpeg "$@"`);
    const { result } = await run(await shortEdit(), 'talk.mp4');
    expect(result).toMatchObject({ status: 'failed', message: expect.stringContaining('in its place') });
    expect(await readFile(film, 'utf8')).toBe('a film');
  },
);

test('where no link can be made an export is written by its own path', async () => {
  const part = join(folder, 'talk.velloc-part.mp4');
  await writeFile(part, '');
  // The folder `none` does not exist, so no link can be made in it, and the callback must get a
  // path that still leads to the part file.
  await bySteadyPath(part, join(folder, 'none'), (path) => writeFile(path, 'a film'));
  expect(await readFile(part, 'utf8')).toBe('a film');
});

test('a name that the disk cannot hold is refused before anything is written', async () => {
  // If the export got as far as writing, it would fail with this text and not with the message
  // about the name.
  await standIn('echo "Nothing was to be written." >&2; exit 1');
  // The name has 280 letters and its ending, while common file systems allow 255 for one name. The
  // empty progress shows that the refusal comes before any work.
  const { result, progress } = await run(await shortEdit(), `${'long'.repeat(70)}.mp4`);
  expect(result.message).toBe('This name is too long for the disk. Choose a shorter one.');
  expect(progress).toEqual([]);
});

test('captions are burned in at their times, also when the edit is written in parts', async () => {
  const { project } = await crowdedEdit();
  const png = (color: string) =>
    runFfmpeg([
      ...['-f', 'lavfi', '-i', `color=${color}:s=320x180,format=rgba`, '-frames:v', '1'],
      ...['-f', 'image2pipe', '-c:v', 'png', 'pipe:1'],
    ]);
  const [red, blank] = [await png('red'), await png('black@0')];
  const dir = await makeDrawnFolder(0);
  // The first picture is for the time without a caption, and one follows for each entry of
  // `times`. The list is therefore always one longer than the times.
  await writeDrawnFrames(dir, 0, 0, [blank, red, red]);
  const times = [
    { startSec: 3.1, endSec: 5 },
    { startSec: 5, endSec: 8.01 },
  ];
  const { result } = await run(project, 'burned.mp4', { burnedCaptions: { dir, times } });
  // Each frame is shrunk to a single pixel of three bytes, its mean colour, so the first byte of
  // each three tells whether the red picture covers it.
  const pixels = await runFfmpeg([
    ...['-i', result.outputPath, '-vf', 'scale=1:1,format=rgb24', '-f', 'rawvideo', 'pipe:1'],
  ]);
  const isRed = Array.from({ length: pixels.length / 3 }, (_, frame) => (pixels[frame * 3] as number) > 230);
  // Second 3.1 is frame 93. Frame 240 is shown at 8.0, just before the end at 8.01, and is the
  // last. From 93 to 240 are 148 frames, so there is no gap at second 5, where one caption follows
  // the other.
  expect([isRed.indexOf(true), isRed.lastIndexOf(true), isRed.filter(Boolean).length]).toEqual([
    93, 240, 148,
  ]);
  // The export takes over the folder of drawn captions and removes it when it is done, so a caller
  // cannot use it for a second run.
  await expect(readdir(dir)).rejects.toThrow('ENOENT');
});
