// The fades of a clip's transitions. FFmpeg counts them from the layer's or the sound's own start.

import type { Fade } from '#shared/types/timing';
import { num } from '../ffmpeg/ffmpegFormat';
import type { LayerTime } from './layerTime';
import { ffmpegSec } from './pictureSlice';

const SHORTEST_SEC = 0.0001;
/** A short fade that began and ended with a corner would itself click, softly. */
const ROUNDED = ':curve=hsin';

export function pictureFadeFilters(
  fades: readonly Fade[],
  { startSec, first, fps }: LayerTime,
  isSeeThrough: boolean,
): string[] {
  const ofKind = (kind: Fade['kind'], option: string) =>
    fadeFilters(
      'fade',
      fades.filter((fade) => fade.kind === kind),
      startSec,
      option,
    );
  const toBlack = ofKind('black', '');
  const filters = [
    ...(isSeeThrough && toBlack.length > 0 ? [...FROM_ZERO, ...toBlack, ...FROM_BLACK] : toBlack),
    ...ofKind('alpha', ':alpha=1'),
  ];
  const times = [startSec, ...fades.flatMap(({ fromSec, toSec }) => [fromSec, toSec])];
  if (filters.length === 0 || times.every((sec) => isOnFrame(sec, fps))) return filters;

  // FFmpeg rounds a fade's times to the ticks of its clock, which are whole frames here.
  const lateSec = first / fps - startSec;
  return [
    ...['settb=AVTB', `setpts=PTS+${num(lateSec)}/TB`],
    ...filters,
    ...[`setpts=PTS-${num(lateSec)}/TB`, `settb=1/${num(fps)}`],
  ];
}

function isOnFrame(sec: number, fps: number): boolean {
  return Math.abs(sec * fps - Math.round(sec * fps)) < 0.001;
}

/** Black is 16 in video, but where there is an alpha channel FFmpeg fades to 0. */
const FROM_ZERO = ['lutyuv=y=val-16:u=val:v=val'];
const FROM_BLACK = ['lutyuv=y=val+16:u=val:v=val'];

export function soundFadeFilters(fades: readonly Fade[], soundStartSec: number): string[] {
  return fades.flatMap((fade) =>
    fadeFilters('afade', [fade], soundStartSec, fade.kind === 'soft' ? ROUNDED : ''),
  );
}

export function hasAlphaFade(fades: readonly Fade[]): boolean {
  return fades.some(({ kind }) => kind === 'alpha');
}

function fadeFilters(name: string, fades: readonly Fade[], startSec: number, option: string): string[] {
  return fades.flatMap((fade) => {
    const fromSec = Math.max(fade.fromSec, startSec);
    const durSec = fade.toSec - fromSec;
    if (durSec <= SHORTEST_SEC) return [];
    return `${name}=t=${fade.dir}:st=${num(ffmpegSec(fromSec, startSec))}:d=${num(durSec)}${option}`;
  });
}
