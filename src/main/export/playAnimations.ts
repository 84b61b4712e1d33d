// Pictures that move by themselves are read as movies are: from a list that names their file once for every run.

import { copyFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { askDisk } from '#desktop/host/mediaDisks';
import type { Animation } from '#shared/media/animation';
import type { ExportPlan, FileStretch, PictureLayer } from '#shared/types/exportPlan';
import { findAnimation } from '../media/animation';
import { requirePicture } from '../media/requirePicture';

/** In the answered plan, lists in `folder` stand for the pictures that move. */
export async function playAnimations(plan: ExportPlan, folder: string): Promise<ExportPlan> {
  const stretches = new Map<string, FileStretch[]>();
  for (const { path, ifMoving } of plan.pictures) {
    if (ifMoving) stretches.set(path, [...(stretches.get(path) ?? []), ifMoving]);
  }
  const played = new Map<string, (stretch: FileStretch) => Partial<PictureLayer>>();
  await Promise.all(
    [...stretches].map(async ([path, read], index) => {
      const animation = await findAnimation(path);
      if (!animation) return;
      await requirePicture(path);
      const name = `animation-${index}`;
      // A list names only files beside it, with plain names.
      await askDisk(path, () => copyFile(path, join(folder, name)));
      played.set(path, await writeRuns(animation, read, folder, name));
    }),
  );
  return {
    ...plan,
    pictures: plan.pictures.map((layer) => ({
      ...layer,
      ...(layer.ifMoving && played.get(layer.path)?.(layer.ifMoving)),
    })),
  };
}

async function writeRuns(
  { runSec, runs }: Animation,
  stretches: readonly FileStretch[],
  folder: string,
  name: string,
): Promise<(stretch: FileStretch) => Partial<PictureLayer>> {
  const inSec = ({ sourceInSec }: FileStretch) => (runs === null ? sourceInSec % runSec : sourceInSec);
  const endSec = Math.max(...stretches.map((stretch) => inSec(stretch) + stretch.sourceDurSec)) + runSec;
  const count = Math.min(runs ?? Infinity, Math.ceil(endSec / runSec));
  const path = join(folder, `${name}.ffconcat`);
  const run = `file ${name}\nduration ${runSec.toFixed(6)}\n`;
  await writeFile(path, `ffconcat version 1.0\n${run.repeat(count)}`);
  // Only the start of a run is found exactly, and nothing behind the last one.
  const clock = { startSec: 0, pictureSec: 0, tickSec: runs === null ? runSec : endSec };
  return (stretch) => ({ ...stretch, path, clock, sourceInSec: inSec(stretch), isMoving: true });
}
