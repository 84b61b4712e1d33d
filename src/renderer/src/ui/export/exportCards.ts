import type { ExportPlan } from '#shared/types/exportPlan';
import type { ProjectStore } from '../../state/projectStore';
import { ExportThumbnailCard } from '../thumbnail/thumbnailCard';
import { ExportYouTubeCard } from '../youtube/youtubeCard';
import { ExportCaptionsCard } from './captionsCard';
import { FileExportCard } from './fileExportCard';
import { frameFolder } from './frameFolder';
import { soundFile } from './soundFile';

/** A section of the export page, about something else than the video. */
export interface ExportCard {
  readonly label: string;
  readonly el: HTMLElement;
  /** Called whenever what an export would write has changed. */
  refresh(plan: ExportPlan): void;
}

/** What the cards use of the page's video. */
export interface VideoSection {
  readonly crf: number;
  exportForPublish(): Promise<string | null>;
}

type MakeColumn = (store: ProjectStore, video: VideoSection) => readonly ExportCard[];

const makeFiles: MakeColumn = (store, video) => [
  new FileExportCard(
    store,
    soundFile(() => video.crf),
  ),
  new FileExportCard(store, frameFolder),
  new ExportCaptionsCard(store),
];

const makePublishing: MakeColumn = (store, video) => {
  const thumbnail = new ExportThumbnailCard(store);
  const youtube = new ExportYouTubeCard(store, {
    exportForPublish: () => video.exportForPublish(),
    thumbnailForPublish: (videoPath) => thumbnail.makeForPublish(videoPath),
  });
  return [thumbnail, youtube];
};

/** Each from top to bottom. */
export const EXPORT_COLUMNS: readonly MakeColumn[] = [makeFiles, makePublishing];
