// What an export will contain, worked out from the project alone.

import type { PlannedLayer, ReadyLayer } from './exportLayer';
import type { SoundItem } from './soundItem';
import type { TintTrack } from './tint';

export interface ExportPlan<Layer = PlannedLayer> {
  /** Pixels. */
  width: number;
  height: number;
  fps: number;
  /** #rrggbb. */
  backgroundColor: string;
  /** The end of the last clip on any track; 0 for an empty timeline. */
  durationSec: number;
  /** In drawing order: the first lies at the bottom. */
  pictures: Layer[];
  sounds: SoundItem[];
  /** Missing or null: nothing is tinted. */
  tint?: TintTrack | null;
}

/** The plan once its files were read: of it FFmpeg's arguments are made. */
export type ReadyPlan = ExportPlan<ReadyLayer>;

/** What is heard of a plan, and for how long. */
export type SoundPlan = Pick<ExportPlan, 'durationSec' | 'sounds'>;
