// Pictures that move by themselves are read as movies are: from a list that names their file once for every run.

import { copyFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { askDisk } from '#desktop/host/mediaDisks';
import type { Animation as AnimatedPicture } from '#shared/media/animation';
import type { Animation, PlannedLayer } from '#shared/types/exportLayer';
import type { FileStretch } from '#shared/types/timing';
import { findAnimation } from '../media/animation';
import { requirePicture } from '../media/requirePicture';
import { findReadable } from '../standIns/readable';

/** What is read in place of a stretch of the file. */
type Played = (stretch: FileStretch) => Pick<Animation, 'path' | 'stretch' | 'clock'>;

/** Answers how the pictures that move are read, by their paths. Writes the lists for that to `folder`. */
export async function playAnimations(
  layers: readonly PlannedLayer[],
  folder: string,
): Promise<Map<string, Played>> {
  const stretches = new Map<string, FileStretch[]>();
  for (const layer of layers) {
    if (layer.kind !== 'still' || !layer.ifMoving) continue;
    stretches.set(layer.path, [...(stretches.get(layer.path) ?? []), layer.ifMoving]);
  }
  const played = new Map<string, Played>();
  await Promise.all(
    [...stretches].map(async ([path, read], index) => {
      const animation = await findAnimation(path);
      if (!animation) return;
      await requirePicture(path);
      const { readPath } = await findReadable(path);
      const name = `animation-${index}`;
      // A list names only files beside it, with plain names.
      await askDisk(readPath, () => copyFile(readPath, join(folder, name)));
      played.set(path, await writeRuns(animation, read, folder, name));
    }),
  );
  return played;
}

async function writeRuns(
  { runSec, runs }: AnimatedPicture,
  stretches: readonly FileStretch[],
  folder: string,
  name: string,
): Promise<Played> {
  const inSec = ({ sourceInSec }: FileStretch) => (runs === null ? sourceInSec % runSec : sourceInSec);
  const endSec = Math.max(...stretches.map((stretch) => inSec(stretch) + stretch.sourceDurSec)) + runSec;
  const count = Math.min(runs ?? Infinity, Math.ceil(endSec / runSec));
  const path = `${name}.ffconcat`;
  const run = `file ${name}\nduration ${runSec.toFixed(6)}\n`;
  await writeFile(join(folder, path), `ffconcat version 1.0\n${run.repeat(count)}`);
  // FFmpeg finds only the start of a run exactly, and nothing behind the last run.
  const clock = {
    startSec: 0,
    pictureSec: 0,
    tickSec: runs === null ? runSec : endSec,
    lateSec: 0,
    slipSec: 0,
  };
  return (stretch) => ({ path, clock, stretch: { ...stretch, sourceInSec: inSec(stretch) } });
}
