/*
 * Renders small edits through FFmpeg and compares the decoded pixels, or the frame numbers drawn
 * into test films, with what the edit asks for. Test material comes from FFmpeg's own generators
 * or from support helpers; `edit` turns it into a project, an export plan is built from that, and
 * the rendered video comes back as raw bytes. Expected values are either worked out in the test or
 * taken from the shared timing and placement functions, so those tests hold the export to the same
 * arithmetic. The tests share one temporary folder, and many run concurrently, so file names must
 * not clash.
 */
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { readyPlan } from '#main/export/readyPlan';
import { probeMedia } from '#main/media/probe';
import { type PlacedRect, placeSource } from '#shared/compose/placeSource';
import { buildExportPlan } from '#shared/export/exportPlan';
import { eventTransform, opacityAtOffset } from '#shared/lines/placementLines';
import { clipEndSec } from '#shared/speed/clipTime';
import { playedSourceAt } from '#shared/speed/sampledSpeed';
import type { ReadyPlan } from '#shared/types/exportPlan';
import { type Clip, defaultTransform, type MediaAsset, type Project } from '#shared/types/project';
import { INTO_PICTURE_SEC } from '#shared/types/timing';
import { defaultTitle } from '#shared/types/title';
import { clip as media } from '../support/clips';
import { aClip, anAsset, anEvent, aProject } from '../support/documents';
import { runFfmpeg } from '../support/ffmpeg';
import { frameNumbers } from '../support/frameNumber';
import { usualFiles } from '../support/usualFiles';
import { renderPicture } from './render';

// FFmpeg itself runs the graphs here, and its pictures are held against what the edit says.

let folder: string;
// The folder must exist before a test or a nested `beforeAll` joins a path to it; the outer hook
// runs first.
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
});
afterAll(() => rm(folder, { recursive: true }));

/**
 * FFV1 loses nothing, so a difference in the pixels comes from the graph and not from an encoder.
 * NUT can be written to a pipe, which cannot be rewound as an MP4 normally requires.
 */
const LOSSLESS = ['-c:v', 'ffv1', '-f', 'nut', 'pipe:1'];
const STILL = { kind: 'image', fps: null, hasAudio: false } as const;

/**
 * Lays the clips end to end unless one brings its own `timelineStartSec`. Changes are spread last
 * in both the asset and the clips, so a test can give the asset a size unlike the canvas, or point
 * a clip to a second asset that it adds afterwards.
 */
function edit(width: number, height: number, asset: Partial<MediaAsset>, clips: Partial<Clip>[]): Project {
  const project = aProject();
  project.canvas = { ...project.canvas, width, height };
  project.assets.push(anAsset({ id: 'media', width, height, ...asset }));
  let atSec = 0;
  for (const changes of clips) {
    const clip = aClip({ assetId: 'media', timelineStartSec: atSec, ...changes });
    project.clips.push(clip);
    // Taken from the finished clip rather than from `changes`, so defaults count as well. Two
    // clips that last 1 s each begin at 0 and 1.
    atSec = clipEndSec(clip);
  }
  return project;
}

/** Every frame as rows of RGB pixels, read as players read HD video. */
async function pixels(project: Project): Promise<Buffer> {
  // Nothing keeps the controller, so this signal is never aborted; it is there because `readyPlan`
  // takes one.
  const { signal } = new AbortController();
  // A new folder for each call keeps the copies of concurrent tests apart.
  const copies = await mkdtemp(join(folder, 'copies-'));
  return await planPixels(await readyPlan(buildExportPlan(project), copies, signal), copies);
}

/**
 * Works in two passes: the plan is rendered without loss, then a second FFmpeg turns that video
 * into bare RGB bytes. The byte of a channel lies at ((frame * height + y) * width + x) * 3 +
 * channel, which the index sums in the tests rely on.
 */
async function planPixels(plan: ReadyPlan, workingFolder = folder): Promise<Buffer> {
  const video = await renderPicture(plan, LOSSLESS, { workingFolder });
  // The matrix is named so that FFmpeg does not choose one itself for these tiny pictures. Exact
  // rounding and full chroma keep the conversion from adding errors that the narrow tolerances
  // below would count against the export.
  const exactly = 'scale=in_color_matrix=bt709:flags=accurate_rnd+full_chroma_int,format=rgb24';
  return await runFfmpeg(['-i', 'pipe:0', '-vf', exactly, '-f', 'rawvideo', 'pipe:1'], video);
}

/**
 * `-y` lets a name be drawn twice, as `brightness` does within one test; without it FFmpeg would
 * refuse to replace the file. Concurrent tests still need different names.
 */
async function picture(name: string, source: string): Promise<string> {
  const path = join(folder, name);
  await runFfmpeg(['-y', '-f', 'lavfi', '-i', source, '-frames:v', '1', path]);
  return path;
}

// The left half is red and the right half blue. A quarter turn clockwise brings the left side to
// the top, so the first pixel must be red and the last one blue.
test('a photo stands upright though other notes of its camera are damaged', async () => {
  const path = await picture('upright.jpg', 'color=blue:s=64x32,drawbox=w=32:color=red:t=fill');
  const file = await readFile(path);
  // The maker's name would lie far behind the end; the turn is a quarter clockwise.
  const notes =
    '4d4d002a00000008' + '0002' + '010f0002000000ff0000ffff' + '011200030000000100060000' + '00000000';
  const exif = Buffer.from(`ffe1002e457869660000${notes}`, 'hex');
  // A JPEG opens with a two-byte start marker, and the segment with the notes has to follow it
  // directly, so the file is split after byte 2.
  await writeFile(path, Buffer.concat([file.subarray(0, 2), exif, file.subarray(2)]));
  const { width, height } = await probeMedia(path);
  expect([width, height]).toEqual([32, 64]);
  const shown = await pixels(edit(32, 64, { path, ...STILL }, [{ sourceOutSec: 1 / 30 }]));
  // JPEG shifts colours a little, so each channel is only sorted into bright or dark.
  expect([...shown.subarray(0, 3), ...shown.subarray(-3)].map((value) => value > 128)).toEqual([
    ...[true, false, false],
    ...[false, false, true],
  ]);
});

test('a film is shown without the margin that its file has around the pictures', async () => {
  const path = join(folder, 'margin.mp4');
  // This changes the cropping noted in the stream and leaves the coded pixels alone: 64 columns
  // are stored, 64 - 4 - 4 = 56 are meant to be seen. The hidden columns are black, so showing
  // them would pull the minimum below far down.
  const cut = ['-bsf:v', 'h264_metadata=crop_left=4:crop_right=4'];
  await runFfmpeg([
    '-f',
    'lavfi',
    '-i',
    'color=white:s=64x64:r=30:d=0.1,fillborders=4:4:0:0:fixed',
    ...cut,
    path,
  ]);
  const project = edit(56, 64, { path, durationSec: 0.1 }, [{ sourceOutSec: 0.1 }]);
  // The spread hands over each byte as an argument: 3 frames of 56 by 64 pixels make 32,256. A
  // much larger video could exceed the call stack and would need a `reduce`.
  expect(Math.min(...(await pixels(project)))).toBeGreaterThan(250);
});

describe('80 white clips on red, with gaps between some', () => {
  let white: string;
  // Made once and then only read, so the concurrent cases can share it.
  beforeAll(async () => {
    white = join(folder, 'white.mp4');
    await runFfmpeg(['-f', 'lavfi', '-i', 'color=white:s=32x32:r=30:d=20', white]);
  });

  test.concurrent.each([
    ['on frames', 7 / 30, [1]],
    ['between frames', 0.2471, [1]],
    ['at many speeds', 0.31, [0.1, 0.5, 1, 1.37, 3, 7.3, 16]],
  ])('%s cover their own frames and no others', async (_, lengthSec, speeds) => {
    const clips = Array.from({ length: 80 }, (_, index) => {
      const speed = speeds[index % speeds.length] as number;
      // The range must stay inside the 20 s film. Starts lie below 15 s, and the longest piece
      // takes 0.31 * 16 = 4.96 s, so the furthest possible end is 19.96 s.
      const sourceInSec = (index * 0.7) % 15;
      // After each ten clips the rest moves on by 0.2 s, which leaves a gap. With clips of 7
      // frames, clip 9 ends at frame 70 and clip 10 starts at frame 76, so frames 70 to 75 must be
      // red.
      const timelineStartSec = index * lengthSec + Math.floor(index / 10) * 0.2;
      return { speed, timelineStartSec, sourceInSec, sourceOutSec: sourceInSec + lengthSec * speed };
    });
    const project = edit(32, 32, { path: white, durationSec: 20 }, clips);
    project.canvas.backgroundColor = '#ff0000';
    const video = await pixels(project);
    const frames = Array.from({ length: video.length / (32 * 32 * 3) }, (_, frame) => frame);
    const isCovered = (frame: number) =>
      clips.some(({ timelineStartSec: startSec }) => {
        // The small push keeps a clip that starts exactly on a frame from missing it through
        // rounding. With clips of 0.2471 s, the second starts at frame 7.413, so frame 7 still
        // belongs to the first and frame 8 is its own.
        const sec = frame / 30 + 1e-5;
        return startSec <= sec && sec < startSec + lengthSec;
      });
    // Half a frame further is the start of row 16, and 16 * 3 + 1 leads to the green byte of
    // column 16. Green is what tells white from the red canvas; the red channel is full in both.
    const green = (frame: number) => video[(frame + 0.5) * 32 * 32 * 3 + 16 * 3 + 1] as number;
    expect(frames.filter((frame) => green(frame) > 200)).toEqual(frames.filter(isCovered));
  });
});

describe('every frame shows the picture of its moment', () => {
  // Eight pieces that adjoin in the source as well as on the timeline, so the numbers should run
  // on over the cuts as if there were none.
  const cuts = (lengthSec: number) =>
    Array.from({ length: 8 }, (_, index) => ({
      sourceInSec: 1 + index * lengthSec,
      sourceOutSec: 1 + (index + 1) * lengthSec,
    }));

  // The columns are the name, the film's frame rate, its length in seconds and the clips. Source
  // ranges have to end within that length.
  test.concurrent.each<[string, number, number, Partial<Clip>[]]>([
    ['of a running shot that is cut on frames', 30, 6, cuts(7 / 30)],
    ['of a running shot that is cut between frames', 25, 6, cuts(0.247)],
    ['of a film with few frames', 10, 6, cuts(7 / 30)],
    ['at half the speed', 60000 / 1001, 3, [{ sourceOutSec: 2, speed: 0.5 }]],
    ['at four times the speed', 30, 6, [{ sourceInSec: 1, sourceOutSec: 5, speed: 4 }]],
    ['at 30 times the speed', 30, 90, [{ sourceInSec: 3, sourceOutSec: 87, speed: 30 }]],
    [
      'of a single frame at 30 times the speed',
      24,
      4,
      [{ sourceInSec: 1.005, sourceOutSec: 2.005, speed: 30 }],
    ],
    [
      'of a glide in speed',
      30,
      12,
      [{ sourceInSec: 1, sourceOutSec: 9, events: [anEvent(0.5, 1, { speed: 5 })] }],
    ],
    [
      'of many glides in speed',
      30,
      12,
      [{ sourceInSec: 1, sourceOutSec: 9, events: wobble({ speed: 2 }, { speed: 1 }) }],
    ],
  ])('%s', async (_, fps, durationSec, clips) => {
    const path = await media('h264', { fps, seconds: durationSec, sound: 'none' });
    const project = edit(320, 180, { path, fps, durationSec }, clips);
    const video = await renderPicture(usualFiles(buildExportPlan(project)), LOSSLESS);
    const shown = await frameNumbers(video);
    const expected = shown.map((_, frame) => {
      // Pushed on slightly so that a frame exactly on a cut is counted to the later clip despite
      // rounding.
      const sec = frame / 30 + 1e-6;
      // Clips stand in order of their start, so the last one that has begun is the one on show.
      const clip = project.clips.findLast(({ timelineStartSec }) => timelineStartSec <= sec) as Clip;
      // Turns the played source time into the number of the picture. At four times the speed,
      // frame 1 plays 1 + 4/30 s, which at 30 frames a second is picture 34.
      return Math.floor((playedSourceAt(clip, sec) + INTO_PICTURE_SEC) * fps);
    });
    expect(shown).toEqual(expected);
  });

  // The first filter keeps the whole first second of every three and otherwise just one picture in
  // 27, so up to 0.9 s pass without a new one. The second changes nothing, as the rate of
  // 30000/1001 alone makes the film fall behind the edit.
  test.each([
    ['a screen recording has no frame for a while', 30, "select='lt(mod(t,3),1)+eq(mod(n,27),0)'"],
    ['a film has a few frames less than the edit', 30000 / 1001, 'null'],
  ])('also after cuts where %s', async (_, fps, filter) => {
    const path = join(folder, `${fps}.mp4`);
    const movie = await media('h264', { seconds: 6, fps, sound: 'none' });
    // With `vfr` the dropped pictures remain holes in time; a constant rate would fill them with
    // repeats and the case would be lost.
    await runFfmpeg(['-i', movie, '-vf', filter, '-fps_mode', 'vfr', '-bf', '0', path]);
    const shown = async (clips: Partial<Clip>[]) => {
      const plan = buildExportPlan(edit(320, 180, { path, durationSec: 6 }, clips));
      return await frameNumbers(await renderPicture(usualFiles(plan), LOSSLESS));
    };
    const pieces = Array.from({ length: 10 }, (_, index) => ({
      sourceInSec: index * 0.5,
      sourceOutSec: (index + 1) * 0.5,
    }));
    // Ten pieces of half a second that adjoin must look just like the same 5 s uncut. The
    // comparison needs no list of numbers, which would be awkward for a film with holes.
    expect(await shown(pieces)).toEqual(await shown([{ sourceOutSec: 5 }]));
  });

  // The fade lies evenly around the cut at 1 s, so the second clip appears 0.175 s early. At four
  // times the speed that asks for 0.7 s of film before its start, where there is none; what
  // follows the fade must still keep its time.
  test('also of a film that has nothing before its start for its cross fade', async () => {
    const fade = { kind: 'crossfade', durationSec: 0.35 } as const;
    const project = edit(320, 180, { path: await media('h264', { sound: 'none' }) }, [
      { sourceInSec: 1, sourceOutSec: 2 },
      { sourceOutSec: 4, speed: 4, transitionIn: fade },
    ]);
    const video = await renderPicture(usualFiles(buildExportPlan(project)), LOSSLESS);
    // Frame 36 lies 6 frames after the cut, and each frame moves 4 pictures on, so it shows
    // picture 24. The fade is over by 1.175 s, before frame 36 at 1.2 s.
    const afterFade = Array.from({ length: 24 }, (_, frame) => (frame + 6) * 4);
    expect((await frameNumbers(video)).slice(36)).toEqual(afterFade);
  });
});

// At 60000/1001 frames a second, picture 30 begins at 0.5005 s, half a millisecond after the
// edit's first frame asks for 0.5 s. Whether it counts as begun rests on `INTO_PICTURE_SEC`, so
// the render has to use the same allowance.
test('a picture that begins a hair after its frame is shown as early as in the preview', async () => {
  const fps = 60000 / 1001;
  const project = edit(320, 180, { path: await media('h264', { fps, sound: 'none' }) }, [
    { sourceInSec: 0.5, sourceOutSec: 0.95 },
  ]);
  project.canvas.fps = 60;
  const video = await renderPicture(usualFiles(buildExportPlan(project)), LOSSLESS);
  const standsOn = (frame: number) => Math.floor((0.5 + frame / 60 + INTO_PICTURE_SEC) * fps);
  expect(await frameNumbers(video)).toEqual(Array.from({ length: 27 }, (_, frame) => standsOn(frame)));
});

/** More events than FFmpeg takes conditions within each other. */
function wobble(odd: Parameters<typeof anEvent>[2], even: Parameters<typeof anEvent>[2]) {
  // Events start 0.02 s apart and last 0.01 s, so they do not overlap, and the 150 of them reach
  // to 2.99 s. The changes alternate, beginning with `even`.
  return Array.from({ length: 150 }, (_, index) => anEvent(index * 0.02, 0.01, index % 2 ? odd : even));
}

test.each([
  [30, 1],
  // Their beginnings lie between two frames.
  [30, 0.5],
  [25, 1],
])('at %i frames a second, a cross fade of %d s blends both clips evenly', async (fps, durationSec) => {
  const path = await picture('white.png', 'color=white:s=32x32');
  const black = await picture('black.png', 'color=black:s=32x32');
  // Black goes first and white second, so the measured brightness is directly the share of the
  // second clip.
  const project = edit(32, 32, { ...STILL, path: black }, [
    { sourceOutSec: 1 },
    { assetId: 'white', sourceOutSec: 1, transitionIn: { kind: 'crossfade', durationSec } },
  ]);
  project.canvas.fps = fps;
  project.assets.push(anAsset({ ...STILL, id: 'white', path, width: 32, height: 32 }));
  const video = await pixels(project);
  for (let frame = 0; frame < 2 * fps; frame += 1) {
    const light = (video[(frame + 0.5) * 32 * 32 * 3 + 16 * 3] as number) / 255;
    // The fade is centred on the cut at 1 s. At 30 frames a second and 1 s it gives 0 at frame 15,
    // 0.5 at frame 30 and 1 at frame 45; outside of that the value is clamped. A fade of 0.5 s
    // begins at frame 22.5.
    const share = (frame / fps - 1) / durationSec + 0.5;
    // A precision of 1.7 allows a difference of 10^-1.7 / 2, about 0.01 or 2.5 of 255 steps. The
    // frame number sits in both arrays so that a failure tells which frame it was.
    expect([frame, light]).toEqual([frame, expect.closeTo(Math.min(1, Math.max(0, share)), 1.7)]);
  }
});

/** A white clip of 32 by 32 pixels; answers the brightness in the middle of each frame, 0 to 1. */
async function brightness(clip: Partial<Clip>): Promise<number[]> {
  const path = await picture(`bright.png`, 'color=white:s=32x32');
  // Two seconds give the 60 frames that are read below. `clip` is spread last, so a test that
  // shortened it would leave reads past the end of the buffer.
  const video = await pixels(edit(32, 32, { ...STILL, path }, [{ sourceOutSec: 2, ...clip }]));
  return Array.from(
    { length: 60 },
    (_, frame) => (video[(frame + 0.5) * 32 * 32 * 3 + 16 * 3] as number) / 255,
  );
}

test('events change the opacity', async () => {
  const clip = {
    events: [anEvent(0.5, 1, { opacity: 0.2 })],
    transform: { ...defaultTransform(), opacity: 0.8 },
  };
  const light = await brightness(clip);
  // Brightness can stand for opacity because white is drawn over a dark canvas: an opacity of 0.8
  // is read as 0.8.
  const expected = light.map((_, frame) => opacityAtOffset(aClip(clip), frame / 30));
  for (const [frame, value] of light.entries()) expect(value).toBeCloseTo(expected[frame] as number, 1.7);
});

test('a fade from black is as bright with a cross fade at the other end', async () => {
  const transitionIn = { kind: 'fadeBlack', durationSec: 1 } as const;
  const alone = await brightness({ transitionIn });
  const both = await brightness({ transitionIn, transitionOut: { kind: 'crossfade', durationSec: 0.5 } });
  // Stops at 30 frames, when the fade from black is complete and the fade at the other end of the
  // 2 s has not begun. Frame 15 must have half the brightness in both renders.
  for (let frame = 0; frame < 30; frame += 1) {
    expect([frame, both[frame]]).toEqual([frame, expect.closeTo(frame / 30, 1.7)]);
    expect([frame, alone[frame]]).toEqual([frame, expect.closeTo(frame / 30, 1.7)]);
  }
});

test('events that leave a turned film in its place leave it as it is', async () => {
  const path = await media('h264', { seconds: 1, sound: 'none' });
  const shown = (events: Clip['events']) =>
    pixels(
      edit(320, 180, { path, durationSec: 1 }, [
        { sourceOutSec: 0.2, transform: { ...defaultTransform(), rotationDeg: 20 }, events },
      ]),
    );
  // No tolerance here: an event that changes just the volume must not alter one byte, not even
  // through a second rounding of the turned picture.
  expect((await shown([anEvent(0, 0.1, { volume: 0.5 })])).equals(await shown([]))).toBe(true);
});

test('a turned picture stays turned while events move it', async () => {
  const path = await media('png', { width: 160, height: 90 });
  const shown = async (transform: Partial<Clip['transform']>, events: Clip['events']) => {
    const clip = {
      sourceOutSec: 1,
      transform: { ...defaultTransform('fit'), rotationDeg: 30, ...transform },
    };
    const video = await pixels(
      edit(320, 180, { ...STILL, path, width: 160, height: 90 }, [{ ...clip, events }]),
    );
    // The last frame is taken, at 29/30 s, because the event ends at 0.5 s and the clip then rests
    // at its target. One frame has 320 * 180 * 3 = 172,800 bytes.
    return video.subarray(-320 * 180 * 3);
  };
  const moved = await shown({}, [anEvent(0, 0.5, { x: 40, y: -20, scale: 0.8 })]);
  const still = await shown({ x: 40, y: -20, scale: 0.8 }, []);
  const difference = moved.reduce((sum, value, at) => sum + Math.abs(value - (still[at] as number)), 0);
  // An average over the bytes, not equality, since a picture that is moved by events may be
  // sampled a little differently from one that stands still.
  expect(difference / still.length).toBeLessThan(12);
});

test('a film that fades in keeps its last picture when its sound is longer', async () => {
  const path = join(folder, 'longer-sound.mp4');
  const film = await media('h264', { seconds: 2 });
  // Copies 56 pictures, numbers 0 to 55, but the sound in full. The edit still wants 60 frames, so
  // picture 55 has to be held for the last four after its own.
  await runFfmpeg(['-i', film, '-map', '0:v', '-map', '0:a', '-c', 'copy', '-frames:v', '56', path]);
  const project = edit(320, 180, { path, durationSec: 2 }, [
    { sourceOutSec: 2, transitionIn: { kind: 'crossfade', durationSec: 1 } },
  ]);
  const video = await renderPicture(usualFiles(buildExportPlan(project)), LOSSLESS);
  expect((await frameNumbers(video)).slice(-6)).toEqual([54, 55, 55, 55, 55, 55]);
});

describe('a picture lies within a pixel of its place', () => {
  const [width, height] = [200, 300];
  // Numbers the files, as the cases run concurrently. It is raised and used before the first
  // `await`, so two cases cannot get the same number.
  let drawn = 0;

  /** How far the left and the upper edge of the lit quarter lie from where they belong. */
  async function misplacement(kind: 'png' | 'mp4', size: [number, number], clip: Partial<Clip>, frame = 0) {
    const [w, h] = size;
    drawn += 1;
    const path = join(folder, `quarter-${drawn}.${kind}`);
    // The inner corner of the white quarter is the exact centre of the picture. Its two edges can
    // therefore be compared with `centerX` and `centerY` of the computed place.
    const quarter = `color=black:s=${w}x${h}:r=30,format=rgb24,drawbox=${w / 2}:${h / 2}:iw:ih:white:fill`;
    await runFfmpeg([
      '-f',
      'lavfi',
      '-i',
      quarter,
      '-frames:v',
      kind === 'png' ? '1' : '30',
      '-qp',
      '0',
      path,
    ]);
    const asset = { path, width: w, height: h, durationSec: 1, ...(kind === 'png' && STILL) };
    const project = edit(width, height, asset, [{ sourceOutSec: 1, ...clip }]);
    const video = await pixels(project);
    // The expected place is worked out for the same moment as the frame that is measured, so a
    // clip in a glide can be checked midway.
    const transform = eventTransform(project.clips[0] as Clip, frame / 30);
    const rect = placeSource(w, h, width, height, transform);
    const light = (x: number, y: number) => {
      const at = ((frame * height + y) * width + x) * 3;
      // Black and white may be off by a little, which would add up along the line.
      return Math.min(1, Math.max(0, ((video[at] as number) - 10) / 235));
    };
    // Along a line that crosses the edge, the lit length tells where the edge is.
    const { right, bottom } = corner(rect);
    // The two lines run 2 pixels inside the right and the lower end of the picture, or of the
    // canvas where the picture reaches beyond it. There they cross the lit quarter and stay clear
    // of its blurred rim.
    const column = Math.min(width, right) - 2;
    const row = Math.min(height, bottom) - 2;
    // Pixels that are partly lit add their fraction, which finds the edge more finely than whole
    // pixels would.
    const litX = Array.from({ length: width }, (_, x) => light(x, row)).reduce((a, b) => a + b);
    const litY = Array.from({ length: height }, (_, y) => light(column, y)).reduce((a, b) => a + b);
    // Counts back from the right end by the lit length. If the picture ends at 200 with its centre
    // at 100, a lit length of 100 gives 0, and one of 98 means the edge lies 2 pixels too far
    // right.
    const across = Math.min(width, right) - litX - rect.centerX;
    const down = Math.min(height, bottom) - litY - rect.centerY;
    return Math.max(Math.abs(across), Math.abs(down));
  }

  function corner({ centerX, centerY, width, height }: PlacedRect) {
    return { right: Math.floor(centerX + width / 2), bottom: Math.floor(centerY + height / 2) };
  }

  // The last column is the frame to measure, the first one if left out. Frame 13 lies at 0.433 s,
  // within the glide that runs from 0.2 to 0.7 s.
  test.concurrent.each<['png' | 'mp4', string, [number, number], Partial<Clip>, number?]>([
    ['mp4', 'that fills the canvas', [640, 360], {}],
    ['png', 'that fits', [640, 360], { transform: defaultTransform('fit') }],
    [
      'mp4',
      'moved and scaled',
      [320, 180],
      { transform: { ...defaultTransform('fit'), x: 33, y: -41, scale: 1.3 } },
    ],
    [
      'png',
      'of few pixels, enlarged',
      [64, 36],
      { transform: { ...defaultTransform(), x: 51, y: 37, scale: 3 } },
    ],
    [
      'mp4',
      'of few pixels, enlarged',
      [64, 36],
      { transform: { ...defaultTransform(), x: 51, y: 37, scale: 3 } },
    ],
    ['mp4', 'in a glide', [320, 180], { events: [anEvent(0.2, 0.5, { scale: 1.3, x: 40, y: -30 })] }, 13],
    ['mp4', 'with many events', [320, 180], { events: wobble({ x: 40 }, { x: 0 }) }, 13],
  ])('%s %s', async (kind, _, size, clip, frame) => {
    expect(await misplacement(kind, size, clip, frame)).toBeLessThan(1.2);
  });
});

describe('colours', () => {
  // The hex value is red 200, green 80 and blue 30, the numbers `expectOrange` looks for. Staying
  // in RGB here leaves the choice of matrix and range to the filter that each case appends.
  const ORANGE = 'color=0xc8501e:s=1280x720:r=30:d=0.2,format=gbrp';
  // FFmpeg 7 and newer believe the pictures, older ones the options.
  const isOlder = 'setparams=colorspace=bt470bg:color_primaries=bt470bg:color_trc=smpte170m';
  const olderHd = `scale=out_color_matrix=bt601,format=yuv420p,${isOlder}`;
  const olderTags = '-colorspace bt470bg -color_primaries bt470bg -color_trc smpte170m';
  const isRecorded = 'setparams=range=pc:colorspace=bt709:color_primaries=bt709:color_trc=iec61966-2-1';
  const fullRange = `scale=out_color_matrix=bt709:out_range=full,format=yuv420p,${isRecorded}`;
  const recorderTags = '-color_range pc -colorspace bt709 -color_primaries bt709 -color_trc iec61966-2-1';

  // The columns are the name, the file, the filters that make it, further encoder options and
  // changes to the clip. The file name also steers the test: its ending or a word in it picks the
  // still, the size and the canvas colour.
  test.concurrent.each<[string, string, string, string?, Partial<Clip>?]>([
    ['a PNG', 'orange.png', ORANGE],
    ['a PNG in a glide', 'glide.png', ORANGE, '', { events: [anEvent(0, 1, { x: 1 })] }],
    ['a JPEG', 'orange.jpg', `${ORANGE},scale=out_range=full,format=yuvj444p`],
    ['an HD movie', 'hd.mp4', `${ORANGE},scale=out_color_matrix=bt709,format=yuv420p`],
    ['an HD movie of the older kind', 'older.mp4', `${ORANGE},${olderHd}`, olderTags],
    ['a small movie', 'small.mp4', `${ORANGE},scale=320:180:out_color_matrix=bt601,format=yuv420p`],
    ['a recording', 'recording.webm', `${ORANGE},${fullRange}`, `${recorderTags} -c:v libvpx -b:v 20M`],
    [
      'a movie that shows through',
      'pale.mp4',
      `${ORANGE},scale=out_color_matrix=bt709,format=yuv420p`,
      '',
      { transform: { ...defaultTransform(), opacity: 0.5 } },
    ],
    ['the canvas', 'clear.png', `${ORANGE},format=rgba,colorchannelmixer=aa=0`],
  ])('of %s stay', async (_, name, source, options = '', clip = {}) => {
    const path = join(folder, name);
    const isStill = /png|jpg/.test(name);
    const output = isStill ? ['-frames:v', '1'] : ['-qp', '1', ...options.split(' ').filter(Boolean)];
    await runFfmpeg(['-f', 'lavfi', '-i', source, ...output, path]);
    const size = name === 'small.mp4' ? { width: 320, height: 180 } : { width: 1280, height: 720 };
    const project = edit(64, 36, { path, ...size, ...(isStill && STILL) }, [{ sourceOutSec: 0.1, ...clip }]);
    // With the canvas in the same orange, half a movie over it must add up to orange again (100 +
    // 100 for red), and a fully clear picture must leave the canvas as it is.
    if (/clear|pale/.test(name)) project.canvas.backgroundColor = '#c8501e';
    expectOrange(await pixels(project));
  });

  test('of what the window drew stay', async () => {
    await picture('drawn-0.png', `${ORANGE},scale=64:36,format=rgba`);
    const plan = buildExportPlan(edit(64, 36, STILL, [{ sourceOutSec: 1 / 30 }]));
    const frames = { pattern: join(folder, 'drawn-%d.png'), count: 1, x: 0, y: 0, w: 64, h: 36 };
    // Puts the drawn files in place of the plan's own pictures. The result goes straight to
    // `planPixels`, as the files already exist and `readyPlan` is not needed.
    const pictures = plan.pictures.map((layer) => ({ ...layer, kind: 'strip' as const, frames }));
    expectOrange(await planPixels({ ...plan, pictures }));
  });

  function expectOrange(video: Buffer) {
    // Row 18, column 32 of the first frame, the middle of a picture of 64 by 36.
    const middle = video.subarray((18 * 64 + 32) * 3);
    for (const [channel, value] of [200, 80, 30].entries()) {
      expect(Math.abs((middle[channel] as number) - value)).toBeLessThanOrEqual(3);
    }
  }

  // The uneven distances place the edges between pixels, where neighbouring colours get mixed.
  const GLIDE = { events: [anEvent(0, 0.2, { x: 7.7, y: 3.3 })] };
  const TURNED = { ...defaultTransform('fit'), scale: 0.61, rotationDeg: 20 };
  test.concurrent.each<[string, string, [number, number], Partial<Clip>]>([
    ['a smaller logo', 'logo.png', [640, 360], {}],
    ['a large logo', 'large.png', [2400, 1350], {}],
    ['a turned logo', 'turned.png', [640, 360], { transform: TURNED }],
    ['a logo in a glide', 'logo-glide.png', [640, 360], { transform: TURNED, ...GLIDE }],
    ['a turned movie', 'turned.mp4', [640, 360], { transform: TURNED }],
    ['a movie in a glide', 'glide.mp4', [640, 360], { transform: TURNED, ...GLIDE }],
    ['a see-through movie', 'clear.mov', [640, 360], { transform: TURNED }],
    ['a see-through recording in a glide', 'clear.webm', [640, 360], GLIDE],
  ])('at the edges of %s stay', async (_, name, [width, height], clip) => {
    const path = join(folder, name);
    const isStill = name.endsWith('png');
    const options = {
      png: '-frames:v 1',
      mp4: '-qp 0',
      mov: '-c:v qtrle',
      webm: '-c:v libvpx-vp9 -lossless 1 -pix_fmt yuva420p',
    }[name.split('.')[1] as 'png'];
    // What is see-through is black in most files.
    const shape = name.endsWith('mp4') ? '' : 'format=rgba,pad=8:8:2:2:black@0,';
    // Enlarging with `neighbor` keeps the edges hard, so the file itself holds no blend of white
    // and black. `setsar=1` is needed because `scale` would otherwise note stretched pixels to
    // preserve the square shape.
    const source = `color=white:s=4x4:r=30:d=0.2,${shape}scale=${width}:${height}:flags=neighbor,setsar=1`;
    await runFfmpeg(['-f', 'lavfi', '-i', source, ...options.split(' '), path]);
    const asset = { path, width, height, ...(isStill && STILL) };
    const project = edit(160, 90, asset, [{ sourceOutSec: 0.2, ...clip }]);
    // White on white should leave nothing to see, so a darker pixel can only be black that was
    // mixed in at an edge.
    project.canvas.backgroundColor = '#ffffff';
    const least = (await pixels(project)).reduce((darkest, value) => Math.min(darkest, value), 255);
    expect(least).toBeGreaterThan(235);
  });

  // The grey is 100 at half opacity. The colour must come out as 100 beside an alpha near 128; a
  // value near 50 would mean that it had been blended with black or multiplied by its alpha.
  test('at soft edges stay in PNG frames', async () => {
    const path = await picture('soft.png', 'color=0x646464:s=32x32,format=rgba,colorchannelmixer=aa=0.5');
    const plan = usualFiles(buildExportPlan(edit(32, 32, { ...STILL, path }, [{ sourceOutSec: 0.1 }])));
    const output = ['-f', 'rawvideo', '-pix_fmt', 'rgba', 'pipe:1'];
    // The first pixel is read as red, green, blue, alpha, and the two in the middle are skipped.
    const [red = 0, , , alpha = 0] = await renderPicture(plan, output, { withAlpha: true });
    expect([Math.abs(red - 100) < 3, Math.abs(alpha - 128) < 3]).toEqual([true, true]);
  });
});

test.each([
  ['grey', 'gray'],
  ['grey with alpha', 'ya8'],
  ['of 16 bits', 'gray16be'],
  ['with a palette', 'pal8'],
])('a grey PNG stays grey: %s', async (_, format) => {
  const path = join(folder, `${format}.png`);
  const grey = 'color=0x969696:s=64x36:d=0.1,format=rgb24';
  // A picture with a palette needs its colours gathered first, so the stream is split: one branch
  // builds the palette and the other is drawn with it.
  const toPalette =
    format === 'pal8' ? `,split[a][b];[a]palettegen[p];[b][p]paletteuse` : `,format=${format}`;
  await runFfmpeg(['-f', 'lavfi', '-i', grey + toPalette, '-frames:v', '1', path]);
  const video = await pixels(edit(64, 36, { ...STILL, path }, [{ sourceOutSec: 0.1 }]));
  const [red = 0, green, blue] = video;
  // The channels must be exactly equal, as the slightest tint counts; the level itself may be off
  // by 1 from 150.
  expect([green, blue]).toEqual([red, red]);
  expect(Math.abs(red - 150)).toBeLessThanOrEqual(1);
});

test.each(['roll', 'crawl'] as const)('slow words glide: a %s moves as far in each frame', async (motion) => {
  const isRoll = motion === 'roll';
  const [size, place] = isRoll ? ['20x4', '0:8'] : ['4x20', '8:0'];
  // A bar of 4 pixels across the direction of travel, in an otherwise clear square of 20, gives a
  // small light whose position can be measured.
  const path = await picture(`${motion}.png`, `color=white:s=${size},format=rgba,pad=20:20:${place}:black@0`);
  const title = { ...defaultTitle(false), motion, place: 'middle' as const };
  const project = edit(64, 64, { ...STILL, path, width: 20, height: 20, title }, [{ sourceOutSec: 4 }]);
  const video = await pixels(project);
  // Finds the centre of the light as an average of positions weighted by brightness, so movement
  // by parts of a pixel shows. A roll is read down column 32, a crawl along row 32.
  const places = Array.from({ length: 120 }, (_, frame) => {
    const light = (at: number) => {
      const [x, y] = isRoll ? [32, at] : [at, 32];
      return video[(frame * 64 * 64 + y * 64 + x) * 3] as number;
    };
    const along = [...Array(64).keys()];
    return along.reduce((sum, at) => sum + at * light(at), 0) / along.reduce((sum, at) => sum + light(at), 0);
  });
  // Previous place minus the current one, so moving up or left counts as positive. Just the middle
  // frames are used, since near both ends the bar is partly or wholly off the canvas and has no
  // usable centre.
  const steps = places.slice(30, 90).map((place, index) => (places[index + 29] as number) - place);
  // The picture travels the canvas and its own length, 64 + 20 = 84 pixels, in 120 frames, or 0.7
  // a frame. Jumps by whole pixels would give steps of 0 and 1, and both fall outside 0.4 to 1.
  const wanted = 84 / 120;
  expect(Math.min(...steps)).toBeGreaterThan(wanted - 0.3);
  expect(Math.max(...steps)).toBeLessThan(wanted + 0.3);
});

test.each([16, 128])('a photo of 64 pixels that was saved anew with %i keeps its place', async (side) => {
  const source = `color=white:s=${side}x${side},format=rgb24,drawbox=iw/2:0:iw:ih:black:fill`;
  const path = await picture(`anew-${side}.png`, source);
  // The project still says 64 by 64 while the file has 16 or 128 pixels a side. Filling a canvas
  // 32 wide, the edge between white and black belongs at x = 16 for both, so a scale taken from
  // the wrong size would shift the samples below.
  const video = await pixels(
    edit(32, 16, { ...STILL, path, width: 64, height: 64 }, [{ sourceOutSec: 0.1 }]),
  );
  const light = (x: number) => (video[(8 * 32 + x) * 3] as number) > 128;
  expect([2, 13, 18, 29].map(light)).toEqual([true, true, false, false]);
});

test('a picture whose name looks like a number pattern is found', async () => {
  // Both the folder and the file name contain `%20d`, which FFmpeg's image reader can take for the
  // place of a number and then look for numbered files.
  const inside = join(folder, 'my%20drawings');
  await mkdir(inside);
  const white = await picture('plain.png', 'color=white:s=32x32');
  const path = join(inside, 'red%20dress.png');
  // Written through `image2pipe`, which does not expand patterns in the name; `picture` would run
  // into the very problem while making the file.
  await runFfmpeg(['-i', white, '-update', '1', '-f', 'image2pipe', '-c:v', 'png', `file:${path}`]);
  const video = await pixels(edit(32, 32, { ...STILL, path }, [{ sourceOutSec: 0.1 }]));
  expect(video[0]).toBeGreaterThan(250);
});
