import { access, mkdir, rename } from 'node:fs/promises';
import { dirname } from 'node:path';
import { splitExt } from '#shared/export/numberedPath';
import { fileNameOf } from '#shared/paths';
import type { ExportProgress, ExportSettings } from '#shared/types/exportJob';
import type { ExportPlan } from '#shared/types/exportPlan';
import { partPathFor, writeNewFile } from '../files/partFile';
import { removeFolder, removeQuietly } from '../files/removal';
import { noteUnfinished } from '../files/unfinished';
import { buildAudioOnlyJob } from './commandBuilder';
import { freeFilePath, freeTarget } from './freeNames';
import { measureLoudness } from './loudness';
import { ExportPasses } from './passes';
import { readyPlan } from './readyPlan';
import { soundMix } from './soundMix';
import { writeFrames } from './writeFrames';
import { writeVideo } from './writeVideo';

/**
 * Writes a plan to its file or folder and answers the path it got. Whatever is made on the way is removed again.
 * Fails with a text for the user, or when the signal cancels it.
 */
export function runExport(
  plan: ExportPlan,
  settings: ExportSettings,
  signal: AbortSignal,
  tell: (progress: ExportProgress) => void,
): Promise<string> {
  return ExportPasses.during(plan.durationSec, signal, tell, async (passes) => {
    // When a disk is gone, a folder made in its place would take the export unseen.
    await access(dirname(settings.outputPath));
    const read = {
      ...plan,
      ...(settings.audioOnly && { pictures: [] }),
      ...(settings.pngFrames && { sounds: [] }),
    };
    const ready = await readyPlan(read, passes.folder, signal);
    return await (settings.pngFrames ? exportFrames : exportFile)(passes, ready, settings);
  });
}

async function exportFile(passes: ExportPasses, plan: ExportPlan, settings: ExportSettings): Promise<string> {
  const loudness = await measureLoudness(passes, plan, settings);
  // Another running copy may be writing under the same name.
  const part = await writeNewFile(partPath(settings.outputPath), '');
  await using _note = await noteUnfinished(part);
  try {
    if (settings.audioOnly) {
      const share = { phase: 'write', from: loudness.share, to: 1 } as const;
      const job = buildAudioOnlyJob(plan, part, loudness.loudnorm);
      await passes.readInto(part, [soundMix(passes, plan)], job, share);
    } else {
      await writeVideo(passes, plan, settings, part, loudness);
    }
    passes.signal.throwIfAborted();
  } catch (error) {
    await removeQuietly(part);
    throw error;
  }
  // Something may have taken the name meanwhile.
  const target = freeTarget(settings);
  await rename(part, target).catch((error: Error) => {
    throw new Error(`The file was made but could not replace ${fileNameOf(target)}: ${error.message}`);
  });
  return target;
}

async function exportFrames(
  passes: ExportPasses,
  plan: ExportPlan,
  settings: ExportSettings,
): Promise<string> {
  const part = freeFilePath(partPathFor(settings.outputPath, PART_MARK));
  await using _note = await noteUnfinished(part);
  try {
    await mkdir(part).catch(failFrames);
    await writeFrames(passes, plan, settings, part);
    passes.signal.throwIfAborted();
    const target = freeTarget(settings);
    await rename(part, target).catch(failFrames);
    return target;
  } catch (error) {
    await removeFolder(part);
    throw error;
  }
}

function failFrames(error: Error): never {
  throw new Error(`Could not write the frames: ${error.message}`);
}

const PART_MARK = '.velloc-part';

/** FFmpeg goes by the ending. */
function partPath(outputPath: string): string {
  return partPathFor(splitExt(outputPath).ext ? outputPath : `${outputPath}.mp4`, PART_MARK);
}
