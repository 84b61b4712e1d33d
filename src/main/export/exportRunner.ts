import { once } from 'node:events';
import { setTimeout } from 'node:timers/promises';
import { requireAwake } from '#desktop/host/mediaDisks';
import { srtNameFor } from '#shared/captions/fileNames';
import { timelineCaptions } from '#shared/captions/timelineCaptions';
import { toSrt } from '#shared/captions/writeSrt';
import { buildExportPlan } from '#shared/export/exportPlan';
import { withHighlightFrames } from '#shared/export/highlightPlan';
import type { ExportProgress, ExportResult, ExportSettings } from '#shared/types/exportJob';
import type { Project } from '#shared/types/project';
import type { CleanCopies } from '../denoise/cleanCopies';
import { cleanPlan } from '../denoise/cleanPlan';
import { writeWholeFile } from '../files/partFile';
import { partialFilesNote } from '../media/partialFiles';
import { reasonOf } from '../process/lastLines';
import { removeTempFrames } from './frameFolders';
import { freeTarget } from './freeNames';
import { numberedFiles } from './pictureInputs';
import { runExport } from './runExport';

const CLEAR_LIMIT_MS = 5000;

/** One export at a time, from the request to its answer. */
export class ExportRunner {
  readonly #cleanCopies: CleanCopies;
  #running: AbortController | null = null;

  constructor(cleanCopies: CleanCopies) {
    this.#cleanCopies = cleanCopies;
  }

  get busy(): boolean {
    return this.#running !== null;
  }

  cancel(): void {
    this.#running?.abort();
  }

  async start(
    project: Project,
    asked: ExportSettings,
    tell: (progress: ExportProgress) => void,
  ): Promise<ExportResult> {
    try {
      if (this.busy) return failed(asked.outputPath, 'An export is already running.');
      this.#running = new AbortController();
      try {
        return await exportProject(project, asked, this.#cleanCopies, this.#running.signal, tell);
      } finally {
        this.#running = null;
      }
    } finally {
      await removeTempFrames(asked);
    }
  }
}

async function exportProject(
  project: Project,
  asked: ExportSettings,
  cleanCopies: CleanCopies,
  signal: AbortSignal,
  tell: (progress: ExportProgress) => void,
): Promise<ExportResult> {
  await requireAwake(asked.outputPath);
  const settings = { ...asked, outputPath: freeTarget(asked) };
  const plan = withHighlightFrames(buildExportPlan(project), settings.highlights, numberedFiles);
  if (plan.durationSec <= 0) return failed(settings.outputPath, 'The timeline is empty.');

  const partialFiles = partialFilesNote(plan);
  const begun = performance.now();
  const elapsedSec = () => (performance.now() - begun) / 1000;
  let outputPath: string;
  try {
    const cleaned = await cleanPlan(plan, cleanCopies, {
      signal,
      onProgress: (fraction) =>
        tell({ outSec: 0, totalSec: 0, fraction, elapsedSec: elapsedSec(), phase: 'noise' }),
    });
    outputPath = await Promise.race([runExport(cleaned, settings, signal, tell), cancelledLongAgo(signal)]);
  } catch (error) {
    const end = { outputPath: settings.outputPath, elapsedSec: elapsedSec() };
    return signal.aborted
      ? { status: 'canceled', ...end }
      : { status: 'failed', ...end, message: reasonOf(error as Error) };
  }
  const captions = settings.audioOnly || settings.pngFrames ? {} : await writeCaptions(project, outputPath);
  const message = [await partialFiles, captions.message].filter(Boolean).join(' ');
  return { status: 'done', outputPath, elapsedSec: elapsedSec(), ...captions, ...(message && { message }) };
}

/** Waits for what is being cleared away, but not for a disk that has stopped answering. */
async function cancelledLongAgo(signal: AbortSignal): Promise<never> {
  if (!signal.aborted) await once(signal, 'abort');
  await setTimeout(CLEAR_LIMIT_MS, undefined, { ref: false });
  throw signal.reason;
}

function failed(outputPath: string, message: string): ExportResult {
  return { status: 'failed', outputPath, elapsedSec: 0, message };
}

/** The captions of the edit go beside its video. */
async function writeCaptions(
  project: Project,
  videoPath: string,
): Promise<Pick<ExportResult, 'captionsPath' | 'message'>> {
  const cues = timelineCaptions(project);
  if (cues.length === 0) return {};
  const captionsPath = srtNameFor(videoPath);
  try {
    await writeWholeFile(captionsPath, toSrt(cues));
    return { captionsPath };
  } catch (error) {
    const why = (error as Error).message;
    return { message: `The video was written, but its captions could not be: ${why}` };
  }
}
