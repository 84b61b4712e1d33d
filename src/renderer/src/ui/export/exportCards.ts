import type { ExportPlan } from '#shared/types/exportPlan';
import type { ProjectStore } from '../../state/projectStore';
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

type MakeCard = (store: ProjectStore, crf: () => number) => ExportCard;

/** In columns, each from top to bottom. */
export const EXPORT_CARDS: readonly (readonly MakeCard[])[] = [
  [
    (store, crf) => new FileExportCard(store, soundFile(crf)),
    (store) => new FileExportCard(store, frameFolder),
  ],
  [(store) => new ExportCaptionsCard(store)],
];
