import type { TimeRange } from '#shared/project/time';
import type { ProjectStore } from './projectStore';

/** What edit commands ask of the timeline on screen. */
export interface EditedTimeline {
  /** Marks clips that are about to go in steady red. */
  danger: { mark(clipIds: readonly string[]): void; stop(): void };
  /** One flash along the vertical line at this time. */
  flashAt(sec: number): void;
  /** Zooms and scrolls until the range shows with room on both sides. */
  showRange(startSec: number, endSec: number): void;
  visibleRange(): TimeRange;
  /** While snapping is on, the cut that lies within a few pixels of this time; else the time itself. */
  cutNear(sec: number): number;
  /** Scrolls by this much timeline time; the next notification redraws. */
  shiftView(deltaSec: number): void;
  /** Scrolls to the playhead where it isn't in view. */
  showPlayhead(): void;
}

/** What edit commands ask of the playback clock. */
export interface PlaybackControls {
  readonly isPlaying: boolean;
  play(): void;
  pause(): void;
  /** Plays from the start and stops by itself at the stop. */
  playRange(startSec: number, stopSec: number): void;
}

export interface EditContext {
  store: ProjectStore;
  clock: PlaybackControls;
  timeline: EditedTimeline;
}
