import type { Clip, MediaAsset } from '#shared/types/project';

/** The clip that the inspector shows: the first of the selected ones. */
export interface ShownClip {
  readonly clip: Clip;
  readonly asset: MediaAsset | undefined;
  readonly isOnVideoTrack: boolean;
}

/** Settings of the selected clip that a part of the program adds to the inspector, in columns of their own. */
export interface ClipPanel {
  /** Where its columns are packed: before the clip's place and speed, between these and its facts, or after all. */
  readonly stands: 'first' | 'beforeFacts' | 'last';
  /** All as wide as the panel has room for; one that needs more says so by `--least-width`. */
  readonly columns: readonly HTMLElement[];
  /** The columns are hidden for clips that have no such settings. */
  serves(shown: ShownClip): boolean;
  /** What is drawn besides the clip's own record, as plain data. */
  alsoDraws?(clip: Clip): unknown;
  /**
   * Called silently when something drawn has changed or the playhead has come to another event of the clip.
   * Without a clip the panel ends whatever it has going on.
   */
  show(clip: Clip | null): void;
}

/** A panel that takes the place of the clip's while none is selected, such as a track's. */
export interface OpenedPanel {
  readonly title: string;
  readonly el: HTMLElement;
  /** What is drawn, as plain data; null while the panel is not open. */
  draws(): unknown;
  /** Names what a playhead that moves by itself changes: the event that it is in. */
  eventAtPlayhead?(): string;
  show(): void;
  hide(): void;
}
