// The frame around a storyboard page: eight bevelled faces, lit from the top left.

import type { Rgb } from '#shared/colors';
import type { Surface } from '../../drawn/surface';

type Point = readonly [x: number, y: number];

export interface FrameStyle {
  /** How much of each corner of the outer outline is cut off. */
  readonly chamfer: number;
  /** The frame's width. */
  readonly bevel: number;
  /** Sunk into the surface instead of raised. */
  readonly groove?: boolean;
  /** A face that gets no light, and one that gets it all. */
  readonly dark?: Rgb;
  readonly lit?: Rgb;
}

const DARK: Rgb = [10, 12, 16];
const LIT: Rgb = [104, 114, 130];

const D = Math.SQRT1_2;
/** The way each face looks, clockwise from the top one. */
const FACES: readonly Point[] = [
  [0, -1],
  [D, -D],
  [1, 0],
  [D, D],
  [0, 1],
  [-D, D],
  [-1, 0],
  [-D, -D],
];

/** The corners, clockwise from the left end of the top edge; the cut is never more than half the box. */
export function octagonPoints(x: number, y: number, w: number, h: number, chamfer: number): Point[] {
  const cut = Math.max(0, Math.min(chamfer, w / 2, h / 2));
  return [
    [x + cut, y],
    [x + w - cut, y],
    [x + w, y + cut],
    [x + w, y + h - cut],
    [x + w - cut, y + h],
    [x + cut, y + h],
    [x, y + h - cut],
    [x, y + cut],
  ];
}

/** The cut of the outline this far inside another, so that their slanted edges are as far apart as the rest. */
export function innerChamfer(chamfer: number, bevel: number): number {
  return Math.max(0, chamfer - bevel * (2 - Math.SQRT2));
}

/** 0 to 1. */
function faceLight(face: number, groove = false): number {
  const [x, y] = FACES[face] as Point;
  const towardsLight = -D * (x + y);
  return (groove ? 1 - towardsLight : 1 + towardsLight) / 2;
}

export function shade(dark: Rgb, lit: Rgb, light: number): string {
  const mixed = dark.map((channel, at) => Math.round(channel + ((lit[at] as number) - channel) * light));
  return `rgb(${mixed.join(', ')})`;
}

export function octagonPath(ctx: Surface, x: number, y: number, w: number, h: number, chamfer: number): void {
  tracePath(ctx, octagonPoints(x, y, w, h, chamfer));
}

export function drawChamferFrame(
  ctx: Surface,
  x: number,
  y: number,
  w: number,
  h: number,
  { chamfer, bevel, groove = false, dark = DARK, lit = LIT }: FrameStyle,
): void {
  const innerCut = innerChamfer(chamfer, bevel);
  const outer = octagonPoints(x, y, w, h, chamfer);
  const inner = octagonPoints(x + bevel, y + bevel, w - 2 * bevel, h - 2 * bevel, innerCut);
  ctx.save();
  ctx.strokeStyle = 'rgba(0, 0, 0, 0.25)';
  ctx.lineWidth = 0.5;
  for (const face of FACES.keys()) {
    const next = (face + 1) % FACES.length;
    tracePath(ctx, [outer[face], outer[next], inner[next], inner[face]] as Point[]);
    ctx.fillStyle = shade(dark, lit, faceLight(face, groove));
    ctx.fill();
    ctx.stroke();
  }
  ctx.strokeStyle = 'rgba(0, 0, 0, 0.8)';
  ctx.lineWidth = 1;
  octagonPath(ctx, x + 0.5, y + 0.5, w - 1, h - 1, chamfer);
  ctx.stroke();
  octagonPath(ctx, x + bevel - 0.5, y + bevel - 0.5, w - 2 * bevel + 1, h - 2 * bevel + 1, innerCut);
  ctx.stroke();
  ctx.restore();
}

function tracePath(ctx: Surface, points: readonly Point[]): void {
  ctx.beginPath();
  for (const [x, y] of points) ctx.lineTo(x, y);
  ctx.closePath();
}
