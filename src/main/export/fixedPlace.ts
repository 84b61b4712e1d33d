// Where a picture is laid that no event moves.

import type { Animation, Film, Still } from '#shared/types/exportLayer';
import { num } from '../ffmpeg/ffmpegFormat';
import { keyReach } from './keyFilters';
import { aroundPart, type PicturePart, placeLayer, radians, type Turn } from './layerGeometry';
import { isSeeThrough, withoutSeeThrough } from './seeThrough';

export interface FixedPlace {
  readonly kind: 'fixed';
  /** Filters that leave of a film what its key has to look at. */
  readonly keyedPart: readonly string[];
  /** Filters that cut the picture and bring it to its size, whatever its colours are. */
  readonly fit: readonly string[];
  /** Filters that turn what nothing shows through, last of all; other pictures are turned with the fit. */
  readonly turn: readonly string[];
  readonly isTurned: boolean;
  readonly fillsCanvas: boolean;
  /** The overlay's position. */
  readonly at: string;
}

/** Null when nothing of the picture shows. */
export function fixedPlace(
  layer: Film | Still | Animation,
  { width, height }: { width: number; height: number },
): FixedPlace | null {
  const { srcW, srcH, key } = layer;
  const placed = placeLayer(srcW, srcH, width, height, layer.transform);
  if (!placed) return null;
  const { crop, outW, outH, cut, x, y } = placed;
  const isScaled = outW !== (crop?.w ?? srcW) || outH !== (crop?.h ?? srcH);
  const keyed = layer.kind === 'film' && key && crop ? aroundPart(crop, layer, keyReach(key.key)) : null;
  const turn = placed.turn ? [turnFilter(placed.turn)] : [];
  return {
    kind: 'fixed',
    keyedPart: keyed ? [cropFilter(keyed)] : [],
    fit: [
      ...(crop ? [cropFilter({ ...crop, x: crop.x - (keyed?.x ?? 0), y: crop.y - (keyed?.y ?? 0) })] : []),
      ...(cut
        ? [`scale=${cut.scaledW}:${cut.scaledH}`, `crop=${outW}:${outH}:${cut.x}:${cut.y}:exact=1`]
        : isScaled
          ? [`scale=${outW}:${outH}`]
          : []),
      ...(isSeeThrough(layer) ? turn : []),
    ],
    turn: isSeeThrough(layer) || !placed.turn ? [] : withoutSeeThrough('yuva444p', turn),
    isTurned: placed.turn !== null,
    fillsCanvas: outW === width && outH === height,
    at: `x=${x}:y=${y}`,
  };
}

function turnFilter({ deg, boxW, boxH }: Turn): string {
  return `rotate=${num(radians(deg))}:ow=${boxW}:oh=${boxH}:c=black@0`;
}

function cropFilter({ x, y, w, h }: PicturePart): string {
  return `crop=${w}:${h}:${x}:${y}`;
}
