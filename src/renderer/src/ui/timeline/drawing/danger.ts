import type { Clip } from '#shared/types/project';
import type { ProjectStore } from '../../../state/projectStore';
import { tileOf, tileRow } from '../clipRows';
import { TimelineLayout } from '../layout';
import type { Picture } from './picture';

export const DANGER_FLASH_MS = 520;
const PULSES = 2;

/** Marks the clips in red that a confirmation is about to remove: a track's swell twice, others stand. */
export class DangerHighlight {
  readonly #store: ProjectStore;
  readonly #redraw: () => void;
  #trackId: string | null = null;
  #clipIds: readonly string[] | null = null;
  #startMs = 0;

  constructor(store: ProjectStore, redraw: () => void) {
    this.#store = store;
    this.#redraw = redraw;
  }

  get active(): boolean {
    return this.#trackId !== null || this.#clipIds !== null;
  }

  /** Whatever lies on that track. */
  start(trackId: string): void {
    this.#trackId = trackId;
    this.#clipIds = null;
    this.#startMs = performance.now();
    const pulse = () => {
      this.#redraw();
      if (this.#trackId !== null && this.#ageMs() < DANGER_FLASH_MS) requestAnimationFrame(pulse);
    };
    pulse();
  }

  mark(clipIds: readonly string[]): void {
    this.#trackId = null;
    this.#clipIds = clipIds;
    this.#redraw();
  }

  stop(): void {
    this.#trackId = null;
    this.#clipIds = null;
    this.#redraw();
  }

  marked(): Clip[] {
    if (this.#trackId !== null) return this.#store.clipsOnTrack(this.#trackId);
    const ids = new Set(this.#clipIds);
    return this.#store.project.clips.filter(({ id }) => ids.has(id));
  }

  draw({ ctx, width, store, index, viewport, theme }: Picture): void {
    if (!this.active) return;
    const { tracks } = store.project;
    const rows = new Map(tracks.map(({ id }, at) => [id, tileRow(tracks, at, viewport)]));
    const tiles = new Path2D();
    const outlines = new Path2D();
    for (const clip of this.marked()) {
      const row = rows.get(clip.trackId);
      const tile = row && tileOf(clip, row, viewport, index.endSec(clip));
      if (!tile || tile.x > width || tile.x + tile.width < TimelineLayout.headerWidth) continue;
      tiles.rect(tile.x, tile.top, tile.width, tile.height);
      outlines.rect(tile.x + 1, tile.top + 1, Math.max(0, tile.width - 2), tile.height - 2);
    }
    const isPulsing = this.#trackId !== null;
    const strength = this.#strength();
    ctx.fillStyle = theme.danger;
    ctx.globalAlpha = (isPulsing ? 0.28 : 0.6) * strength;
    ctx.fill(tiles);
    ctx.strokeStyle = theme.danger;
    ctx.lineWidth = 2;
    ctx.shadowColor = theme.danger;
    ctx.shadowBlur = 8 * strength;
    ctx.globalAlpha = strength;
    ctx.stroke(outlines);
  }

  #strength(): number {
    if (this.#trackId === null || this.#ageMs() >= DANGER_FLASH_MS) return 1;
    return 0.35 + 0.65 * Math.abs(Math.sin((Math.PI * PULSES * this.#ageMs()) / DANGER_FLASH_MS));
  }

  #ageMs(): number {
    return performance.now() - this.#startMs;
  }
}
