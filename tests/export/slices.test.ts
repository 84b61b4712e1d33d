import { expect, test } from 'vitest';
import { inRunFolder } from '#desktop/host/runFolders';
import { checkSources } from '#main/export/checkSources';
import { pictureSlices } from '#main/export/slices';
import { probeMedia } from '#main/media/probe';
import { buildExportPlan } from '#shared/export/exportPlan';
import type { ExportPlan } from '#shared/types/exportPlan';
import { aClip, anAsset, aProject } from '../support/documents';
import { frameNumbers } from '../support/frameNumber';
import { TIMED_FILES } from '../support/timedFiles';
import { renderPicture } from './render';

const FILMS = TIMED_FILES.filter(({ hasPictures }) => hasPictures);

test.concurrent.for(FILMS)('a shot of $name keeps every frame when it is made in slices', async (film) => {
  const asset = anAsset({ id: 'film', ...(await probeMedia(await film.path())) });
  const shot = aClip({ assetId: 'film', sourceInSec: 0.11, sourceOutSec: asset.durationSec });
  const project = { ...aProject([shot]), assets: [asset] };
  Object.assign(project.canvas, { width: 160, height: 96 });
  const [whole, sliced] = await inRunFolder('velloc-export', async (folder) => {
    const plan = await checkSources(buildExportPlan(project), folder, new AbortController().signal);
    const parts = await Promise.all(slicesOf(plan).map((slice) => framesOf(slice, folder)));
    return [await framesOf(plan, folder), parts];
  });
  expect(sliced.length).toBeGreaterThan(1);
  expect(sliced.flat()).toEqual(whole);
});

/** As if it was graded: only what takes long is made in slices. */
function slicesOf(plan: ExportPlan): ExportPlan[] {
  const withTable = (one: ExportPlan, gradeTable: string | null) => ({
    ...one,
    pictures: one.pictures.map((layer) => ({ ...layer, gradeTable })),
  });
  return pictureSlices(withTable(plan, 'grade.cube')).map((slice) => withTable(slice.plan, null));
}

async function framesOf(plan: ExportPlan, workingFolder: string): Promise<(number | null)[]> {
  const frames = ['-frames:v', `${Math.ceil(plan.durationSec * plan.fps)}`];
  const output = [...frames, '-c:v', 'ffv1', '-f', 'nut', 'pipe:1'];
  return await frameNumbers(await renderPicture(plan, output, { workingFolder }));
}
