import type { ExportProgress, ExportResult, ExportSettings } from '#shared/types/exportJob';
import type { Project } from '#shared/types/project';
import { ports } from '../../state/ports';

/** Runs one export and listens to it. Whatever breaks becomes a failed result. */
export async function runExportJob(
  project: Project,
  settings: ExportSettings,
  onProgress: (progress: ExportProgress) => void,
): Promise<ExportResult> {
  const stopListening = ports.main.onExportProgress(onProgress);
  try {
    return await ports.main.exportStart(project, settings);
  } catch (error) {
    const { message } = error as Error;
    return { status: 'failed', outputPath: settings.outputPath, elapsedSec: 0, message };
  } finally {
    stopListening();
  }
}

export function cancelExportJob(): void {
  // A lost main process ends the export by itself.
  ports.main.exportCancel().catch(() => {});
}
