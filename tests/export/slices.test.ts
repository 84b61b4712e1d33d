/*
 * Cuts a film's export into slices and checks that no frame is lost, doubled or moved where one
 * slice ends and the next begins. A shot of the film becomes a ready plan, which is rendered once
 * as a whole and once slice by slice. The frame numbers read back from the slices, joined in
 * order, have to equal those of the whole.
 */
import { expect, test } from 'vitest';
import { inRunFolder } from '#desktop/host/runFolders';
import type { PictureSlice } from '#main/export/pictureSlice';
import { readyPlan } from '#main/export/readyPlan';
import { pictureSlices } from '#main/export/slices';
import { probeMedia } from '#main/media/probe';
import { buildExportPlan } from '#shared/export/exportPlan';
import type { ReadyGrade, ReadyLayer } from '#shared/types/exportLayer';
import type { ReadyPlan } from '#shared/types/exportPlan';
import { neutralGrade } from '#shared/types/grade';
import { aClip, anAsset, aProject } from '../support/documents';
import { frameNumbers } from '../support/frameNumber';
import { TIMED_FILES } from '../support/timedFiles';
import { renderSlice, wholeEdit } from './render';

const FILMS = TIMED_FILES.filter(({ hasPictures }) => hasPictures);

test.concurrent.for(FILMS)('a shot of $name keeps every frame when it is made in slices', async (film) => {
  const asset = anAsset({ id: 'film', ...(await probeMedia(await film.path())) });
  const shot = aClip({ assetId: 'film', sourceInSec: 0.11, sourceOutSec: asset.durationSec });
  const project = { ...aProject([shot]), assets: [asset] };
  Object.assign(project.canvas, { width: 160, height: 96 });
  const [whole, sliced] = await inRunFolder('velloc-export', async (folder) => {
    const plan = await readyPlan(buildExportPlan(project), folder, new AbortController().signal);
    const parts = await Promise.all(slicesOf(plan).map((slice) => framesOf(slice, folder)));
    return [await framesOf(wholeEdit(plan), folder), parts];
  });
  // With a single slice the comparison below would hold without a cut being tried.
  expect(sliced.length).toBeGreaterThan(1);
  expect(sliced.flat()).toEqual(whole);
});

/** As if the film was graded: only what takes long is made in slices. */
function slicesOf(plan: ReadyPlan): PictureSlice[] {
  const withGrade = (layers: readonly ReadyLayer[], grade: ReadyGrade | null) =>
    layers.map((layer) => (layer.kind === 'film' ? { ...layer, grade } : layer));
  // The grade serves just to get the plan cut. It is taken off again before rendering, so
  // grade.cube need not exist.
  const graded = withGrade(plan.pictures, { amounts: neutralGrade(), table: 'grade.cube' });
  return pictureSlices({ ...plan, pictures: graded }).map((slice) => ({
    ...slice,
    pictures: withGrade(slice.pictures, null),
  }));
}

async function framesOf(slice: PictureSlice, workingFolder: string): Promise<(number | null)[]> {
  // The end is exclusive: a slice from 30 to 60 gives 30 frames.
  const frames = ['-frames:v', `${slice.end - slice.first}`];
  // FFV1 is lossless, and NUT can be written to a pipe, where no seeking is possible.
  const output = [...frames, '-c:v', 'ffv1', '-f', 'nut', 'pipe:1'];
  return await frameNumbers(await renderSlice(slice, output, { workingFolder }));
}
