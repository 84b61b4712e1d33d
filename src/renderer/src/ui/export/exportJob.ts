import { exportKind } from '#shared/export/exportKinds';
import type { ExportProgress, ExportResult, ExportSettings } from '#shared/types/exportJob';
import type { Project } from '#shared/types/project';
import { drawBeforeClosing } from '../../project/unfinishedWork';
import { completePictures } from '../../state/madePictures';
import { ports } from '../../state/ports';
import { prepareBurnedCaptions } from './captionBurn';
import { prepareDrawnFrames } from './drawnStrips';

/** Without the pictures that the window draws for an export: they follow from the edit, and are added here. */
export type AskedExport = Omit<ExportSettings, 'burnedCaptions' | 'drawnFrames'>;

let running: AbortController | null = null;

/** Runs one export at a time and listens to it. Whatever breaks becomes a failed result. */
export async function runExportJob(
  project: Project,
  asked: AskedExport,
  onProgress: (progress: ExportProgress) => void,
  onDrawing: (words: string) => void = () => {},
): Promise<ExportResult> {
  const end = { outputPath: asked.outputPath, elapsedSec: 0 };
  if (running) return { status: 'failed', ...end, message: 'An export is already running.' };
  running = new AbortController();
  const { signal } = running;
  const stopListening = ports.main.onExportProgress(onProgress);
  try {
    const { hasPicture } = exportKind(asked);
    const drawn = hasPicture ? await drawBeforeClosing(drawPictures(project, signal, onDrawing)) : {};
    const job = ports.main.exportStart(project, { ...asked, ...drawn });
    // It removes what was drawn for it, so it is asked all the same.
    if (signal.aborted) cancelExportJob();
    return await job;
  } catch (error) {
    if (signal.aborted) return { status: 'canceled', ...end };
    return { status: 'failed', ...end, message: (error as Error).message };
  } finally {
    stopListening();
    running = null;
  }
}

export function cancelExportJob(): void {
  running?.abort();
  // A lost main process ends the export by itself.
  ports.main.exportCancel().catch(() => {});
}

async function drawPictures(
  project: Project,
  signal: AbortSignal,
  onDrawing: (words: string) => void,
): Promise<Pick<ExportSettings, 'burnedCaptions' | 'drawnFrames'>> {
  await completePictures(project, () => signal.throwIfAborted());
  const drawnFrames = await prepareDrawnFrames(project, signal, (done, total) =>
    onDrawing(`Drawing frames: ${done} of ${total}.`),
  );
  try {
    const burnedCaptions = await prepareBurnedCaptions(project, signal, (done, total) =>
      onDrawing(`Drawing captions: ${done} of ${total}.`),
    );
    return { ...(drawnFrames && { drawnFrames }), ...(burnedCaptions && { burnedCaptions }) };
  } catch (error) {
    if (drawnFrames) await ports.main.removeDrawnFrames(drawnFrames.dir);
    throw error;
  }
}
