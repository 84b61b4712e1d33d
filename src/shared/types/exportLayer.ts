// What a layer of an export's picture is: one kind for each way in which pictures get there. A planned layer is known
// from the project alone; a ready one also from its file, and only of ready ones FFmpeg's filters are made.
//
// All times are seconds of the edit, whichever slice of it is made: `ffmpegSec` turns them into those that FFmpeg counts.

import type { OwnTime } from '../compose/ownTime';
import type { FrameLoop } from '../export/frameReading';
import type { ColorGrade } from './grade';
import type { ChromaKey } from './key';
import type { FileClock } from './media';
import type { ClipEvent, ClipTransform } from './project';
import type { Fade, FileStretch } from './timing';

export type PlannedLayer = (PlannedFilm | PlannedStill | PlannedMovingTitle | PlannedStrip) & {
  /** Words, a light or a shape over what is below. */
  isOverlay?: true;
};
export type ReadyLayer = Film | Animation | Still | MovingTitle | Strip;

/** A picture clip of a shown video track, over its transition window. */
interface Shown {
  clipId: string;
  /** When it is first drawn. */
  startSec: number;
  durSec: number;
}

/** Shown from a picture or a film. */
interface FromFile extends Shown {
  path: string;
  /** The picture's size in pixels; the canvas's where it is unknown. */
  srcW: number;
  srcH: number;
  fades: Fade[];
}

/** Laid on the canvas where the clip's transform and events have it. */
export interface Placed extends FromFile {
  transform: ClipTransform;
  events: ClipEvent[];
  /** The clip's own start, from which events count. */
  clipStartSec: number;
}

interface PlannedLook {
  /** Null shows the picture as shot. */
  grade: ColorGrade | null;
  /** Applied before the grade. */
  key: ChromaKey | null;
}

/** The grade and the key of a picture, once their tables are written. */
export interface ReadyLook {
  grade: ReadyGrade | null;
  /** Null also where the picture is keyed already. */
  key: ReadyKey | null;
}

export interface ReadyGrade {
  readonly amounts: ColorGrade;
  /** The file name of its table; null where the basic amounts are all there is to it. */
  readonly table: string | null;
}

export interface ReadyKey {
  readonly key: ChromaKey;
  readonly tables: KeyTables;
}

/** The file names of a key's tables. */
export interface KeyTables {
  readonly matte: string;
  /** Null where what stays keeps its colours. */
  readonly color: string | null;
}

export interface PlannedFilm extends Placed, PlannedLook {
  kind: 'film';
  /** Before the stretch its first picture is held, and after it the last one. */
  stretch: FileStretch;
}

export interface Film extends Placed, ReadyLook {
  kind: 'film';
  stretch: FileStretch;
  clock: FileClock;
  colors: FilmColors;
  /** The codec of a film that lets others show through; null for other films. */
  alphaCodec: string | null;
}

export interface FilmColors {
  /** What FFmpeg does to a film that doesn't keep its colours as HD video does. */
  toHd: string | null;
  /** HDR films and others whose light is not that of ordinary video are slow to convert. */
  hasOtherLight: boolean;
  /** More than 8 bits for each colour, which a grade would show: the film keeps them until then. */
  isDeep: boolean;
}

/** A picture file. Only reading it tells whether it moves by itself. */
export interface PlannedStill extends Placed, PlannedLook {
  kind: 'still';
  /** How a picture that moves is read; null for a picture that the program made, which never moves. */
  ifMoving: FileStretch | null;
}

export interface Still extends Placed, ReadyLook {
  kind: 'still';
  /** Nothing shows through it. */
  isSolid: boolean;
}

/** A picture that moves by itself, read as a film is. */
export interface Animation extends Placed, ReadyLook {
  kind: 'animation';
  stretch: FileStretch;
  clock: FileClock;
}

/** A title that rolls or crawls: a still picture that slides over the canvas. */
interface Sliding extends FromFile {
  kind: 'movingTitle';
  motion: LayerMotion;
  opacity: number;
  /** The background colour of a title card, which stands still behind it. */
  backdrop: string | null;
}

export interface PlannedMovingTitle extends Sliding, PlannedLook {}
export interface MovingTitle extends Sliding, ReadyLook {}

/** A straight slide, in canvas pixels. */
export interface LayerMotion extends OwnTime {
  /** The picture's top left corner when the slide begins. */
  x0: number;
  y0: number;
  /** The picture's top left corner when the slide ends. */
  x1: number;
  y1: number;
  w: number;
  h: number;
}

/** A clip that the window draws. Its frames are finished: they are faded and at their place. */
export interface PlannedStrip extends Shown {
  kind: 'strip';
  /** Null until they are drawn; without any the clip is left out. */
  frames: StripFrames | null;
}

export interface Strip extends Shown {
  kind: 'strip';
  frames: StripFrames;
}

/** The picture files of a drawn clip, and the place on the canvas where they are laid. */
export interface StripFrames extends StripBox {
  /** The printf-style name of the files, numbered from 0. */
  pattern: string;
  count: number;
  /** What FFmpeg repeats of the files. */
  loops?: FrameLoop[];
}

/** A place on the canvas, in pixels; all four numbers are even. */
export interface StripBox {
  x: number;
  y: number;
  w: number;
  h: number;
}
