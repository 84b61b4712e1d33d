// The project: the whole edit as one plain document, stored as JSON.
// It holds nothing that can be worked out from it, such as a clip's length or end.

import type { CaptionCue, CaptionFile, FillerMark } from './captions';
import type { Denoise } from './denoise';
import type { DrawnDocs, DrawnKind, DrawnMark } from './drawn';
import type { TrackFx } from './fx';
import type { ColorGrade } from './grade';
import type { ChromaKey } from './key';
import type { MotionDoc } from './motion';
import type { StoryboardDoc } from './storyboard';
import type { TintTrack } from './tint';
import type { TitleDoc } from './title';

export interface Project {
  /** PROJECT_FORMAT_VERSION in every document that has been opened. */
  formatVersion: number;
  name: string;
  canvas: Canvas;
  /** The media bin, in the order the files were added. */
  assets: MediaAsset[];
  /** From top to bottom, every video track above every audio track. */
  tracks: Track[];
  /** The clips of all tracks, in no particular order. Clips on one track may touch but never overlap. */
  clips: Clip[];
  guides: Guide[];
  captionFiles: CaptionFile[];
  /** Lines that no sound speaks, in timeline seconds. All others belong to the media that speak them. */
  captions?: CaptionCue[];
  /** The code of the language of these lines, such as "de"; missing when nobody has told it. */
  captionsLanguage?: string;
  /** Sorted by time. */
  markers: Marker[];
  /** Missing or null: no tint track. */
  tint?: TintTrack | null;
}

export interface Canvas {
  presetId: CanvasPresetId;
  /** Whole pixels, as is the height. */
  width: number;
  height: number;
  fps: number;
  /** #rrggbb. */
  backgroundColor: string;
}

/** A media file, a picture that the program made, or the entry behind the drawn clips of a kind. */
export interface MediaAsset extends Partial<Record<DrawnKind, DrawnMark>> {
  id: string;
  name: string;
  /** Absolute. */
  path: string;
  kind: MediaKind;
  /** Source seconds; for a still picture the length of a new clip. */
  durationSec: number;
  /** Pixels; null when unknown and for sound, as is the height. */
  width: number | null;
  height: number | null;
  /** Null for stills and sound. */
  fps: number | null;
  hasVideo: boolean;
  hasAudio: boolean;
  /** Source seconds, as are the fillers. */
  captions?: CaptionCue[];
  /** The code of the language that is spoken, such as "de"; missing when nobody has told it. */
  captionsLanguage?: string;
  fillers?: FillerMark[];
  /** What a storyboard page's picture is drawn from. */
  storyboard?: StoryboardDoc;
  /** What a title's picture is drawn from. */
  title?: TitleDoc;
  /** Clock in ms of the last rewrite of the picture; every view reloads it when this changes. */
  version?: number;
}

export type MediaKind = 'video' | 'audio' | 'image';

export interface Track {
  id: string;
  kind: TrackKind;
  name: string;
  /** Audio tracks only. */
  muted: boolean;
  /** Video tracks only. */
  hidden: boolean;
  locked: boolean;
  /** Video tracks; missing shows every clip as shot. */
  grade?: ColorGrade;
  /** Audio tracks; missing plays the track as it is. */
  fx?: TrackFx;
}

export type TrackKind = 'video' | 'audio';

/** A piece of an asset on a track. A drawn one without a document has the default for the canvas. */
export interface Clip extends Partial<DrawnDocs> {
  id: string;
  assetId: string;
  trackId: string;
  /** At least 0. */
  timelineStartSec: number;
  /** Source seconds, as is the out point. A still picture has no end to stay within. */
  sourceInSec: number;
  sourceOutSec: number;
  /** 2 is twice as fast and half as long. Fitting the timeline to a length may pass MAX_SPEED. */
  speed: number;
  /** Clips that share it move, trim, cut and delete together. */
  linkGroupId: string | null;
  /** A factor from 0 to MAX_VOLUME. */
  volume: number;
  muted: boolean;
  /** LOW_CUT_OFF is no filter. */
  lowCutHz: number;
  /** HIGH_CUT_OFF is no filter. */
  highCutHz: number;
  transform: ClipTransform;
  /** Sorted by start. */
  events: ClipEvent[];
  /** Missing or null is a plain cut. The cross fade of a join lives on the later clip. */
  transitionIn?: Transition | null;
  /** Only used where no clip touches the end. */
  transitionOut?: Transition | null;
  /** Cross-fade anchors in source seconds; missing or null is none, and one outside the clip waits. */
  anchorIn?: number | null;
  anchorOut?: number | null;
  /** Video clips. */
  key?: ChromaKey;
  /** Audio clips. */
  denoise?: Denoise;
  /** Still pictures. */
  motion?: MotionDoc;
  /** Pieces of a still picture; missing in one that is whole. */
  cutAway?: CutAway;
}

/** What lies before and after a piece of the animation that the whole picture plays, in timeline seconds. */
export interface CutAway {
  beforeSec: number;
  afterSec: number;
}

/** Where a clip's picture sits on the canvas. */
export interface ClipTransform {
  fitMode: FitMode;
  /** From the canvas's centre to the picture's, in canvas pixels, as is y. */
  x: number;
  y: number;
  /** Applied after the fit, from MIN_SCALE to MAX_SCALE. */
  scale: number;
  /** Clockwise. Nothing in the editor sets it, but a stored value is honoured. */
  rotationDeg: number;
  /** 0 to 1. */
  opacity: number;
}

/** "fill" covers the canvas, "fit" shows the whole picture, "custom" is sized like a fit and placed by hand. */
export type FitMode = 'fill' | 'fit' | 'custom';

/** A timed change of a clip's settings: they glide to the event's values over its length, then hold. */
export interface ClipEvent {
  id: string;
  /** Timeline seconds from the clip's start. */
  atSec: number;
  durSec: number;
  scale: number;
  x: number;
  y: number;
  speed?: number;
  opacity?: number;
  volume?: number;
  lowCutHz?: number;
  highCutHz?: number;
  /** Settings of a drawn clip, by their names in its document. */
  params?: Record<string, ParamValue>;
}

/** A number, or a colour as #rrggbb. */
export type ParamValue = number | string;

export interface Transition {
  kind: TransitionKind;
  /** From MIN_TRANSITION_SEC to MAX_TRANSITION_SEC. */
  durationSec: number;
  /** The share of a cross fade that lies before the join, 0 to 1; missing is a half. */
  lead?: number;
}

export type TransitionKind = 'crossfade' | 'fadeBlack';

export interface Marker {
  id: string;
  /** Timeline seconds, at least 0. */
  atSec: number;
  /** Never empty. */
  name?: string;
}

/** A line over the preview, for the eye only: guides are no part of undo. */
export interface Guide {
  id: string;
  /** "h" lies across the canvas, "v" stands upright. */
  axis: 'h' | 'v';
  /** 0 to 1 of the canvas's height for "h", of its width for "v". */
  at: number;
}

export const PROJECT_FORMAT_VERSION = 8;

export const CANVAS_PRESETS = {
  landscape_1080p: {
    presetId: 'landscape_1080p',
    width: 1920,
    height: 1080,
    fps: 30,
    backgroundColor: '#000000',
  },
  portrait_1080p: {
    presetId: 'portrait_1080p',
    width: 1080,
    height: 1920,
    fps: 30,
    backgroundColor: '#000000',
  },
} as const;
export type CanvasPresetId = keyof typeof CANVAS_PRESETS;

export const MAX_VOLUME = 4;
export const LOW_CUT_OFF = 0;
export const HIGH_CUT_OFF = 20000;

export const MIN_SPEED = 0.1;
export const MAX_SPEED = 30;

export const MIN_SCALE = 0.05;
export const MAX_SCALE = 10;

export const MIN_TRANSITION_SEC = 0.1;
export const MAX_TRANSITION_SEC = 5;
export const DEFAULT_TRANSITION_SEC = 1;

/** Times closer than this, in seconds, count as equal when editing. */
export const TIME_EPS = 0.0001;

export function makeCanvas(presetId: CanvasPresetId): Canvas {
  return { ...CANVAS_PRESETS[presetId] };
}

export function defaultTransform(fitMode: FitMode = 'fill'): ClipTransform {
  return { fitMode, x: 0, y: 0, scale: 1, rotationDeg: 0, opacity: 1 };
}

/** The number counts the tracks of one kind, in the order they were added. */
export function makeTrack(id: string, kind: TrackKind, number: number): Track {
  const name = `${kind === 'video' ? 'Video' : 'Audio'} ${number}`;
  return { id, kind, name, muted: false, hidden: false, locked: false };
}

export function createEmptyProject(name: string, presetId: CanvasPresetId): Project {
  return {
    formatVersion: PROJECT_FORMAT_VERSION,
    name,
    canvas: makeCanvas(presetId),
    assets: [],
    tracks: [
      makeTrack('v2', 'video', 2),
      makeTrack('v1', 'video', 1),
      makeTrack('a1', 'audio', 1),
      makeTrack('a2', 'audio', 2),
    ],
    clips: [],
    guides: [],
    captionFiles: [],
    markers: [],
  };
}
