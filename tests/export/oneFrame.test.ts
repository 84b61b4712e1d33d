/*
 * Holds single frames rendered alone against the same frames of a real export. The setup lays
 * every case of the table on one timeline, exports it once as PNG frames and notes where each case
 * starts; the concurrent tests then render their frames alone and compare them byte by byte.
 * Folder, project and starts are shared, so tests must not change the project and build or clone
 * their own instead. The remaining tests cover a video of a turned photo, files and looks that are
 * gone, and a key at the edge of the canvas.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { readyPlan } from '#main/export/readyPlan';
import { renderFrame } from '#main/export/renderFrame';
import { buildExportPlan } from '#shared/export/exportPlan';
import { fillGrade } from '#shared/grade/cleanGrade';
import { clipEndSec } from '#shared/speed/clipTime';
import type { GradeLook } from '#shared/types/grade';
import { defaultChromaKey } from '#shared/types/key';
import { type Clip, defaultTransform, type Project } from '#shared/types/project';
import { clip } from '../support/clips';
import { aClip, anAsset, anEvent, aProject } from '../support/documents';
import { newExportRunner } from '../support/exportRunner';
import { runFfmpeg } from '../support/ffmpeg';
import { renderPicture } from './render';

const SIZE = { width: 320, height: 180 };
/**
 * Must be the rate at which the project is exported, because times become frame numbers with it
 * and the export isn't told of it.
 */
const FPS = 30;
/**
 * Used on the project's canvas and again beneath the exported frames, so both sides of a
 * comparison have the same ground.
 */
const BACKGROUND = '#204060';
const SMALL = { ...defaultTransform(), scale: 0.5, x: 40 };
const FADE = { kind: 'crossfade', durationSec: 1 } as const;

/** Clips that follow one another, and how many seconds after its start each is looked at. */
const EDIT: Record<string, { at: readonly number[]; clips: readonly Partial<Clip>[] }> = {
  'a film that was cut': { at: [0, 1.5], clips: [{ sourceInSec: 3.4, sourceOutSec: 5.4 }] },
  'a turned, see-through film': {
    at: [0.5],
    clips: [{ sourceOutSec: 1, transform: { ...SMALL, rotationDeg: 20, opacity: 0.6 } }],
  },
  'a film that moves': {
    at: [1.2],
    clips: [{ sourceOutSec: 2, events: [anEvent(0.5, 1, { scale: 0.4, x: 60, opacity: 0.5 })] }],
  },
  'other speeds': {
    at: [0.3, 1.8],
    clips: [
      { sourceOutSec: 3, speed: 3 },
      { sourceOutSec: 1, speed: 0.4, assetId: 'slow film' },
    ],
  },
  'a speed that glides': {
    at: [0.7, 1.3],
    clips: [{ sourceOutSec: 6, events: [anEvent(0.2, 1, { speed: 4 })] }],
  },
  'a film in samples': { at: [0.4], clips: [{ speed: 20, sourceOutSec: 12 }] },
  'a cross fade': {
    at: [0.8, 1.2, 2],
    clips: [{ sourceOutSec: 1 }, { sourceInSec: 5, sourceOutSec: 7, transitionIn: FADE }],
  },
  'a cross fade that begins before its film': {
    at: [0.7, 1],
    clips: [
      { sourceOutSec: 1 },
      { assetId: 'quick film', sourceInSec: 0.25, sourceOutSec: 2, transitionIn: FADE },
    ],
  },
  'a fade to black': {
    at: [0.9],
    clips: [{ sourceOutSec: 1.2, transitionOut: { kind: 'fadeBlack', durationSec: 1 } }],
  },
  'a photo that fades in': {
    at: [0.4, 1.9],
    clips: [{ assetId: 'photo', sourceOutSec: 2, transform: SMALL, transitionIn: FADE }],
  },
  'stickers in a cross fade': {
    at: [0.7, 1.1, 1.3, 2],
    clips: [
      { assetId: 'sticker', sourceOutSec: 1 },
      { assetId: 'sticker', sourceInSec: 0.4, sourceOutSec: 2, speed: 1.5, transitionIn: FADE },
    ],
  },
};

let folder: string;
let project: Project;
/**
 * The times in the table count from the start of their case, so this is needed to find them on the
 * common timeline.
 */
const startsSec = new Map<string, number>();

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
  project = aProject();
  Object.assign(project.canvas, SIZE, { backgroundColor: BACKGROUND });
  project.assets = [
    anAsset({ id: 'film', ...SIZE, path: await clip('h264', { seconds: 12 }), durationSec: 12 }),
    anAsset({ id: 'slow film', ...SIZE, path: await clip('h264', { fps: 25 }), durationSec: 4 }),
    anAsset({ id: 'quick film', ...SIZE, path: await clip('h264', { fps: 60 }), durationSec: 4 }),
    anAsset({ id: 'photo', ...SIZE, path: await clip('jpeg'), kind: 'image', hasAudio: false }),
    anAsset({ id: 'sticker', ...SIZE, path: await sticker(), kind: 'image', hasAudio: false }),
  ];
  // Runs through all cases. With 3 s of film at speed 3 the first clip of "other speeds" takes 1
  // s, so the second starts 1 s later and the look at 1.8 falls 0.8 s into it.
  let atSec = 0;
  for (const [name, { clips }] of Object.entries(EDIT)) {
    startsSec.set(name, atSec);
    for (const changes of clips) {
      const one = aClip({ assetId: 'film', timelineStartSec: atSec, ...changes });
      project.clips.push(one);
      atSec = clipEndSec(one);
    }
    // Nothing touches what comes next.
    atSec += 0.5;
  }
  // PNG keeps pixels exactly, so what differs later comes from the rendering and not from a codec.
  const settings = { outputPath: join(folder, 'frames'), crf: 0, pngFrames: true } as const;
  const { message } = await newExportRunner().start(project, settings, () => {});
  // Fails the setup at once, before the tests go looking for frame files.
  expect(message).toBeUndefined();
});

afterAll(() => rm(folder, { recursive: true }));

test.concurrent.each(Object.entries(EDIT))('a single frame is the exported one: %s', async (name, { at }) => {
  for (const sec of at) {
    // The first case takes 2 s and the gap 0.5 s, so the second starts at 2.5 s and its look at
    // 0.5 is frame 90. Rounding takes away the small errors that adding up seconds leaves.
    const frame = Math.round(((startsSec.get(name) as number) + sec) * FPS);
    const [alone, exported] = await Promise.all([frameAlone(project, frame), exportedFrame(frame)]);
    // The limit holds for the worst single byte, so one wrong pixel is enough to fail.
    expect(farthestApart(alone, exported)).toBeLessThanOrEqual(2);
  }
});

test('a turned photo lies in a video where it does in a single frame', async () => {
  const edit = aProject([aClip({ assetId: 'photo', transform: { ...SMALL, x: 42, y: 1, rotationDeg: 20 } })]);
  edit.assets = project.assets;
  Object.assign(edit.canvas, SIZE);
  const plan = await readyPlan(buildExportPlan(edit), folder, new AbortController().signal);
  // FFV1 is lossless, so the video adds no coding errors of its own to the comparison.
  const video = await renderPicture(plan, ['-frames:v', '1', '-c:v', 'ffv1', '-f', 'nut', 'pipe:1'], {
    workingFolder: folder,
  });
  // Names the HD matrix and exact rounding, so that the way back to RGB doesn't hang on FFmpeg's
  // defaults.
  const asHd = ['-i', 'pipe:0', '-vf', 'scale=in_color_matrix=bt709:flags=accurate_rnd+full_chroma_int'];
  const [inVideo, alone] = await Promise.all([pixels(asHd, video), frameAlone(edit, 0)]);
  // Takes the mean and not the worst byte: single pixels along the turned edges may differ more,
  // while a photo that lies elsewhere raises the whole sum. With 320 x 180 x 3 = 172800 bytes the
  // sum has to stay below 259200.
  const apart = inVideo.reduce((sum, value, at) => sum + Math.abs(value - Number(alone[at])), 0);
  expect(apart / inVideo.length).toBeLessThan(1.5);
});

test('a film that is gone is told as such', async () => {
  // A deep copy, because the paths are overwritten and other tests still read the shared project.
  const gone = structuredClone(project);
  for (const asset of gone.assets) asset.path = join(folder, 'gone.mp4');
  await expect(renderFrame(gone, 0, [])).rejects.toThrow('The movie could not be read.');
});

test('a frame goes without a look that is gone, as the preview does', async () => {
  const photo = aProject([aClip({ assetId: 'photo' })]);
  photo.assets = project.assets;
  const frameWith = (look: GradeLook | null) => {
    // The vibrance is the same in both calls, so the look is the one thing that differs between
    // them.
    for (const track of photo.tracks)
      if (track.kind === 'video') track.grade = fillGrade({ vibrance: 20, look });
    return frameAlone(photo, 0);
  };
  const gone = { path: join(folder, 'gone.cube'), name: 'Sunset', intensity: 100 };
  // Zero and not merely near: the missing look must leave no trace, and the rest of the grade must
  // still be applied alike.
  expect(farthestApart(await frameWith(gone), await frameWith(null))).toBe(0);
});

test('a key looks at what lies beyond the canvas', async () => {
  const path = join(folder, 'screen.mp4');
  // Green from x = 0 to 69, red from 70 to 199. The border between them is what the key works on.
  const screen = 'color=0x00b140:s=200x100:d=1,drawbox=x=70:w=130:h=100:color=red:t=fill';
  await runFfmpeg(['-f', 'lavfi', '-i', screen, '-c:v', 'libx264', '-qp', '0', path]);
  const edit = aProject([aClip({ assetId: 'screen', key: { ...defaultChromaKey(), choke: 6, core: 3 } })]);
  edit.assets = [anAsset({ id: 'screen', path, width: 200, height: 100, durationSec: 1 })];
  Object.assign(edit.canvas, { width: 200, height: 100 });
  // Cuts out x = 70 to 129 after the key has seen the full width, which gives the picture to
  // expect.
  const part = ['-i', 'pipe:0', '-vf', 'crop=60:100:70:0'];
  const wanted = await pixels(part, await renderFrame(edit, 0, []));
  // A canvas of 60 shows the middle of the 200 wide film, from (200 - 60) / 2 = 70 on. The green
  // now lies just outside at the left; a key that saw the canvas alone would find nothing but red
  // and leave that edge unchoked.
  Object.assign(edit.canvas, { width: 60 });
  expect(farthestApart(await frameAlone(edit, 0), wanted)).toBeLessThanOrEqual(1);
});

async function sticker(): Promise<string> {
  const path = join(folder, 'sticker.gif');
  // Seven pictures at 12.5 a second last 0.56 s, less than the clips that use them, so those clips
  // run past the end of the animation. GIF counts in hundredths of a second and can hold this rate
  // exactly, at 8 for each picture.
  await runFfmpeg(['-i', await clip('h264', { fps: 12.5 }), '-frames:v', '7', path]);
  return path;
}

async function frameAlone(edit: Project, frame: number): Promise<Buffer> {
  return pixels(['-i', 'pipe:0'], await renderFrame(edit, frame, []));
}

/**
 * Gives the largest difference of any byte. Lengths are compared first, since a byte missing from
 * the other buffer would turn the result into NaN.
 */
function farthestApart(one: Buffer, other: Buffer): number {
  expect(one.length).toBe(other.length);
  return one.reduce((far, value, at) => Math.max(far, Math.abs(value - Number(other[at]))), 0);
}

/**
 * Frames are counted from 0 but their files from 1: frame 90 is frame_000091.png. The PNG is laid
 * over the canvas colour, because it may be see-through where the single frame already has its
 * ground.
 */
function exportedFrame(frame: number): Promise<Buffer> {
  const canvas = `color=0x${BACKGROUND.slice(1)}:s=${SIZE.width}x${SIZE.height},format=gbrp`;
  const path = join(folder, 'frames', `frame_${String(frame + 1).padStart(6, '0')}.png`);
  return pixels(['-f', 'lavfi', '-i', canvas, '-i', path, '-filter_complex', 'overlay=format=gbrp']);
}

/**
 * Decodes one picture to three bytes a pixel, without padding. Bytes, when given, are what the
 * input reads as pipe:0.
 */
function pixels(input: readonly string[], bytes?: Uint8Array): Promise<Buffer> {
  return runFfmpeg([...input, '-frames:v', '1', '-f', 'rawvideo', '-pix_fmt', 'rgb24', 'pipe:1'], bytes);
}
