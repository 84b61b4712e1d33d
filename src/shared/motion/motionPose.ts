// How a moving still is held, turned and lit at a moment.

import type { PlacedRect } from '../compose/placeSource';
import { grownBox, type PictureBox, screenBox } from '../compose/screenBox';
import { clamp01, smoothstep } from '../easing';
import { MOTION_KINDS, type MotionDoc, type MotionKind } from '../types/motion';
import { bump, cyclePos, hash01, wobble } from './motionWave';

export interface MotionPose {
  /** Factors on its size; the second squashes it about its upright middle. */
  scale: number;
  scaleX: number;
  /** Canvas pixels. */
  dx: number;
  dy: number;
  /** Added to the picture's own rotation. */
  rotDeg: number;
  alpha: number;
  /** The share uncovered from its left edge, and how bright that edge is. */
  reveal: number;
  revealEdge: number;
  /** A bright band: its place across the picture, from -0.25 to 1.25, and its strength. */
  shine: { at: number; strength: number } | null;
  /** 0 to 1. */
  glow: number;
  glitch: Glitch | null;
  /** The offset is in canvas pixels. */
  scanlines: { strength: number; offsetPx: number } | null;
}

export interface Glitch {
  /** Tells one burst's disorder from another's. */
  seed: number;
  /** How far the colours part, as a share of the width. */
  split: number;
  /** How far rows tear, 0 to 1. */
  tear: number;
}

/** Canvas pixels from one scan line to the next. */
export const SCANLINE_SPACING_PX = 6;

function restPose(): MotionPose {
  return {
    scale: 1,
    scaleX: 1,
    dx: 0,
    dy: 0,
    rotDeg: 0,
    alpha: 1,
    reveal: 1,
    revealEdge: 0,
    shine: null,
    glow: 0,
    glitch: null,
    scanlines: null,
  };
}

/** Any time before the beginning counts as the beginning. `sizePx` is the picture's smaller side on the canvas. */
export function motionPose(doc: MotionDoc | null, tSec: number, sizePx: number): MotionPose {
  const pose = restPose();
  const t = Math.max(0, tSec);
  for (const kind of MOTION_KINDS) {
    const setting = doc?.[kind];
    if (setting && setting.speed > 0) {
      PARTS[kind](pose, { t, size: sizePx, a: clamp01(setting.amount / 100), s: setting.speed });
    }
  }
  return pose;
}

/** How far the light of a glowing picture is blurred, in canvas pixels. */
export function glowBlurPx(width: number, height: number, scale: number): number {
  return Math.max(2, 0.05 * Math.min(width, height) * scale);
}

/** The part of the canvas that a posed picture can paint. */
export function motionBounds(rect: PlacedRect, rotationDeg: number, pose: MotionPose): PictureBox {
  const { width, height, centerX, centerY } = rect;
  const angle = ((rotationDeg + pose.rotDeg) * Math.PI) / 180;
  const [cos, sin] = [Math.abs(Math.cos(angle)), Math.abs(Math.sin(angle))];
  const [w, h] = [width * pose.scale * Math.abs(pose.scaleX), height * pose.scale];
  const glowPx = pose.glow > 0 ? 5 * glowBlurPx(width, height, pose.scale) : 0;
  const splitPx = 2 * (pose.glitch?.split ?? 0) * width * pose.scale;
  const turned = {
    width: w * cos + h * sin,
    height: w * sin + h * cos,
    centerX: centerX + pose.dx,
    centerY: centerY + pose.dy,
  };
  return grownBox(screenBox(turned), glowPx + splitPx + 4);
}

const SLAM_SEC = 0.55;
const WIPE_SEC = 0.9;

/** How long the effects take that play once, at the beginning. */
export function introSec({ slam, wipe }: MotionDoc): number {
  return Math.max(slam ? SLAM_SEC / slam.speed : 0, wipe ? WIPE_SEC / wipe.speed : 0);
}

interface Drive {
  /** Seconds since the beginning. */
  readonly t: number;
  readonly size: number;
  /** The amount, 0 to 1. */
  readonly a: number;
  /** The speed. */
  readonly s: number;
}

const wave = (cycles: number, shift = 0) => Math.sin(2 * Math.PI * cycles + shift);

/** What each effect does to a pose. */
const PARTS: Readonly<Record<MotionKind, (pose: MotionPose, drive: Drive) => void>> = {
  pulse(pose, { t, a, s }) {
    pose.scale *= 1 + (0.1 * a * (1 - Math.cos(2 * Math.PI * s * t))) / 2;
  },
  heartbeat(pose, { t, a, s }) {
    const u = cyclePos(t * s, 1.1);
    pose.scale *= 1 + 0.14 * a * (bump(u, 0.12) + 0.75 * bump(u - 0.22, 0.14));
  },
  float(pose, { t, size, a, s }) {
    pose.dy -= 0.12 * a * size * wave(0.35 * s * t);
    pose.dx += 0.035 * a * size * wave(0.17 * s * t, 0.6);
    pose.rotDeg += 3 * a * wave(0.23 * s * t, 1.3);
  },
  spin(pose, drive) {
    pose.rotDeg += turnDeg(drive);
  },
  flip(pose, drive) {
    pose.scaleX *= Math.abs(Math.cos((turnDeg(drive) * Math.PI) / 180));
  },
  shake(pose, { t, size, a, s }) {
    pose.dx += 0.04 * a * size * wobble(t, 7 * s, 1);
    pose.dy += 0.04 * a * size * wobble(t, 7 * s, 2);
    pose.rotDeg += 2.5 * a * wobble(t, 5 * s, 3);
  },
  shine(pose, { t, a, s }) {
    const sweepSec = 0.9 / s;
    const at = cyclePos(t, 3 / s);
    if (at < sweepSec) pose.shine = { at: -0.25 + 1.5 * smoothstep(at / sweepSec), strength: a };
  },
  glow(pose, { t, a, s }) {
    pose.glow = Math.max(pose.glow, a * (0.55 + 0.45 * wave(0.6 * s * t, -Math.PI / 2)));
  },
  glitch(pose, { t, size, a, s }) {
    const seed = Math.floor(15 * t);
    if (cyclePos(t, 2.2 / s) >= 0.4 || hash01(seed, 7) < 0.3) return;
    pose.glitch = { seed, split: a * (0.008 + 0.025 * hash01(seed, 11)), tear: a };
    pose.dx += (hash01(seed, 13) - 0.5) * 0.04 * a * size;
  },
  flicker(pose, { t, a, s }) {
    const slot = Math.floor(20 * t);
    if (cyclePos(t, 3 / s) >= 0.45 || hash01(slot, 17) > 0.45) return;
    pose.alpha *= 1 - 0.9 * a * (0.5 + 0.5 * hash01(slot, 19));
  },
  scanlines(pose, { t, a, s }) {
    pose.scanlines = { strength: 0.6 * a, offsetPx: cyclePos(30 * s * t, SCANLINE_SPACING_PX) };
  },
  slam(pose, { t, size, a, s }) {
    const done = (t * s) / SLAM_SEC;
    if (done >= 1) return;
    if (done < 0.5) {
      const u = 2 * done;
      const big = 1 + 2.5 * a;
      pose.scale *= big + (1 - big) * u ** 2;
      pose.alpha *= clamp01(3 * u);
    } else {
      const u = 2 * done - 1;
      pose.scale *= 1 - 0.08 * a * Math.sin(Math.PI * u);
      pose.dx += 0.03 * a * size * Math.sin(55 * u) * (1 - u);
      pose.dy += 0.03 * a * size * Math.cos(47 * u) * (1 - u);
    }
  },
  wipe(pose, { t, a, s }) {
    const done = (t * s) / WIPE_SEC;
    if (done >= 1) return;
    pose.reveal = Math.min(pose.reveal, smoothstep(done));
    pose.revealEdge = a;
  },
};

/** One turn every three seconds at normal speed: the larger the amount, the longer it takes and the shorter it rests. */
function turnDeg({ t, a, s }: Drive): number {
  const periodSec = 3 / s;
  if (a >= 0.999) return (360 * t) / periodSec;
  return 360 * smoothstep(cyclePos(t, periodSec) / (periodSec * (0.12 + 0.88 * a)));
}
