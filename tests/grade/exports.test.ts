/*
 * Checks how colour grades reach an export, from the plan down to decoded pixels. Projects are
 * built in memory, graded on their video tracks and turned into an export plan; some tests stop at
 * the looks prepared from that plan, others render a picture or run a whole export and measure the
 * grey values that come out. Films, pictures and tables go to one temporary folder, which is
 * removed at the end.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { prepareLooks } from '#main/export/looks';
import { readyPlan } from '#main/export/readyPlan';
import { HD_OPTIONS, HD_PICTURES } from '#main/ffmpeg/hdVideo';
import { buildExportPlan } from '#shared/export/exportPlan';
import { fillGrade } from '#shared/grade/cleanGrade';
import type { ExportPlan } from '#shared/types/exportPlan';
import type { ColorGrade } from '#shared/types/grade';
import type { Clip, Project } from '#shared/types/project';
import { defaultTitle } from '#shared/types/title';
import { renderPicture } from '../export/render';
import { aClip, anAsset, anEvent, aProject } from '../support/documents';
import { newExportRunner } from '../support/exportRunner';
import { runFfmpeg } from '../support/ffmpeg';

let folder: string;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
});
afterAll(() => rm(folder, { recursive: true }));

/**
 * The change runs after the tracks have their grade and before the plan is built, so it can add
 * assets or resize the canvas and still be part of the plan.
 */
function graded(clips: Clip[], grade: Partial<ColorGrade>, change: (project: Project) => void = () => {}) {
  const project = aProject(clips);
  for (const track of project.tracks) if (track.kind === 'video') track.grade = fillGrade(grade);
  change(project);
  return buildExportPlan(project);
}

const looksOf = ({ pictures }: ExportPlan) => prepareLooks(pictures, folder, new AbortController().signal);

test.each([
  ['standing still', []],
  ['moved by an event', [anEvent(0, 1, { x: 1 })]],
])('a log film with 10 bits keeps its fine steps until it is graded, %s', async (_, events) => {
  const path = join(folder, 'sky.mkv');
  // The brightness climbs by a fifth of a 10-bit step per column, from 400 at the left edge to 527
  // at column 639. That makes 128 levels, each five columns wide.
  const sky = "nullsrc=s=640x64:r=30:d=0.2,format=yuv420p10le,geq=lum='400+X/5':cb=512:cr=512";
  await runFfmpeg(['-f', 'lavfi', '-i', `${sky},${HD_PICTURES}`, ...HD_OPTIONS, '-c:v', 'ffv1', '-y', path]);
  const plan = graded(
    [aClip({ assetId: 'sky', sourceOutSec: 0.1, events })],
    { camera: 'sony-slog3' },
    (project) => {
      // Canvas and film have the same size, so no scaling can blend neighbouring columns into
      // levels the film does not have.
      project.canvas = { ...project.canvas, width: 640, height: 64 };
      project.assets.push(anAsset({ id: 'sky', path, width: 640, height: 64, durationSec: 0.2 }));
    },
  );
  const ready = await readyPlan(plan, folder, new AbortController().signal);
  const output = ['-frames:v', '1', '-f', 'rawvideo', 'pipe:1'];
  const picture = await renderPicture(ready, output, { workingFolder: folder });
  // The film has 128 of them, of which 8 bits would keep 32.
  expect(new Set(picture.subarray(0, 640)).size).toBeGreaterThan(50);
});

test('layers that look the same share a table, and one of basic amounts needs none', async () => {
  const clips = [aClip({ sourceOutSec: 2 }), aClip({ timelineStartSec: 2, sourceOutSec: 4 })];
  // Gives the table file of each layer in turn, or null where the grade can be drawn without one.
  // Equal names mean that the layers share one file.
  const tables = async (grade: Partial<ColorGrade>) =>
    (await looksOf(graded(clips, grade))).map((look) => look.grade?.table);
  expect(await tables({ vibrance: 10 })).toEqual(['grade-1.cube', 'grade-1.cube']);
  expect(await tables({ exposure: 1 })).toEqual([null, null]);
});

test('the backdrop of a moving title is graded with it', async () => {
  const title = { ...defaultTitle(true), motion: 'roll' as const, background: '#ff0000' };
  const plan = graded([aClip({ assetId: 'title' })], { saturation: -100 }, ({ assets }) => {
    assets.push(anAsset({ id: 'title', kind: 'image', width: 1080, height: 3000, title }));
  });
  // Red has a luma of 0.2126, and 0.2126 × 255 is about 54, which is 36 in hex. Without saturation
  // all three channels take that value.
  expect((await looksOf(plan))[0]?.backdrop).toBe('#363636');
});

test('an export stops before it begins when a look is gone', async () => {
  // Nothing ever writes this file. The error has to name the look as the user knows it, not by its
  // path.
  const look = { path: join(folder, 'gone.cube'), name: 'Sunset', intensity: 100 };
  await expect(looksOf(graded([aClip()], { look }))).rejects.toThrow(
    'The look LUT "Sunset" could not be read: the file is not there any more.',
  );
});

test('an edit that is written in many pieces has the right grade in each', async () => {
  const CLIPS = 48;
  const project = aProject();
  project.canvas = { ...project.canvas, width: 64, height: 64 };
  const path = join(folder, 'grey.png');
  await runFfmpeg(['-f', 'lavfi', '-i', 'color=0x646464:s=64x64', '-frames:v', '1', path]);
  project.assets.push(anAsset({ id: 'grey', path, kind: 'image', width: 64, height: 64 }));
  for (let at = 0; at < CLIPS; at++) {
    // The clips follow each other without a gap and change tracks each time: even ones on v2, odd
    // ones on v1. A piece that took the grade of its neighbour would come out in the wrong grey.
    const place = { trackId: at % 2 ? 'v1' : 'v2', timelineStartSec: at / 10, sourceOutSec: 0.1 };
    project.clips.push(aClip({ assetId: 'grey', ...place }));
  }
  // A stop up turns the grey of 100 into 200 on v1, a stop down turns it into 50 on v2. The
  // vibrance does nothing to a grey, but it makes the grade need a table.
  for (const track of project.tracks) {
    if (track.kind === 'video')
      track.grade = fillGrade({ vibrance: 1, exposure: track.id === 'v1' ? 1 : -1 });
  }
  const outputPath = join(folder, 'pieces.mp4');
  const { status } = await newExportRunner().start(project, { outputPath, crf: 10 }, () => {});
  expect(status).toBe('done');
  // A clip of 0.1 s fills three frames, and the filter keeps the middle one, away from the cuts.
  // Scaled to a single pixel, it leaves three bytes per clip, of which the red one is enough for a
  // grey.
  const middles = `select='eq(mod(n,3),1)',scale=1:1:in_color_matrix=bt709,format=rgb24`;
  const args = ['-i', outputPath, '-vf', middles, '-fps_mode', 'passthrough', '-f', 'rawvideo', 'pipe:1'];
  const greys = [...(await runFfmpeg(args))].filter((_, at) => at % 3 === 0);
  // Rounding to tens absorbs what the encoder changes: 195 to 204 all count as 200.
  expect(greys.map((grey) => Math.round(grey / 10) * 10)).toEqual(
    Array.from({ length: CLIPS }, (_, at) => (at % 2 ? 200 : 50)),
  );
});
