// A layer's key as FFmpeg's filters. A key needs several copies of the picture, so each answer is a graph of its own.

import { keyEdgeOf, ringOffsets, shiftsAlong } from '#shared/key/keyEdge';
import type { ReadyKey } from '#shared/types/exportLayer';
import type { ChromaKey } from '#shared/types/key';
import { EXACT_COLORS } from '../ffmpeg/exactColors';
import { ColorSteps } from './colorSteps';

const COLOR_BLEND_PX = 4;

/** Keys a picture in the size of its file. `id` tells the graphs of several layers apart. */
export function keySteps(ready: ReadyKey | null, id: number): ColorSteps<'rgb'> {
  if (!ready) return new ColorSteps();
  const { key, tables } = ready;
  const { choke, ring } = keyEdgeOf(key) ?? { choke: 0, ring: 0 };
  const graph = new KeyGraph(id);
  const look = (table: string) => `lut3d=file=${table}:interp=tetrahedral`;
  const coloring = tables.color ? look(tables.color) : 'null';

  // The picture that comes in has no name.
  const [source, copy] = graph.split('', 2) as [string, string];
  const looked = graph.step([source], look(tables.matte));
  /** What stays by its colour alone, and what the picture itself lets through. */
  const [matte, own] = graph.steps([looked], 'extractplanes=r+a', 2) as [string, string];
  if (!ring) {
    const kept = graph.step([chokedMatte(graph, matte, choke), own], 'blend=all_mode=multiply');
    return graph.end([graph.step([copy], coloring), kept], 'alphamerge');
  }

  const [forChoke, forCore] = graph.split(matte, 2) as [string, string];
  const [core, ...masks] = graph.split(coreMatte(graph, forCore, ring), 5) as [string, ...string[]];
  const either = graph.step([chokedMatte(graph, forChoke, choke), core], 'blend=all_mode=lighten');
  const kept = graph.step([either, own], 'blend=all_mode=multiply');
  const [forColor, forShot] = graph.split(copy, 2) as [string, string];
  const colored = graph.step([forColor], coloring);
  // All four planes, since some versions turn white black when they take the fourth away.
  const mask = graph.step(masks, 'mergeplanes=0x00102030:gbrap16le');
  return graph.end([graph.step([colored, forShot, mask], 'maskedmerge'), kept], 'alphamerge');
}

/** How far around a pixel its key looks, with what FFmpeg blends in from there when it reads the colours. */
export function keyReach(key: ChromaKey): number {
  const { choke, ring } = keyEdgeOf(key) ?? { choke: 0, ring: 0 };
  return Math.max(choke, ring) + COLOR_BLEND_PX;
}

/** The least in a square around each pixel: copies that lie ever further apart are joined, across and then down. */
function chokedMatte(graph: KeyGraph, matte: string, radius: number): string {
  if (radius === 0) return matte;
  let least = graph.step([matte], withBorder(radius));
  for (const crop of [
    (shift: number, from: number) => `crop=iw-${shift}:ih:${from}:0`,
    (shift: number, from: number) => `crop=iw:ih-${shift}:0:${from}`,
  ]) {
    for (const shift of shiftsAlong(2 * radius + 1)) {
      const [here, there] = graph.split(least, 2) as [string, string];
      least = graph.step(
        [graph.step([here], crop(shift, 0)), graph.step([there], crop(shift, shift))],
        'blend=all_mode=darken',
      );
    }
  }
  return least;
}

/** The least on a ring around each pixel. */
function coreMatte(graph: KeyGraph, matte: string, ring: number): string {
  const offsets = ringOffsets(ring);
  const copies = graph.split(graph.step([matte], withBorder(ring)), offsets.length);
  return offsets
    .map(([right, down], at) =>
      graph.step([copies[at] as string], `crop=iw-${2 * ring}:ih-${2 * ring}:${ring + right}:${ring + down}`),
    )
    .reduce((least, moved) => graph.step([least, moved], 'blend=all_mode=darken'));
}

/** Beyond its border the matte goes on as it ends. */
function withBorder(px: number): string {
  const sides = ['left', 'right', 'top', 'bottom'].map((side) => `${side}=${px}`).join(':');
  return `pad=iw+${2 * px}:ih+${2 * px}:${px}:${px},fillborders=${sides}:mode=smear`;
}

/** A graph of filters, in which each step answers the names of the pictures that it makes. */
class KeyGraph {
  readonly #id: number;
  readonly #steps: string[] = [];
  #names = 0;

  constructor(id: number) {
    this.#id = id;
  }

  step(inputs: readonly string[], filters: string): string {
    return this.steps(inputs, filters, 1)[0] as string;
  }

  split(input: string, copies: number): string[] {
    return this.steps([input], `split=${copies}`, copies);
  }

  steps(inputs: readonly string[], filters: string, outputs: number): string[] {
    const names = Array.from({ length: outputs }, () => `[key${this.#id}_${this.#names++}]`);
    this.#steps.push(`${inputs.join('')}${filters}${names.join('')}`);
    return names;
  }

  /** The whole graph, between the filters before it and those after it. */
  end(inputs: readonly string[], filters: string): ColorSteps<'rgb'> {
    return new ColorSteps(
      ...[`scale=${EXACT_COLORS}`, 'format=gbrap16le'],
      [...this.#steps, `${inputs.join('')}${filters}`].join(';'),
    );
  }
}
