/*
 * Checks that a large photo looks the same when it is exported from its small copy, and that a
 * close view keeps all its pixels. FFmpeg makes one photo of 2400x1600 for all tests. Each test
 * plans it on a canvas of 320x180, prepares the stills, and then looks at the new plan or compares
 * rendered frames. Everything is written below one temporary folder that goes after the last test.
 */
import { mkdtemp, readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { prepareStills } from '#main/export/prepareStills';
import { buildExportPlan } from '#shared/export/exportPlan';
import { type Clip, defaultTransform } from '#shared/types/project';
import { aClip, anAsset, anEvent, aProject } from '../support/documents';
import { runFfmpeg } from '../support/ffmpeg';
import { usualFiles } from '../support/usualFiles';
import { renderPicture } from './render';

let folder: string;
let photo: string;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
  photo = join(folder, 'photo.png');
  // Its right part is half see-through.
  const seeThrough = "geq=r='r(X,Y)':g='g(X,Y)':b='b(X,Y)':a='if(gt(X,140),128,255)'";
  // The alpha is set before the picture is enlarged ten times, so column 140 of 240 becomes about
  // column 1400 of 2400.
  const picture = `testsrc2=s=240x160,format=rgba,${seeThrough},scale=2400:1600`;
  await runFfmpeg(['-f', 'lavfi', '-i', picture, '-frames:v', '1', photo]);
});
afterAll(() => rm(folder, { recursive: true }));

function planWith(...clips: Partial<Clip>[]) {
  const project = aProject();
  project.canvas = { ...project.canvas, width: 320, height: 180, backgroundColor: '#3060c0' };
  const still = { kind: 'image', fps: null, hasAudio: false } as const;
  project.assets.push(anAsset({ ...still, id: 'photo', path: photo, width: 2400, height: 1600 }));
  // Clips start one second apart and last 0.2 seconds unless a test says otherwise; its own fields
  // come last and win.
  project.clips.push(
    ...clips.map((clip, index) =>
      aClip({ assetId: 'photo', timelineStartSec: index, sourceOutSec: 0.2, ...clip }),
    ),
  );
  return usualFiles(buildExportPlan(project));
}

test.each<[string, Partial<Clip>]>([
  ['fits', { transform: defaultTransform('fit') }],
  ['fills', { transform: defaultTransform('fill') }],
  [
    'is moved, scaled and turned',
    { transform: { ...defaultTransform('fit'), x: 31, scale: 0.73, rotationDeg: 20 } },
  ],
  ['is moved by an event', { events: [anEvent(0, 0.5, { scale: 1.4, x: 20 })] }],
])('a large photo that %s looks the same from its small copy', async (_, clip) => {
  const plan = planWith(clip);
  // A folder for each case lets the count of files below speak for this case alone.
  const copies = await mkdtemp(join(folder, 'copies-'));
  const prepared = await prepareStills(plan, copies, new AbortController().signal);
  const [copy] = prepared.pictures;
  // Any other kind of layer yields `false` here, which is no number and fails the comparison.
  expect(copy?.kind === 'still' && copy.srcW).toBeLessThan(1200);
  expect(await readdir(copies)).toHaveLength(1);
  const output = ['-f', 'rawvideo', 'pipe:1'];
  const [before, after] = await Promise.all(
    [plan, prepared].map((each) => renderPicture(each, output, { workingFolder: copies })),
  );
  // The mean difference per byte, where a byte missing from the second result counts as 0. Results
  // that differ by 1 everywhere pass, by 2 they fail.
  const off = before?.reduce((sum, value, at) => sum + Math.abs(value - (after?.[at] ?? 0)), 0) ?? 0;
  expect(off / (before?.length ?? 1)).toBeLessThan(1.5);
});

test('a photo keeps the pixels that its closest view needs', async () => {
  // Filling the canvas makes the photo 320 wide, and eight times that is 2560, more than the 2400
  // it has. The first clip would do with less, but it shows the same photo.
  const near = { ...defaultTransform('fill'), scale: 8 };
  const plan = planWith({}, { transform: near });
  const { pictures } = await prepareStills(plan, folder, new AbortController().signal);
  expect(pictures).toMatchObject([{ srcW: 2400 }, { srcW: 2400 }]);
});
