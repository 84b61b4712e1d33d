// How a clip's source runs over its time on the timeline, and the stretch in which it is drawn or heard.

/** A stretch of constant acceleration; a clip's pieces cover every offset from 0 on without gaps. */
export interface SpeedPiece {
  /** Timeline seconds from the clip's start. The last piece has no end: its t1 is Infinity. */
  t0: number;
  t1: number;
  /** The speeds at t0 and t1. */
  v0: number;
  v1: number;
  /** Source seconds from the in point, reached at t0. */
  s0: number;
}

/** Clips without speed events that are faster than this are sampled instead of sped up. */
export const SAMPLE_ABOVE_SPEED = 16;

/** The length of one sampled chunk, in timeline seconds. */
export const SAMPLE_SEC = 1;

/**
 * A movie shows the picture of so much later: a time that falls on the start of a picture, but for its last digits, may
 * else show the one before. It is no full millisecond, by which films of 29.97 pictures a second are late after their
 * first second: that would be a tie, which browser and FFmpeg decide apart.
 */
export const INTO_PICTURE_SEC = 0.00098;

/** A point on the line of a clip's volume or cut-off frequency. */
export interface SoundPoint {
  /** Timeline seconds from the start of the clip, or of the sound that carries the line. */
  atSec: number;
  value: number;
}

/** What is played of a file, and when. */
export interface FileStretch {
  /** Timeline second at which sourceInSec of the file plays. */
  startSec: number;
  /** Timeline seconds for which the file plays. */
  durSec: number;
  /** The stretch of the file that is read, in source seconds. */
  sourceInSec: number;
  sourceDurSec: number;
  speed: number;
  /** Timeline seconds of the file played before the clip's own start. */
  leadSec: number;
  /** Counted from startSec; missing or null where the speed never changes. */
  ramp?: SpeedPiece[] | null;
}

/** The stretch of timeline in which a clip is drawn or heard, with its transitions. */
export interface ClipWindow {
  startSec: number;
  endSec: number;
  fades: Fade[];
}

export interface Fade {
  /**
   * "alpha" makes the picture see-through or the sound quieter, "black" dims the picture to black, and "soft" rounds off
   * a sound that is cut.
   */
  kind: 'alpha' | 'black' | 'soft';
  dir: 'in' | 'out';
  /** Timeline seconds. */
  fromSec: number;
  toSec: number;
}

/** Clips on one track whose edges lie less than this apart, in seconds, touch. */
export const JOIN_EPS = 0.001;
