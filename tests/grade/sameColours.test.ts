/*
 * Grades test patches in many ways and checks that each way of drawing them gives nearly the same
 * colours. Changes to a neutral grade become a full grade, which goes onto the track v1 of a patch
 * edit, and that edit is read back from the preview or from an export. For the photo both are
 * measured against pixels graded here in memory. For the film, whose own decoding plays a part,
 * the export is the measure for the preview. The program, the folder, the photo and the film are
 * made once and shared by the tests.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { needsGradeLut } from '#shared/grade/activeGrade';
import { fillGrade } from '#shared/grade/cleanGrade';
import { parseCube } from '#shared/grade/cubeLut';
import { bakeGradeLut, GRADE_LUT_SIZE } from '#shared/grade/gradeLut';
import { gradePixels } from '#shared/grade/gradeMath';
import { lutPixels } from '#shared/grade/lutPixels';
import { CAMERA_LOGS, type ColorGrade, neutralCurves, neutralWheels } from '#shared/types/grade';
import { defaultChromaKey } from '#shared/types/key';
import type { Clip, Project } from '#shared/types/project';
import { anEvent } from '../support/documents';
import { runFfmpeg } from '../support/ffmpeg';
import { type RunningProgram, startProgram } from '../support/program';
import { useGraphicsCard } from './painter';
import { apart, exported, makePatches, patchColors, patchEdit, shown } from './patches';

// A grade looks the same in the preview, in pixels that the program grades itself and in an export.

const LOOK = `LUT_3D_SIZE 2
0.1 0.1 0.2
0.9 0.2 0.1
0 0.8 0.1
1 0.9 0.3
0.1 0 0.7
0.8 0.2 0.9
0.2 0.9 0.8
1 1 0.9`;

let folder: string;
let program: RunningProgram;
let photo: string;
let film: string;

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
  await writeFile(join(folder, 'look.cube'), LOOK);
  ({ photo, film } = await makePatches(folder));
  program = await startProgram();
});
afterAll(async () => {
  // The program goes first, since the edits that it shows read their media from this folder.
  await program.stop();
  await rm(folder, { recursive: true });
});

const bent = [
  { x: 0, y: 0.05 },
  { x: 0.4, y: 0.6 },
  { x: 1, y: 0.95 },
];
/**
 * Each entry holds only what differs from a neutral grade, and its key becomes part of a test's
 * name. The path of the look stays empty here because the folder does not exist yet when this
 * object is built; gradeOf puts in the real one.
 */
const parts = {
  'basic amounts': { exposure: 0.4, contrast: 20, midtones: -20, saturation: 30, temperature: 30, tint: -20 },
  'tones and vibrance': { highlights: -60, shadows: 50, whites: 30, blacks: -40, vibrance: 50 },
  curves: { curves: { ...neutralCurves(), master: bent, red: [bent[0], { x: 1, y: 0.8 }] } },
  wheels: {
    wheels: {
      ...neutralWheels(),
      lift: { x: 0.4, y: -0.3, level: 20 },
      gain: { x: -0.5, y: 0.2, level: -10 },
    },
  },
  'a look at half its intensity': { look: { path: '', name: 'look', intensity: 50 } },
  'a match': { match: { gain: [1.2, 0.9, 1], lift: [0, 0.05, -0.05], from: '' } },
  'protected skin': { skin: 100, temperature: -60 },
} as Record<string, Partial<ColorGrade>>;
const cameras = CAMERA_LOGS.filter((camera) => camera !== 'none');
/**
 * Parts merge at the top level and a later one wins: temperature is 30 in the first part and -60
 * in the last, so -60 counts here, while tint stays -20.
 */
const everything = Object.assign({}, ...Object.values(parts), { camera: 'sony-slog3' });

const cases: [string, Partial<ColorGrade>][] = [
  ...Object.entries(parts),
  ...cameras.map((camera): [string, Partial<ColorGrade>] => [camera, { camera }]),
  ['everything together', everything],
];

test.each(cases)('a photo with %s', async (_name, changes) => {
  const grade = gradeOf(changes);
  const wanted = gradedPixels(grade);
  const edit = editWith(photo, 'image', grade);
  // The preview draws in its own time, so it is asked again until it agrees. The export is
  // finished once awaited and gets a single look.
  await expect.poll(async () => apart(await shown(edit, program), wanted)).toBeLessThanOrEqual(3);
  expect(apart(await exported(edit, folder), wanted)).toBeLessThanOrEqual(3);
});

// The browser shows strong blues of films a little wrong, and grades those by itself that have basic amounts alone.
const filmed = ['tones and vibrance', 'sony-slog3', 'everything together'];
// Cases are picked by name, so a part that is renamed above without its entry in the list drops
// out of the film tests without a failure.
test.each(cases.filter(([name]) => filmed.includes(name)))('a film with %s', async (_name, changes) => {
  const edit = editWith(film, 'video', gradeOf(changes));
  const wanted = await exported(edit, folder);
  await expect.poll(async () => apart(await shown(edit, program), wanted)).toBeLessThanOrEqual(6);
});

test('a graphics card draws the same colours', async () => {
  // A second program of its own, so that the switch to the graphics card does not reach the shared
  // one. It is disposed of when the test ends.
  await using drawn = await startProgram();
  await useGraphicsCard(drawn.page);
  const grade = gradeOf(everything);
  const edit = editWith(photo, 'image', grade);
  await expect.poll(async () => apart(await shown(edit, drawn), gradedPixels(grade))).toBeLessThanOrEqual(3);
});

test('a film is exported in the same colours with 8 bits and 10, at rest and moved by events', async () => {
  const deepFilm = join(folder, 'deep.mkv');
  // Three frames with 10 bits a channel, in a lossless codec, so that the copy adds no compression
  // errors of its own to the comparison.
  await runFfmpeg(['-i', film, '-frames:v', '3', '-pix_fmt', 'yuv420p10le', '-c:v', 'ffv1', deepFilm]);
  const graded = gradeOf({ shadows: 50, exposure: 0.5 });
  const key = { ...defaultChromaKey('#00ff00'), tolerance: 10, softness: 10 };
  // The grade alone, the key alone and then both, so that a difference can be traced to one of
  // them.
  for (const [grade, changes] of [
    [graded, {}],
    [gradeOf({}), { key }],
    [graded, { key }],
  ] as const) {
    const colorsOf = (path: string, events: Clip['events'] = []) => {
      const edit = editWith(path, 'video', grade);
      for (const clip of edit.clips) Object.assign(clip, changes, { events });
      return exported(edit, folder);
    };
    const plain = await colorsOf(film);
    const moved = [anEvent(0, 1, { x: 0.01 })];
    // A shift of 0.01 is enough to have the clip moved by an event. With two depths, at rest and
    // moved, that makes four exports, of which the plain one is the measure.
    const others = [await colorsOf(film, moved), await colorsOf(deepFilm), await colorsOf(deepFilm, moved)];
    // Only differences above 4 remain in the list, so a failure shows how far off they were.
    expect(others.map((colors) => apart(colors, plain)).filter((levels) => levels > 4)).toEqual([]);
  }
});

function gradeOf({ look, ...changes }: Partial<ColorGrade>): ColorGrade {
  // The look is taken out of the changes and set to null when there is none; otherwise it gets the
  // path of the file written in beforeAll, which therefore has to run first.
  return fillGrade({ ...changes, look: look ? { ...look, path: join(folder, 'look.cube') } : null });
}

function editWith(path: string, kind: 'image' | 'video', grade: ColorGrade): Project {
  const project = patchEdit(path, kind);
  for (const track of project.tracks) if (track.id === 'v1') track.grade = grade;
  return project;
}

/** The photo's patches, graded as the program grades pixels by itself. */
function gradedPixels(grade: ColorGrade): number[] {
  const colors = patchColors(1);
  const pixels = new Uint8ClampedArray((colors.length / 3) * 4);
  // Three numbers per patch move into four bytes per pixel: patch 2 is read from 6 to 8 and
  // written from 8 on. The fourth byte stays 0 and is dropped again at the end.
  for (let at = 0; at < colors.length / 3; at++) pixels.set(colors.slice(at * 3, at * 3 + 3), at * 4);
  // Takes the same fork as the program, by table or by direct arithmetic, so the wanted colours
  // include the rounding of the path that the grade really goes.
  if (needsGradeLut(grade)) {
    const look = parseCube(LOOK);
    lutPixels(bakeGradeLut(grade, look.ok ? look.lut : null), GRADE_LUT_SIZE, pixels);
  } else {
    gradePixels(grade, pixels);
  }
  return [...pixels].filter((_, at) => at % 4 < 3);
}
