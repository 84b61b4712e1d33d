import { lstat, mkdir } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { noteHalfMade } from '#desktop/host/halfMade';
import { moveFile, removeQuietly } from '#desktop/host/heldFiles';
import { inRunFolder, makeFolderBeside, whileThere } from '#desktop/host/runFolders';
import { exportKind } from '#shared/export/exportKinds';
import { fileNameOf, splitExt } from '#shared/paths';
import type { ExportSettings } from '#shared/types/exportJob';
import type { ExportPlan } from '#shared/types/exportPlan';
import { requireFolder } from '../files/exists';
import { freeFilePath, freeVideoPath } from '../files/freeNames';
import { flush, flushFiles, flushName, inPlainWords, partPathFor, writeNewFile } from '../files/partFile';
import { runOnThread } from '../process/thread';
import type { WritingJob } from './exportWorker';
import type { Tell } from './passes';
import { readyPlan } from './readyPlan';
import { bySteadyPath } from './steadyPath';

/** Writes what was asked for to a path. */
type Write = (path: string) => Promise<void>;

/**
 * Writes a plan to its file or folder and answers the path it got. Whatever is made on the way is removed again.
 * Fails with a text for the user, or when the signal cancels it.
 */
export function runExport(
  plan: ExportPlan,
  settings: ExportSettings,
  signal: AbortSignal,
  tell: Tell,
): Promise<string> {
  return inRunFolder('velloc-export', async (folder) => {
    await requireFolder(dirname(settings.outputPath));
    const { hasPicture, hasSound, isFolder } = exportKind(settings);
    const read = { ...plan, ...(!hasPicture && { pictures: [] }), ...(!hasSound && { sounds: [] }) };
    const ready = await readyPlan(read, folder, signal);
    // Video and sound pass through and are joined and mixed on the way: the main process has a window to answer.
    const write: Write = (part) =>
      bySteadyPath(part, folder, async (path) => {
        const job: WritingJob = { plan: ready, settings, folder, path };
        await runOnThread('exportWorker', job, { what: 'export', signal, tell });
        // A stick may be pulled as soon as the export is done.
        await (isFolder ? flushFiles : flush)(path);
        signal.throwIfAborted();
      }).catch(async (error) => {
        // FFmpeg often doesn't tell that it has gone, as with its stick.
        await lstat(part).catch((gone) => {
          throw inPlainWords(gone, part, settings.outputPath);
        });
        throw error;
      });
    return await (isFolder ? exportFrames : exportFile)(settings, write);
  });
}

/** Where an export goes: a video must not share its name with the texts of another one. */
export function freeTarget(settings: ExportSettings): string {
  return (exportKind(settings).hasTexts ? freeVideoPath : freeFilePath)(settings.outputPath);
}

async function exportFile(settings: ExportSettings, write: Write): Promise<string> {
  const { outputPath } = settings;
  const wanted = partPath(outputPath);
  // Another running copy may be writing under the same name.
  const part = await writeNewFile(wanted, '').catch((error) => {
    throw inPlainWords(error, wanted, outputPath);
  });
  await using _note = await noteHalfMade(part);
  try {
    await write(part);
  } catch (error) {
    await removeQuietly(part);
    throw inPlainWords(error, part, outputPath);
  }
  // Something may have taken the name meanwhile.
  const target = freeTarget(settings);
  await moveFile(part, target).catch((error: Error) => {
    throw new Error(`The file was made but could not replace ${fileNameOf(target)}: ${error.message}`);
  });
  await flushName(target);
  return target;
}

async function exportFrames(settings: ExportSettings, write: Write): Promise<string> {
  const { outputPath } = settings;
  const fail = (error: NodeJS.ErrnoException): never => {
    const { message } = inPlainWords(error, `${error.path}`, outputPath) as Error;
    throw new Error(`Could not write the frames: ${message}`);
  };
  const making = makeFolderBeside(partPathFor(outputPath, `${PART_MARK}-`)).catch(fail);
  const written = await whileThere(making, async (folder) => {
    // With the rights that the user's folders have.
    const part = join(folder, 'frames');
    await mkdir(part);
    await write(part);
    const target = freeTarget(settings);
    await moveFile(part, target).catch(fail);
    return target;
  });
  await flushName(written);
  return written;
}

const PART_MARK = '.velloc-part';

/** FFmpeg goes by the ending. */
function partPath(outputPath: string): string {
  return partPathFor(splitExt(outputPath).ext ? outputPath : `${outputPath}.mp4`, PART_MARK);
}
