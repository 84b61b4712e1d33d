/*
 * Derives a transcript and chapters from a project and hands them to the main process with the
 * video's path and duration. A problem with the chapters doesn't stop the transcript: it travels
 * along as a note on the result.
 */
import { timelineCaptions } from '#shared/captions/timelineCaptions';
import { buildExportPlan } from '#shared/export/exportPlan';
import { NOTHING_WRITTEN } from '#shared/publish/describePublish';
import { markerChapters } from '#shared/publish/markerChapters';
import { timedTranscript } from '#shared/publish/timedTranscript';
import type { Project } from '#shared/types/project';
import type { PublishTextResult } from '#shared/types/publish';
import { ports } from '../state/ports';

/**
 * Has the texts for publishing written beside a video, from the edit that it shows. Null when that has neither
 * captions nor markers. Never fails.
 */
export async function writePublishText(
  project: Project,
  videoPath: string,
): Promise<PublishTextResult | null> {
  const { durationSec } = buildExportPlan(project);
  const transcript = timedTranscript(timelineCaptions(project));
  const { text: chapters, problem } = markerChapters(project.markers, durationSec);
  // Spreading the empty object adds no key, so chapterNote exists only when there was a problem.
  const note = problem === null ? {} : { chapterNote: problem };
  const failed = (message: string): PublishTextResult => ({ status: 'failed', paths: [], message, ...note });
  // With no transcript, chapters alone are enough to go on; with neither, a chapter problem gives
  // a failed result instead of null.
  if (transcript === '' && chapters === null) return problem === null ? null : failed(NOTHING_WRITTEN);
  try {
    const request = { videoPath, transcript, durationSec, ...(chapters !== null && { chapters }) };
    return { ...(await ports.main.publishMake(request)), ...note };
  } catch (error) {
    return failed((error as Error).message);
  }
}
