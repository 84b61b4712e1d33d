// Which frames of a layer a slice makes. A layer that runs on into a slice is made from shortly before it, where that
// shows the very same frames.

import { frameAt, frameSpan } from '#shared/project/frameSpan';
import { isSampled } from '#shared/speed/sampledSpeed';
import type { ReadyLayer } from '#shared/types/exportLayer';
import type { Fade, FileStretch } from '#shared/types/timing';
import { num } from '../ffmpeg/ffmpegFormat';
import type { PictureSlice } from './pictureSlice';

/** When a layer is made and shown, in frames and seconds of the edit. */
export interface LayerTime {
  readonly fps: number;
  /** The first frame that is made. */
  readonly first: number;
  /** The first frame that is shown: those before the slice are left out again. */
  readonly shownFirst: number;
  /** The first frame without the layer. */
  readonly end: number;
  /** The frames at the layer's start that are not made. */
  readonly skipped: number;
  /** The first frame of the slice. */
  readonly sliceFirst: number;
  /** Where the layer begins to be made: at its own start, which may lie between two frames, or on a later frame. */
  readonly startSec: number;
  readonly durSec: number;
}

export function layerTime(layer: ReadyLayer, slice: PictureSlice): LayerTime {
  const { fps } = slice;
  const own = frameSpan(layer, fps);
  const first = Math.max(own.first, frameAt(latestStart(layer, slice.startSec), fps));
  const startSec = first === own.first ? layer.startSec : first / fps;
  return {
    fps,
    first,
    shownFirst: Math.max(slice.first, first),
    end: own.end,
    skipped: first - own.first,
    sliceFirst: slice.first,
    startSec,
    durSec: layer.startSec + layer.durSec - startSec,
  };
}

/** From when on a layer has to be made at the latest to be right at a moment. */
function latestStart(layer: ReadyLayer, sec: number): number {
  switch (layer.kind) {
    case 'strip':
      // What FFmpeg repeats it has to read from the beginning.
      return layer.frames.loops?.length ? layer.startSec : sec;
    case 'still':
    case 'movingTitle':
      return fadeStart(layer.fades, sec);
    case 'film':
    case 'animation':
      return Math.min(fadeStart(layer.fades, sec), latestInFile(layer.stretch));
  }
}

/** A fade has to be seen from its beginning. */
function fadeStart(fades: readonly Fade[], sec: number): number {
  const running = fades.filter(({ fromSec, toSec }) => fromSec < sec && sec < toSec);
  return Math.min(sec, ...running.map(({ fromSec }) => fromSec));
}

/** Files end a little before or after their stated end: none is first read this close to it. */
const END_MARGIN_SEC = 1;

function latestInFile(stretch: FileStretch): number {
  const { startSec, durSec } = stretch;
  return isReadEvenly(stretch) ? Math.max(startSec, startSec + durSec - END_MARGIN_SEC) : startSec;
}

/** Whether reading can begin anywhere in a stretch: others are counted from its start. */
export function isReadEvenly({ ramp, speed }: FileStretch): boolean {
  return !ramp && !isSampled(speed);
}

/** What is left of a stretch where its layer begins to be made. */
export function stretchFrom(stretch: FileStretch, { startSec }: LayerTime): FileStretch {
  const skippedSec = startSec - stretch.startSec;
  if (skippedSec <= 0) return stretch;
  const skippedSourceSec = skippedSec * stretch.speed;
  return {
    ...stretch,
    startSec,
    durSec: stretch.durSec - skippedSec,
    sourceInSec: stretch.sourceInSec + skippedSourceSec,
    sourceDurSec: stretch.sourceDurSec - skippedSourceSec,
  };
}

/** Leaves out what lies before the slice: FFmpeg rounds times below 0 up, not down. */
export function shownFrames({ first, shownFirst, end }: LayerTime): string {
  return `trim=${shownFirst > first ? `start_frame=${shownFirst - first}:` : ''}end_frame=${end - first}`;
}

/** FFmpeg cuts times down to whole frames, so a frame's time is written a hair past it or before it. */
const HAIR_SEC = 0.000002;

/** Moves the layer's frames to their place in the slice. */
export function placeInTime({ first, sliceFirst, fps }: LayerTime): string {
  return `setpts=PTS+${frameTime(first - sliceFirst, fps, HAIR_SEC)}/TB`;
}

/** The overlay's option that shows the layer on its own frames only. */
export function enableFor({ first, end, sliceFirst, fps }: LayerTime): string {
  const [from, to] = [first, end].map((frame) => frameTime(frame - sliceFirst, fps, -HAIR_SEC));
  return `enable='between(t,${from},${to})'`;
}

/** Whole seconds need no hair. */
function frameTime(frame: number, fps: number, hairSec: number): string {
  return num(frame % fps === 0 ? frame / fps : frame / fps + hairSec);
}
