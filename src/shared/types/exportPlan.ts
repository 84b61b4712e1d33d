// What an export will contain, worked out from the project alone.

import type { FrameLoop } from '../export/frameReading';
import type { Denoise } from './denoise';
import type { ColorGrade } from './grade';
import type { ChromaKey } from './key';
import type { ClipEvent, ClipTransform } from './project';
import type { Fade, SoundPoint, SpeedPiece } from './timing';
import type { TintTrack } from './tint';

export interface ExportPlan {
  /** Pixels. */
  width: number;
  height: number;
  fps: number;
  /** #rrggbb. */
  backgroundColor: string;
  /** The end of the last clip on any track; 0 for an empty timeline. */
  durationSec: number;
  /** In drawing order: the first lies at the bottom. */
  pictures: PictureLayer[];
  sounds: SoundItem[];
  /** Missing or null: nothing is tinted. */
  tint?: TintTrack | null;
}

/** What FFmpeg needs to be told to find a second of a file as players do. */
export interface FileClock {
  /** Where the file's time stamps begin, if that is before 0; else 0. */
  startSec: number;
  /** Where its pictures begin: FFmpeg finds nothing before, not even sound. */
  pictureSec: number;
  /** Only whole multiples of this are found exactly; 0 where all are. */
  tickSec: number;
}

/** A picture clip of a shown video track, over its transition window. */
export interface PictureLayer {
  clipId: string;
  path: string;
  /** A still picture. */
  isImage: boolean;
  /** Words, a light or a shape over what is below. */
  isOverlay?: true;
  /** A still picture through which nothing shows; known once the file was read. */
  isSolid?: boolean;
  /** Known once the file was read. */
  clock?: FileClock;
  /** The picture's size in pixels; the canvas's where it is unknown. */
  srcW: number;
  srcH: number;
  /** What FFmpeg does to a movie that doesn't keep its colours as HD video does; known once its file was read. */
  colorFilter?: string | null;
  /** An HDR movie, whose conversion is slow. */
  isHdr?: boolean;
  /** How a movie is stored that lets others show through; missing for the others. */
  alphaCodec?: string;
  /** Timeline second at which the layer is first drawn. */
  startSec: number;
  /** Timeline seconds for which it is drawn. */
  durSec: number;
  /** The clip's own start, from which events and a moving title count. */
  clipStartSec: number;
  /** The stretch of the file that is read, in source seconds; for a still, 0 and the layer's length. */
  sourceInSec: number;
  sourceDurSec: number;
  /** Timeline seconds for which the file's first frame is held before its content starts. */
  padBeforeSec: number;
  /** Timeline seconds for which the last frame is held after the content ends. */
  padAfterSec: number;
  /** 1 for a still. */
  speed: number;
  /** Timeline seconds of the file played before the clip's own start. */
  leadSec: number;
  /** Counted from where the file's content begins; missing or null where the speed never changes. */
  ramp?: SpeedPiece[] | null;
  /** Set for a still picture's file: how it is read should it move by itself. */
  ifMoving?: FileStretch;
  /** A picture that moves by itself, read as a movie is; known once the file was read. */
  isMoving?: true;
  transform: ClipTransform;
  events: ClipEvent[];
  fades: Fade[];
  /** Set for a moving title. */
  motion: LayerMotion | null;
  /** The background colour of a moving title card, drawn still behind it. */
  backdrop: string | null;
  /** Null shows the picture as shot. */
  grade: ColorGrade | null;
  /** The file name of the grade's table; null where the grade needs none. */
  gradeTable?: string | null;
  /** A movie with more than 8 bits for each colour, which a grade would show: it keeps them until then. */
  isDeep?: boolean;
  /** Applied before the grade. */
  key?: ChromaKey | null;
  /** The file names of the key's tables; null where the picture is keyed already. */
  keyTables?: KeyTables | null;
  /** Set for a clip that the window draws: it is laid on from its frames, never from its file. */
  drawn?: true;
  /** The frames of a drawn clip; without any it is left out. */
  frames?: LayerFrames | null;
}

export type FileStretch = Pick<
  PictureLayer,
  'sourceInSec' | 'sourceDurSec' | 'speed' | 'leadSec' | 'ramp' | 'padBeforeSec'
>;

export interface KeyTables {
  readonly matte: string;
  /** Null where what stays keeps its colours. */
  readonly color: string | null;
}

/** A moving title's straight slide, in canvas pixels. */
export interface LayerMotion {
  /** The picture's top left corner at the clip's start. */
  x0: number;
  y0: number;
  /** The same corner at the clip's end. */
  x1: number;
  y1: number;
  w: number;
  h: number;
  clipStartSec: number;
  clipDurSec: number;
}

/** The picture files of a drawn clip, and the place on the canvas where they are laid. */
export interface LayerFrames extends Box {
  /** The printf-style name of the files, numbered from 0. */
  pattern: string;
  count: number;
  /** The number of the one that is shown first; 0 when missing. */
  first?: number;
  /** What FFmpeg repeats of them. */
  loops?: FrameLoop[];
}

/** A place on the canvas, in pixels; all four numbers are even. */
export interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** A heard clip of an unmuted audio track. */
export interface SoundItem {
  clipId: string;
  trackId: string;
  path: string;
  /** Known once the file was read. */
  clock?: FileClock;
  /** Timeline second at which sourceInSec of the file plays. */
  startSec: number;
  /** Timeline seconds heard. */
  durSec: number;
  /** The stretch of the file that is read, in source seconds. */
  sourceInSec: number;
  sourceDurSec: number;
  speed: number;
  /** Timeline seconds of the file played before the clip's own start. */
  leadSec: number;
  /** Counted from the sound's start; missing or null where the speed never changes. */
  ramp?: SpeedPiece[] | null;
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
