import type { Denoise } from './denoise';
import type { FileClock } from './media';
import type { Fade, FileStretch, SoundPoint } from './timing';

/** A heard clip of an unmuted audio track. It is heard exactly while its file plays. */
export interface SoundItem extends FileStretch {
  clipId: string;
  trackId: string;
  path: string;
  /** Known once the file was read. */
  clock?: FileClock;
  /** A factor from 0 to MAX_VOLUME. */
  volume: number;
  /** The three lines count from the sound's start; missing or null where the plain value always holds. */
  volumeLine?: SoundPoint[] | null;
  lowCutLine?: SoundPoint[] | null;
  highCutLine?: SoundPoint[] | null;
  fades: Fade[];
  /** LOW_CUT_OFF is no filter. */
  lowCutHz: number;
  /** HIGH_CUT_OFF is no filter. */
  highCutHz: number;
  /** Missing where there is none to apply; null once the path is that of a cleaned copy. */
  denoise?: Denoise | null;
}
