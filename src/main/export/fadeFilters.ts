// The fades of a clip's transitions. FFmpeg counts them from the layer's or the sound's own start.

import type { Fade } from '#shared/types/timing';
import { num } from './ffmpegFormat';

const SHORTEST_SEC = 0.0001;

export function pictureFadeFilters(fades: readonly Fade[], layerStartSec: number): string[] {
  return fadeFilters('fade', fades, layerStartSec, ({ kind }) => (kind === 'alpha' ? ':alpha=1' : ''));
}

export function soundFadeFilters(fades: readonly Fade[], soundStartSec: number): string[] {
  return fadeFilters('afade', fades, soundStartSec, () => '');
}

export function hasAlphaFade(fades: readonly Fade[]): boolean {
  return fades.some(({ kind }) => kind === 'alpha');
}

function fadeFilters(
  name: string,
  fades: readonly Fade[],
  startSec: number,
  option: (fade: Fade) => string,
): string[] {
  return fades.flatMap((fade) => {
    const fromSec = Math.max(fade.fromSec, startSec);
    const durSec = fade.toSec - fromSec;
    if (durSec <= SHORTEST_SEC) return [];
    return `${name}=t=${fade.dir}:st=${num(fromSec - startSec)}:d=${num(durSec)}${option(fade)}`;
  });
}
