import type { ExportPlan } from '#shared/types/exportPlan';

/** A section of the export page, about something else than the video. */
export interface ExportCard {
  readonly label: string;
  readonly el: HTMLElement;
  /** Called whenever what an export would write has changed. */
  refresh(plan: ExportPlan): void;
}
