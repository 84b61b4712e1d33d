/*
 * Lists the makers of the cards that stand beside the video on the export page, one maker per
 * column. The page calls each with its store and with itself as the VideoSection, then lays the
 * columns out in the array's order.
 */
import type { ProjectStore } from '../../state/projectStore';
import { ExportThumbnailCard } from '../thumbnail/thumbnailCard';
import { ExportYouTubeCard } from '../youtube/youtubeCard';
import { ExportCaptionsCard } from './captionsCard';
import type { ExportCard } from './exportCard';
import { FileExportCard } from './fileExportCard';
import { frameFolder } from './frameFolder';
import { soundFile } from './soundFile';

/** What the cards use of the page's video. */
export interface VideoSection {
  readonly crf: number;
  exportForPublish(): Promise<string | null>;
}

type MakeColumn = (store: ProjectStore, video: VideoSection) => readonly ExportCard[];

/**
 * The sound card gets the quality as a function, so it can read the value chosen by then, not the
 * one at construction.
 */
const makeFiles: MakeColumn = (store, video) => [
  new FileExportCard(
    store,
    soundFile(() => video.crf),
  ),
  new FileExportCard(store, frameFolder),
  new ExportCaptionsCard(store),
];

const makePublishing: MakeColumn = (store, video) => {
  // Made first, because the publishing card calls back into it.
  const thumbnail = new ExportThumbnailCard(store);
  const youtube = new ExportYouTubeCard(store, {
    exportForPublish: () => video.exportForPublish(),
    thumbnailForPublish: (videoPath) => thumbnail.makeForPublish(videoPath),
  });
  return [thumbnail, youtube];
};

/** The cards of each column, from top to bottom. */
export const EXPORT_COLUMNS: readonly MakeColumn[] = [makeFiles, makePublishing];
