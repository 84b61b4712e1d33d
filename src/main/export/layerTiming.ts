// How a layer's file becomes the frames that are shown of it.

import { isSampled } from '#shared/speed/sampledSpeed';
import type { Animation, Film } from '#shared/types/exportLayer';
import type { FileClock } from '#shared/types/media';
import { type FileStretch, INTO_PICTURE_SEC } from '#shared/types/timing';
import { num } from '../ffmpeg/ffmpegFormat';
import { readableSec } from '../media/movieInput';
import { isReadEvenly, type LayerTime, shownFrames, stretchFrom } from './layerTime';
import { rampVideoFilters } from './rampFilters';
import { sampledVideoFilters } from './sampleFilters';

/** The layer's frames from 0 on, at the canvas's rate and exactly as many as are made of it. */
export function timingFilters({ stretch, clock }: Film | Animation, time: LayerTime): string[] {
  const { first, fps } = time;
  const read = stretchFrom(stretch, time);
  return [
    ...startFilters(read, clock),
    ...speedFilters(read),
    ...rateFilters(read, first / fps - read.startSec, fps),
    shownFrames(time),
  ];
}

/** Repeats the one frame of a still picture, exactly as often as it is shown. */
export function repeatedStill(time: LayerTime): string[] {
  return ['loop=-1:1', `settb=1/${num(time.fps)}`, 'setpts=N', shownFrames(time)];
}

/** Filters that count time from where the layer begins in its file, not from where that was opened. */
function startFilters({ sourceInSec }: FileStretch, clock: FileClock): string[] {
  const earlySec = sourceInSec - readableSec(sourceInSec, clock);
  // In coarse ticks, other speeds would bring the frames at the wrong moments.
  return earlySec > 0 || clock.tickSec > 0 ? ['settb=AVTB', `setpts=PTS-${num(earlySec)}/TB`] : [];
}

function speedFilters({ speed, leadSec, ramp, durSec }: FileStretch): string[] {
  if (ramp) return rampVideoFilters(ramp, durSec);
  if (isSampled(speed)) return sampledVideoFilters(speed, leadSec, durSec);
  return speed === 1 ? [] : [`setpts=PTS/${num(speed)}`];
}

/** Each frame shows the newest picture of its moment; the first one lies `lateSec` after the file's start. */
function rateFilters(stretch: FileStretch, lateSec: number, fps: number): string[] {
  const rate = `fps=${num(fps)}`;
  const intoPictureSec = INTO_PICTURE_SEC / (isReadEvenly(stretch) ? stretch.speed : 1);
  // The filter rounds to the nearest frame.
  const shiftSec = 0.5 / fps - intoPictureSec - lateSec;
  // A layer that begins before its file can holds the very first picture until then, not the first that fills a frame.
  const fromStart = lateSec < 0 ? ':start_time=0' : '';
  return [
    `setpts=PTS+(${num(shiftSec)})/TB`,
    // The file's last picture stays, also for a layer that begins after it, and its first one is there from the start.
    ...[`${rate}:eof_action=pass${fromStart}`, 'tpad=stop=-1:stop_mode=clone', `${rate}:start_time=0`],
  ];
}
