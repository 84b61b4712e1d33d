import { mkdtemp } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { readyPlan } from '#main/export/readyPlan';
import { buildExportPlan } from '#shared/export/exportPlan';
import type { Project } from '#shared/types/project';
import { renderPicture } from '../export/render';
import { aClip, anAsset, aProject } from '../support/documents';
import { runFfmpeg } from '../support/ffmpeg';
import type { RunningProgram } from '../support/program';

// A picture of many colours, whose looks in the preview and in an export can be compared.

/** Each side of the picture has this many patches of one colour. */
const PATCHES = 8;
const WIDTH = 270;
const HEIGHT = 480;
const LEVELS = [16, 90, 170, 240];

const opened = new WeakMap<Page, Project>();

/** Red, green and blue of every patch; less strength brings them nearer to grey. */
export function patchColors(strength: number): number[] {
  return LEVELS.flatMap((red) =>
    LEVELS.flatMap((green) =>
      LEVELS.flatMap((blue) => {
        const grey = (red + green + blue) / 3;
        return [red, green, blue].map((value) => Math.round(grey + (value - grey) * strength));
      }),
    ),
  );
}

/** Writes the patches to the folder as a photo, and with less strength as a film. */
export async function makePatches(folder: string): Promise<{ photo: string; film: string }> {
  const photo = join(folder, 'patches.png');
  const film = join(folder, 'patches.mp4');
  await runFfmpeg([...RAW, '-vf', ENLARGE, photo], Buffer.from(patchColors(1)));
  await writeFilm(film, 'yuv420p bt709 bt709 bt709', '-c:v libx264 -qp 1', FILM_STRENGTH);
  return { photo, film };
}

const ENLARGE = `scale=${WIDTH}:${HEIGHT}:flags=neighbor`;
const RAW = ['-f', 'rawvideo', '-pix_fmt', 'rgb24', '-s', `${PATCHES}x${PATCHES}`, '-i', 'pipe:0'];

const FILM_STRENGTH = 0.4;

/** A film whose tags are the pixel format, the matrix, the primaries and the curve. The codec ends in a file ending. */
export async function makeTaggedFilm(
  folder: string,
  tags: string,
  codec: string,
  strength = FILM_STRENGTH,
): Promise<string> {
  const [, options = '', ending = ''] = /(.*) (\.\w+)$/.exec(codec) ?? [];
  const path = join(folder, tags.replaceAll(' ', '-') + ending);
  await writeFilm(path, tags, options, strength);
  return path;
}

async function writeFilm(path: string, tags: string, codec: string, strength: number): Promise<void> {
  const [format, matrix = '', primaries = '', curve = ''] = tags.split(' ');
  const toMatrix = `out_color_matrix=${matrix.replace('nc', '')}:flags=accurate_rnd+full_chroma_int`;
  // FFmpeg 7 and newer believe the pictures, older ones the options.
  const filterCurve = curve.replace('gamma28', 'bt470bg');
  const tagged = `setparams=colorspace=${matrix}:color_primaries=${primaries}:color_trc=${filterCurve}`;
  const video = `${ENLARGE},format=gbrp,scale=${toMatrix},format=${format},${tagged},loop=30:1`;
  const labels = ['-colorspace', matrix, '-color_primaries', primaries, '-color_trc', curve];
  await runFfmpeg(
    [...RAW, '-vf', video, ...labels, ...codec.split(' '), path],
    Buffer.from(patchColors(strength)),
  );
}

/** An edit that shows the patches for a second, all over the canvas. */
export function patchEdit(path: string, kind: 'image' | 'video'): Project {
  const project = aProject([aClip({ assetId: 'patches', sourceOutSec: 1 })]);
  project.canvas = { ...project.canvas, width: WIDTH, height: HEIGHT };
  project.assets.push(anAsset({ id: 'patches', path, kind, width: WIDTH, height: HEIGHT, durationSec: 1 }));
  return project;
}

/** The patches of an edit's first frame in an export. */
export async function exported(project: Project, folder: string): Promise<number[]> {
  const { signal } = new AbortController();
  const workingFolder = await mkdtemp(join(folder, 'export-'));
  const plan = await readyPlan(buildExportPlan(project), workingFolder, signal);
  const output = ['-frames:v', '1', '-c:v', 'ffv1', '-f', 'nut', 'pipe:1'];
  const picture = await renderPicture(plan, output, { workingFolder });
  return await patchesIn(
    picture,
    'scale=in_color_matrix=bt709:flags=accurate_rnd+full_chroma_int,format=rgb24,',
  );
}

/** The patches of an edit in the preview. */
export async function shown(project: Project, { page }: RunningProgram): Promise<number[]> {
  if (opened.get(page) !== project) {
    await page.evaluate(`vellocDebug.store.loadProject(${JSON.stringify(project)}, null)`);
    opened.set(page, project);
  }
  const clip = await (await page.$('.preview-frame'))?.boundingBox();
  if (!clip) throw new Error('There is no preview.');
  return await patchesIn(await page.screenshot({ clip, captureBeyondViewport: false }));
}

/** The colour in the middle of every patch. */
export async function patchesIn(picture: Uint8Array, toRgb = ''): Promise<number[]> {
  const middles = `${toRgb}scale=${PATCHES}:${PATCHES}:flags=neighbor,format=rgb24`;
  const args = ['-i', 'pipe:0', '-frames:v', '1', '-vf', middles, '-f', 'rawvideo', 'pipe:1'];
  return [...(await runFfmpeg(args, picture))];
}

/** The largest difference of any colour. */
export function apart(found: readonly number[], wanted: readonly number[]): number {
  return Math.max(...wanted.map((value, at) => Math.abs(value - (found[at] ?? Number.NaN))));
}

/** The average difference of all colours. */
export function meanApart(found: readonly number[], wanted: readonly number[]): number {
  const sum = wanted.reduce((all, value, at) => all + Math.abs(value - (found[at] ?? Number.NaN)), 0);
  return sum / wanted.length;
}
