// How far a layer lets through what lies below it.

import { clampOpacity, opacityOnLine, opacityPoints } from '#shared/lines/placementLines';
import type { Placed } from '#shared/types/exportLayer';
import { num } from '../ffmpeg/ffmpegFormat';
import type { LayerTime } from './layerTime';
import { ffmpegSec } from './pictureSlice';

/** None for an opaque layer. `id` tells the filters of several layers apart, which their commands name. */
export function opacityFilters(layer: Placed, id: number, time: LayerTime): string[] {
  const line = opacityPoints(layer);
  if (!line) return plainOpacity(layer.transform.opacity);
  const filter = `lutyuv@opacity${id}`;
  const { first, shownFirst, end, fps } = time;
  const at = (frame: number) => opacityOnLine(line, frame / fps - layer.clipStartSec);
  const commands: string[] = [];
  for (let frame = shownFirst + 1; frame < end; frame += 1) {
    if (at(frame) === at(frame - 1)) continue;
    // Between two frames, so that rounded times don't matter.
    commands.push(`${num(ffmpegSec((frame - 0.5) / fps, first / fps))} ${filter} a ${share(at(frame))}`);
  }
  const own = thinned(filter, at(shownFirst));
  return commands.length > 0 ? [`sendcmd=c='${commands.join(';')}'`, own] : [own];
}

/** Filters for an opacity that never changes; none for an opaque layer. */
export function plainOpacity(stored: number): string[] {
  const opacity = clampOpacity(stored);
  return opacity < 1 ? [thinned('lutyuv', opacity)] : [];
}

function thinned(filter: string, opacity: number): string {
  return `${filter}=y=val:u=val:v=val:a=${share(opacity)}`;
}

function share(opacity: number): string {
  return `val*${num(opacity)}`;
}
