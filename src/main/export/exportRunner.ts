/*
 * Carries one export from the request to an answer of done, failed or canceled. `start` takes the
 * single slot, then the project becomes a plan, gets cleaned sound and effects where the export
 * has sound, and goes to `runExport`. One abort signal runs through the making of sound and the
 * writing, so `cancel` reaches both. Captions come last, because their name follows the path that
 * `runExport` answers.
 */
import { once } from 'node:events';
import { setTimeout } from 'node:timers/promises';
import { requireAwake } from '#desktop/host/mediaDisks';
import { editLanguage } from '#shared/captions/editLanguage';
import { srtNameFor } from '#shared/captions/fileNames';
import { timelineCaptions } from '#shared/captions/timelineCaptions';
import { toSrt } from '#shared/captions/writeSrt';
import { withDrawnFrames } from '#shared/export/drawnFrames';
import { exportKind } from '#shared/export/exportKinds';
import { buildExportPlan } from '#shared/export/exportPlan';
import type { CaptionCue } from '#shared/types/captions';
import type {
  ExportPhase,
  ExportProgress,
  ExportResult,
  ExportSettings,
  PassProgress,
} from '#shared/types/exportJob';
import type { ExportPlan } from '#shared/types/exportPlan';
import type { Project } from '#shared/types/project';
import type { CleanCopies } from '../denoise/cleanCopies';
import { cleanPlan } from '../denoise/cleanPlan';
import { requireShortName, writeWholeFile } from '../files/partFile';
import { partialFilesNote } from '../media/partialFiles';
import type { RenderWish } from '../media/renderCache';
import { reasonOf } from '../process/lastLines';
import { noteSources } from './changedSources';
import { removeTempFrames } from './frameFolders';
import { numberedFiles } from './pictureInputs';
import { freeTarget, runExport } from './runExport';
import { withStems } from './withStems';

const CLEAR_LIMIT_MS = 5000;

/** What makes cleaned sound and plug-in effects, which an export takes as files. */
interface MadeSound {
  readonly cleanCopies: CleanCopies;
  readonly effectStems: {
    /** The sounds of all tracks that are heard through plug-ins, by track. */
    readonly all: (plan: ExportPlan, project: Project, wish: RenderWish) => Promise<Map<string, string>>;
  };
}

/** One export at a time, from the request to its answer. */
export class ExportRunner {
  readonly #madeSound: MadeSound;
  /**
   * Both the lock and the handle for cancelling: it is set exactly while an export runs.
   */
  #running: AbortController | null = null;

  constructor(madeSound: MadeSound) {
    this.#madeSound = madeSound;
  }

  get busy(): boolean {
    return this.#running !== null;
  }

  /**
   * Only asks for the end, and does nothing when no export runs. The answer still comes from
   * `start`.
   */
  cancel(): void {
    this.#running?.abort();
  }

  async start(
    project: Project,
    asked: ExportSettings,
    tell: (progress: ExportProgress) => void,
  ): Promise<ExportResult> {
    try {
      // Nothing is awaited between this check and the assignment below, so two requests cannot
      // both get through.
      if (this.busy) return failed(asked.outputPath, 'An export is already running.');
      this.#running = new AbortController();
      try {
        // The `await` matters: without it the slot would be free again while the export is still
        // being written.
        return await exportProject(project, asked, this.#madeSound, this.#running.signal, tell);
      } finally {
        this.#running = null;
      }
    } finally {
      // Runs for a refused request too, and takes the settings as they were asked, not the copy
      // with another output path.
      await removeTempFrames(asked);
    }
  }
}

async function exportProject(
  project: Project,
  asked: ExportSettings,
  madeSound: MadeSound,
  signal: AbortSignal,
  tell: (progress: ExportProgress) => void,
): Promise<ExportResult> {
  await requireAwake(asked.outputPath);
  const settings = { ...asked, outputPath: freeTarget(asked) };
  const plan = withDrawnFrames(buildExportPlan(project), settings.drawnFrames, numberedFiles);
  if (plan.durationSec <= 0) return failed(settings.outputPath, 'The timeline is empty.');

  const { hasSound, hasTexts } = exportKind(settings);
  const cues = hasTexts ? timelineCaptions(project) : [];
  const captionsPathFor = (videoPath: string) => srtNameFor(videoPath, editLanguage(project));
  const partialFiles = partialFilesNote(plan);
  // Has to come before anything is read, as the first look at the files is what the later one is
  // compared with.
  const changedSources = noteSources(plan);
  const begun = performance.now();
  const elapsedSec = () => (performance.now() - begun) / 1000;
  const tellPass = (progress: PassProgress) => tell({ ...progress, elapsedSec: elapsedSec() });
  let outputPath: string;
  try {
    await requireShortName(settings.outputPath);
    if (cues.length > 0) await requireShortName(captionsPathFor(settings.outputPath));
    // Making sound reports only a fraction; the two zeros stand where writing would tell seconds.
    const wish = (phase: ExportPhase) => ({
      signal,
      onProgress: (fraction: number) => tellPass({ outSec: 0, totalSec: 0, fraction, phase }),
    });
    const heard = hasSound ? await withMadeSound(plan, project, madeSound, wish) : plan;
    // The second promise never fulfils, so a path can only come from `runExport`. After a cancel,
    // whichever settles first ends the wait, at the latest after five seconds.
    outputPath = await Promise.race([runExport(heard, settings, signal, tellPass), cancelledLongAgo(signal)]);
  } catch (error) {
    const end = { outputPath: settings.outputPath, elapsedSec: elapsedSec() };
    // The signal decides, not the error: whatever fails after a cancel counts as canceled.
    return signal.aborted
      ? { status: 'canceled', ...end }
      : { status: 'failed', ...end, message: reasonOf(error as Error) };
  }
  const captions = await writeCaptions(cues, captionsPathFor(outputPath));
  const notes = [await partialFiles, await changedSources(), captions.message];
  const message = notes.filter(Boolean).join(' ');
  // `message` must follow `captions`, whose own message is already part of the joined one and
  // would otherwise replace it. With no notes the key is left out.
  return { status: 'done', outputPath, elapsedSec: elapsedSec(), ...captions, ...(message && { message }) };
}

/** The plan as it sounds with noise reduction and plug-in effects. */
async function withMadeSound(
  plan: ExportPlan,
  project: Project,
  { cleanCopies, effectStems }: MadeSound,
  wish: (phase: ExportPhase) => RenderWish,
): Promise<ExportPlan> {
  const cleaned = await cleanPlan(plan, cleanCopies, wish('noise'));
  return withStems(cleaned, await effectStems.all(plan, project, wish('effects')));
}

/** Gives a cancelled export time to remove its files, but doesn't wait for a disk that has stopped answering. */
async function cancelledLongAgo(signal: AbortSignal): Promise<never> {
  // An aborted signal does not fire again, so waiting for the event then would never end.
  if (!signal.aborted) await once(signal, 'abort');
  // Without a reference, this timer does not keep the process alive by itself.
  await setTimeout(CLEAR_LIMIT_MS, undefined, { ref: false });
  throw signal.reason;
}

function failed(outputPath: string, message: string): ExportResult {
  return { status: 'failed', outputPath, elapsedSec: 0, message };
}

/** The captions of the edit go beside its video. */
async function writeCaptions(
  cues: readonly CaptionCue[],
  captionsPath: string,
): Promise<Pick<ExportResult, 'captionsPath' | 'message'>> {
  // Without cues no file is written and the result names no captions path.
  if (cues.length === 0) return {};
  try {
    await writeWholeFile(captionsPath, toSrt(cues));
    return { captionsPath };
  } catch (error) {
    const why = (error as Error).message;
    // Answered rather than thrown: the video is complete by now, so the export stays done and only
    // carries a note.
    return { message: `The video was written, but its captions could not be: ${why}` };
  }
}
