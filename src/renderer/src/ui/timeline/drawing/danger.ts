/*
 * Keeps a function that finds the doomed stretches, and paints them red over the timeline whenever
 * it is drawn. Starting, marking and stopping all swap that function and ask for a redraw. Only a
 * start for a whole track pulses, driven by animation frames; the other marks stand still. A mark
 * stays until it is replaced or stopped, even when its pulse is over.
 */
import type { ClipIndex } from '#shared/project/clipIndex';
import { findClips } from '#shared/project/clips';
import type { Clip } from '#shared/types/project';
import type { Covered } from '../../../state/ops/lay/covered';
import { tileRow } from '../clipRows';
import { TimelineLayout, timeToX } from '../layout';
import type { Picture } from './picture';

export const DANGER_FLASH_MS = 520;
const PULSES = 2;

/** What goes on a track. */
type Doomed = Pick<Covered, 'trackId' | 'startSec' | 'endSec'>;

/**
 * Takes the index at drawing time, so marks made from ids or a track follow clips that have since
 * moved.
 */
type FindDoomed = (index: ClipIndex) => readonly Doomed[];

/** Marks in red what is about to go: the clips of a track swell twice, all else stands. */
export class DangerHighlight {
  readonly #redraw: () => void;
  /** Asked at every drawing; null while nothing is marked. */
  #doomed: FindDoomed | null = null;
  #isPulsing = false;
  #startMs = 0;

  constructor(redraw: () => void) {
    this.#redraw = redraw;
  }

  get active(): boolean {
    return this.#doomed !== null;
  }

  /** Whatever lies on that track. */
  start(trackId: string): void {
    this.#show((index) => stretchesOf(index, index.clipsOnTrack(trackId)), true);
    this.#startMs = performance.now();
    // Asks for the next frame only while pulsing and within the flash time, so stop() or another
    // mark ends the loop after at most one more redraw.
    const pulse = () => {
      this.#redraw();
      if (this.#isPulsing && this.#ageMs() < DANGER_FLASH_MS) requestAnimationFrame(pulse);
    };
    pulse();
  }

  mark(clipIds: readonly string[]): void {
    this.#show((index) => stretchesOf(index, findClips(index.project, clipIds)));
  }

  /** What would be gone if what is held were dropped now. */
  markCovered(covered: readonly Covered[]): void {
    // This list is fixed, unlike the other marks: the caller has to pass a new one whenever what
    // is held moves.
    if (covered.length > 0) this.#show(() => covered);
    else this.stop();
  }

  stop(): void {
    // Does nothing when no mark is shown, which spares a redraw.
    if (this.active) this.#show(null);
  }

  #show(doomed: FindDoomed | null, isPulsing = false): void {
    // One mark at a time: a new one replaces the last, along with its pulsing.
    this.#doomed = doomed;
    this.#isPulsing = isPulsing;
    this.#redraw();
  }

  draw({ ctx, width, store, index, viewport, theme }: Picture): void {
    if (!this.#doomed) return;
    const { tracks } = store.project;
    const rows = new Map(tracks.map(({ id }, at) => [id, tileRow(tracks, at, viewport)]));
    const tiles = new Path2D();
    const outlines = new Path2D();
    for (const { trackId, startSec, endSec } of this.#doomed(index)) {
      const row = rows.get(trackId);
      const [x, endX] = [timeToX(startSec, viewport), timeToX(endSec, viewport)];
      // Skips stretches whose track is gone or that lie wholly outside the lanes' view.
      if (!row || x > width || endX < TimelineLayout.headerWidth) continue;
      tiles.rect(x, row.top, endX - x, row.height);
      // One pixel in on all sides, so the outline, 2 wide, stays inside the tile.
      outlines.rect(x + 1, row.top + 1, Math.max(0, endX - x - 2), row.height - 2);
    }
    const strength = this.#strength();
    ctx.fillStyle = theme.danger;
    // A track's mark keeps the lighter fill of 0.28 after its pulse ends, since the flag stays set
    // until the mark changes.
    ctx.globalAlpha = (this.#isPulsing ? 0.28 : 0.6) * strength;
    ctx.fill(tiles);
    ctx.strokeStyle = theme.danger;
    ctx.lineWidth = 2;
    // Set after the fill, so that only the outlines glow.
    ctx.shadowColor = theme.danger;
    ctx.shadowBlur = 8 * strength;
    ctx.globalAlpha = strength;
    ctx.stroke(outlines);
  }

  #strength(): number {
    if (!this.#isPulsing || this.#ageMs() >= DANGER_FLASH_MS) return 1;
    // With 520 ms and two pulses, strength is 0.35 at 0 ms, 1 at 130, 0.35 at 260 and 1 at 390.
    // From 520 on the check above holds it at 1.
    return 0.35 + 0.65 * Math.abs(Math.sin((Math.PI * PULSES * this.#ageMs()) / DANGER_FLASH_MS));
  }

  #ageMs(): number {
    return performance.now() - this.#startMs;
  }
}

function stretchesOf(index: ClipIndex, clips: readonly Clip[]): Doomed[] {
  return clips.map((clip) => ({
    trackId: clip.trackId,
    startSec: clip.timelineStartSec,
    endSec: index.endSec(clip),
  }));
}
