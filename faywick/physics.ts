import { now } from './core';

/** Times in milliseconds, positions in detents. */
export const PHYSICS = {
  /** What remains of the speed after each millisecond of coasting. */
  friction: 0.9935,
  stiffness: 0.0012,
  damping: 0.048,
  maxSpeed: 0.06,
  /** Below this the coast hands over to the spring. */
  restSpeed: 0.0028,
  /** The spring aims where the coast would be this much later. */
  lookAheadMs: 60,
  /** The share of the pointer's travel that is kept when pulling past an end. */
  rubber: 0.35,
  sampleWindowMs: 90,
  settleDistance: 0.001,
  settleSpeed: 0.00006,
} as const;

const FIRST_FRAME_MS = 16;
const LONGEST_FRAME_MS = 32;
/** The spring is unstable in steps of 31 ms and more. */
const LONGEST_STEP_MS = 16;
const BEYOND_END_SLOWING = 0.7;

export interface SpinnerOptions {
  /** 0 for a line of detents, N for a wheel of N that wraps round. */
  readonly count?: number;
  readonly friction?: number;
  readonly stiffness?: number;
  readonly damping?: number;
  readonly value?: number;
  /** The ends of a line. */
  readonly min?: number;
  readonly max?: number;
  /** The position, in parts of a detent too, whenever the part is to be drawn. */
  readonly onPreview?: (position: number) => void;
  /** The nearest detent has changed. */
  readonly onDetent?: (detent: number) => void;
  /** The part has come to rest. */
  readonly onCommit?: (detent: number) => void;
}

interface Move {
  readonly atMs: number;
  readonly amount: number;
}

/**
 * A part that moves like a physical one: it follows the hand, keeps its speed when let go, coasts and springs
 * onto the nearest detent.
 */
export class Spinner {
  readonly count: number;
  private readonly options: SpinnerOptions;
  private readonly min: number;
  private readonly max: number;
  private place: number;
  private speed = 0;
  private target: number | undefined;
  private held = false;
  private moves: Move[] = [];
  private reported: number;
  private drawn: number | undefined;
  private frame: number | undefined;
  private frameAtMs: number | undefined;

  constructor(options: SpinnerOptions) {
    const { count = 0, value = 0, min = -Infinity, max = Infinity } = options;
    this.options = options;
    this.count = count;
    this.min = count ? -Infinity : min;
    this.max = count ? Infinity : max;
    this.place = value;
    this.reported = nearest(value);
    options.onPreview?.(value);
  }

  /** The detent nearest to the position. */
  get value(): number {
    return this.wrapped(nearest(this.place));
  }

  get position(): number {
    return this.place;
  }

  get resting(): boolean {
    return this.frame === undefined && !this.held;
  }

  grab(): void {
    this.held = true;
    this.speed = 0;
    this.target = undefined;
    this.moves = [];
    this.run();
  }

  move(amount: number): void {
    if (!this.held) return;
    this.place += this.isBeyondEnd() ? amount * PHYSICS.rubber : amount;
    const atMs = now();
    this.moves = this.moves.filter((move) => atMs - move.atMs <= PHYSICS.sampleWindowMs);
    this.moves.push({ atMs, amount });
  }

  release(): void {
    if (!this.held) return;
    this.held = false;
    this.speed = this.releaseSpeed();
    this.target = undefined;
    this.run();
  }

  /** Turns by itself, on a wheel the short way round. */
  spinTo(detent: number): void {
    this.held = false;
    this.speed = 0;
    this.target = this.count ? this.shortWayTo(detent) : this.clamped(detent);
    this.run();
  }

  nudge(steps: number): void {
    this.spinTo(nearest(this.place) + steps);
  }

  /** Comes to rest at once, on the detent where it would have done so in time. */
  settle(): void {
    if (this.held || this.resting) return;
    let rest: number | undefined;
    while (rest === undefined) rest = this.advance(LONGEST_STEP_MS);
    this.rest(rest);
  }

  /** Slips out of the hand that holds it and stops, without a commit. */
  drop(): void {
    this.held = false;
    this.stop();
  }

  /** Shows another value at once, without a tick or a commit. A part that is held goes on following the hand. */
  jumpTo(detent: number): void {
    if (!this.held) this.stop();
    this.speed = 0;
    this.target = undefined;
    this.place = this.clamped(detent);
    this.reported = nearest(this.place);
    this.options.onPreview?.(this.place);
  }

  private run(): void {
    if (this.frame !== undefined) return;
    this.frameAtMs = undefined;
    this.drawn = undefined;
    this.frame = requestAnimationFrame(this.onFrame);
  }

  private stop(): void {
    if (this.frame !== undefined) cancelAnimationFrame(this.frame);
    this.frame = undefined;
  }

  private readonly onFrame = (atMs: number): void => {
    const passedMs = this.frameAtMs === undefined ? FIRST_FRAME_MS : Math.max(0, atMs - this.frameAtMs);
    this.frameAtMs = atMs;
    this.frame = requestAnimationFrame(this.onFrame);

    const settledOn = this.held ? undefined : this.advance(Math.min(LONGEST_FRAME_MS, passedMs));
    if (settledOn === undefined) this.draw();
    else this.rest(settledOn);
  };

  private rest(detent: number): void {
    this.stop();
    this.draw();
    this.options.onCommit?.(this.wrapped(detent));
  }

  /** Answers the detent on which the part has come to rest. */
  private advance(ms: number): number | undefined {
    const steps = Math.ceil(ms / LONGEST_STEP_MS);
    for (let step = 0; step < steps; step++) {
      const settledOn = this.step(ms / steps);
      if (settledOn !== undefined) return settledOn;
    }
    return undefined;
  }

  private step(ms: number): number | undefined {
    if (this.target === undefined) this.coast(ms);
    if (this.target === undefined) return undefined;

    const { stiffness = 0, damping = 0 } = this.options;
    const pull = (stiffness || PHYSICS.stiffness) * (this.place - this.target);
    const drag = (damping || PHYSICS.damping) * this.speed;
    this.speed -= (pull + drag) * ms;
    this.place += this.speed * ms;

    const isNear = Math.abs(this.place - this.target) < PHYSICS.settleDistance;
    if (!isNear || Math.abs(this.speed) >= PHYSICS.settleSpeed) return undefined;
    const rest = this.target;
    this.place = rest;
    this.speed = 0;
    this.target = undefined;
    return rest;
  }

  private coast(ms: number): void {
    this.speed *= (this.options.friction || PHYSICS.friction) ** ms;
    this.place += this.speed * ms;
    const isBeyondEnd = this.isBeyondEnd();
    if (isBeyondEnd) this.speed *= BEYOND_END_SLOWING;
    if (isBeyondEnd || Math.abs(this.speed) < PHYSICS.restSpeed) {
      this.target = this.clamped(nearest(this.place + this.speed * PHYSICS.lookAheadMs));
    }
  }

  private draw(): void {
    if (this.place === this.drawn) return;
    this.drawn = this.place;
    this.options.onPreview?.(this.place);
    const detent = nearest(this.place);
    if (detent === this.reported) return;
    this.reported = detent;
    this.options.onDetent?.(this.wrapped(this.clamped(detent)));
  }

  private releaseSpeed(): number {
    const [oldest] = this.moves;
    if (!oldest || this.moves.length < 2) return 0;
    const amount = this.moves.reduce((sum, move) => sum + move.amount, 0);
    const speed = amount / Math.max(16, now() - oldest.atMs);
    return Math.min(PHYSICS.maxSpeed, Math.max(-PHYSICS.maxSpeed, speed));
  }

  private shortWayTo(detent: number): number {
    const from = nearest(this.place);
    let way = this.wrapped(detent) - this.wrapped(from);
    if (way > this.count / 2) way -= this.count;
    if (way < -this.count / 2) way += this.count;
    return from + way;
  }

  private isBeyondEnd(): boolean {
    return this.place < this.min || this.place > this.max;
  }

  private clamped(detent: number): number {
    return Math.min(this.max, Math.max(this.min, detent));
  }

  private wrapped(detent: number): number {
    return this.count ? ((detent % this.count) + this.count) % this.count : detent;
  }
}

/** Half way, the higher detent is the nearest. */
function nearest(position: number): number {
  return Math.round(position);
}
