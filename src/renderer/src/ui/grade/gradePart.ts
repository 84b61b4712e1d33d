import type { Track } from '#shared/types/project';

/** What stands in a column of the grade panel, alone or with others. */
export interface GradePart {
  readonly el: HTMLElement;
  /** Silent. Without a track the panel goes away, which ends whatever the part has going on. */
  show(track: Track | null): void;
}
