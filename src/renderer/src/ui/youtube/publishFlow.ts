import { editLanguage } from '#shared/captions/editLanguage';
import { fileNameOf } from '#shared/paths';
import type { PublishJob, PublishOutcome } from '#shared/types/youtube';
import { type Control, ports } from '../../state/ports';
import type { ProjectStore } from '../../state/projectStore';
import { setPanelMode } from '../layout/panelModes';
import type { ThumbnailForPublish } from '../thumbnail/thumbnailCard';
import { openPublishDialog } from './publishDialog';
import { accountForPublishing } from './signIn';

/** Where a finished video and its thumbnail come from. */
export interface PublishSource {
  /** Null when no video was written; the user has been told why. */
  exportForPublish(): Promise<string | null>;
  thumbnailForPublish(videoPath: string): Promise<ThumbnailForPublish>;
}

let source: PublishSource | null = null;
let isPreparing = false;
let last: PublishOutcome | null = null;
const listeners: (() => void)[] = [];

export function setPublishSource(registered: PublishSource): void {
  source = registered;
}

/** How the last publish of this run ended. */
export function lastPublish(): PublishOutcome | null {
  return last;
}

/** Called when a publish has ended, or Google was asked whether the sign-in still holds. */
export function onPublishChange(listener: () => void): void {
  listeners.push(listener);
}

/** From the edit to the dialog that uploads it. Refusals land on the control. */
export async function publishToYouTube(store: ProjectStore, key: Control | null): Promise<void> {
  if (isPreparing || !source) return;
  isPreparing = true;
  try {
    await prepare(store, key, source);
  } catch (error) {
    ports.feedback.refuse(key, `Publish: ${(error as Error).message}`);
  } finally {
    isPreparing = false;
  }
}

async function prepare(store: ProjectStore, key: Control | null, video: PublishSource): Promise<void> {
  const { main, feedback } = ports;
  const { opened } = store;
  const account = await accountForPublishing(key);
  tellListeners();
  if (!account) return;
  setPanelMode('export');
  feedback.status('Publish: getting the video ready...');
  // The video shows the edit as it is now.
  const captionsLanguage = editLanguage(store.project);
  const videoPath = await video.exportForPublish();
  if (videoPath === null) {
    feedback.news('');
    return;
  }
  feedback.status('Publish: getting the thumbnail ready...');
  const thumbnail = await video.thumbnailForPublish(videoPath);
  const files = await main.youtubeFiles(videoPath, captionsLanguage);
  // Another project that was opened meanwhile has nothing to do with this video.
  if (opened.isClosed) return;
  feedback.status('Publish: check the details, then press Upload as Private.');
  openPublishDialog({
    videoPath,
    channel: account.channelTitle,
    files,
    captionsLanguage,
    thumbnailPath: thumbnail.path,
    thumbnailNote: thumbnail.note,
    onDone: noteOutcome,
  });
}

/** Opens the dialog for an upload that was cut off, and goes on with it at once. */
export async function reviewPublish(job: PublishJob): Promise<void> {
  const { videoPath, thumbnailPath, captionsLanguage } = job;
  const [{ channelTitle }, files] = await Promise.all([
    ports.main.youtubeState(),
    ports.main.youtubeFiles(videoPath, captionsLanguage),
  ]);
  openPublishDialog({
    videoPath,
    channel: channelTitle,
    // The user may have chosen another language than the one in the file's name.
    files: { ...files, captionsPath: job.captionsPath ?? files.captionsPath },
    captionsLanguage,
    thumbnailPath,
    thumbnailNote: thumbnailPath === null ? 'None: YouTube picks a frame.' : fileNameOf(thumbnailPath),
    onDone: noteOutcome,
    unfinished: job,
  });
}

function noteOutcome(outcome: PublishOutcome): void {
  last = outcome;
  tellListeners();
}

function tellListeners(): void {
  for (const listener of listeners) listener();
}
