import type { PictureAt } from '#shared/compose/pictureLayers';
import type { ClipIndex } from '#shared/project/clipIndex';
import type { Clip } from '#shared/types/project';
import type { Drawing } from '../../../drawn/drawing';

/** Moves a layer behind all that belong on screen, in the same order as before. */
export const BEHIND = 1000;

/** What a picture shows: the edit, the time in it, and whether that goes on. */
export interface PictureMoment {
  readonly index: ClipIndex;
  readonly sec: number;
  /** The speed at which media play; 0 while pictures stand still. */
  readonly rate: number;
  readonly isAtRest: boolean;
}

/** What the preview shows, and how time goes on from there. */
export interface Moment extends PictureMoment {
  /** Where playing goes on from the start of the edit; null where it does not. */
  readonly startsOverAtSec: number | null;
  /** How often playing has gone on from the start. */
  readonly lap: number;
  readonly selectedClipIds: readonly string[];
  /** The time whose place and look a clip has. */
  readonly lookSecOf: (clip: Clip) => number;
  /** The time at which a drawn clip moves and fades by itself. */
  readonly ownSecOf: (clip: Clip) => number;
}

/** The canvas on screen. */
export interface Display {
  /** Layout pixels for each canvas pixel. */
  readonly scale: number;
  /** Device pixels for each layout pixel. */
  readonly pixelRatio: number;
  /** The clip that shows its key's matte, and the track that shows what counts as skin. */
  readonly matteClipId?: string | null;
  readonly skinTrackId?: string | null;
}

export interface StackedPicture {
  readonly picture: PictureAt;
  /** 1 for the lowest. */
  readonly level: number;
}

export interface StackedDrawing extends StackedPicture {
  readonly drawing: Drawing;
}
