// When a layer's frames are shown.

import { frameFrom, frameSpan } from '#shared/project/frameSpan';
import { isSampled } from '#shared/speed/sampledSpeed';
import type { PictureLayer } from '#shared/types/exportPlan';
import { INTO_PICTURE_SEC } from '#shared/types/timing';
import { num } from '../ffmpeg/ffmpegFormat';
import { readableSec } from '../media/movieInput';
import { rampVideoFilters } from './rampFilters';
import { sampledVideoFilters } from './sampleFilters';

/** FFmpeg cuts times down to whole frames, so a frame's time is written a hair past it or before it. */
const HAIR_SEC = 0.000002;

/** The layer's frames from 0 on, at the canvas's rate and exactly as many as it covers. */
export function timingFilters(layer: PictureLayer, fps: number): string[] {
  const { first } = frameSpan(layer, fps);
  const fileStartSec = layer.startSec + layer.padBeforeSec;
  // The held start is whole frames long: the file goes on with the first frame that it fills.
  const heldFrames = Math.max(0, frameFrom(fileStartSec, fps) - first);
  // Many a file's picture ends before its sound, and times between two frames round either way. A second filter
  // for the held end would count wrongly.
  const held = `tpad=start=${heldFrames}:start_mode=clone:stop=-1:stop_mode=clone`;
  return [
    ...startFilters(layer),
    ...speedFilters(layer),
    ...rateFilters(layer, (first + heldFrames) / fps - fileStartSec, fps),
    held,
    shownFrames(layer, fps),
  ];
}

/** The same for a still picture, of which there is one frame. */
export function repeatedStill(layer: PictureLayer, fps: number): string[] {
  return ['loop=-1:1', `settb=1/${num(fps)}`, 'setpts=N', shownFrames(layer, fps)];
}

/** Leaves out what lies before the edit's start, as in a slice of it: FFmpeg rounds times below 0 up, not down. */
export function shownFrames(layer: PictureLayer, fps: number): string {
  const { first, end } = frameSpan(layer, fps);
  return `trim=${first < 0 ? `start_frame=${-first}:` : ''}end_frame=${end - first}`;
}

/** From where the file was opened to where the layer begins in it. */
function startFilters({ sourceInSec, clock }: PictureLayer): string[] {
  const earlySec = sourceInSec - readableSec(sourceInSec, clock);
  // In coarse ticks, other speeds would bring the frames at the wrong moments.
  const isCoarse = clock !== undefined && clock.tickSec > 0;
  return earlySec > 0 || isCoarse ? ['settb=AVTB', `setpts=PTS-${num(earlySec)}/TB`] : [];
}

function speedFilters(layer: PictureLayer): string[] {
  const { speed, leadSec, ramp } = layer;
  const contentSec = layer.durSec - layer.padBeforeSec - layer.padAfterSec;
  if (ramp) return rampVideoFilters(ramp, contentSec);
  if (isSampled(speed)) return sampledVideoFilters(speed, leadSec, contentSec);
  return speed === 1 ? [] : [`setpts=PTS/${num(speed)}`];
}

/** Each frame shows the newest picture of its moment; the first one lies `lateSec` after the file's start. */
function rateFilters(layer: PictureLayer, lateSec: number, fps: number): string[] {
  const rate = `fps=${num(fps)}`;
  const intoPictureSec =
    INTO_PICTURE_SEC / (layer.ramp || isSampled(layer.speed) ? 1 : Math.max(1, layer.speed));
  // The filter rounds to the nearest frame.
  const shiftSec = 0.5 / fps - intoPictureSec - lateSec;
  return [
    `setpts=PTS+(${num(shiftSec)})/TB`,
    // The file's last picture stays, also for a layer that begins after it, and its first one is there from the start.
    ...[`${rate}:eof_action=pass`, 'tpad=stop=-1:stop_mode=clone', `${rate}:start_time=0`],
  ];
}

/** Moves the layer's frames to their place in the edit. */
export function placeInTime(layer: PictureLayer, fps: number): string {
  return `setpts=PTS+${frameTime(frameSpan(layer, fps).first, fps, HAIR_SEC)}/TB`;
}

/** The overlay's option that shows the layer on its own frames only. */
export function enableFor(layer: PictureLayer, fps: number): string {
  const { first, end } = frameSpan(layer, fps);
  return `enable='between(t,${frameTime(first, fps, -HAIR_SEC)},${frameTime(end, fps, -HAIR_SEC)})'`;
}

/** Whole seconds need no hair. */
function frameTime(frame: number, fps: number, hairSec: number): string {
  return num(frame % fps === 0 ? frame / fps : frame / fps + hairSec);
}
