// Small shapes that the timeline's layers share.

export type Surface2D = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;

/** Adds a closed rectangle with round corners to the path; small ones are rounder than they are large. */
export function roundRect(ctx: Surface2D, x: number, y: number, w: number, h: number, r: number): void {
  ctx.roundRect(x, y, w, h, Math.max(0, Math.min(r, w / 2, h / 2)));
}

export function vGradient(ctx: Surface2D, y: number, h: number, top: string, bottom: string): CanvasGradient {
  const gradient = ctx.createLinearGradient(0, y, 0, y + h);
  gradient.addColorStop(0, top);
  gradient.addColorStop(1, bottom);
  return gradient;
}

/** The shadow under the upper edge of something that lies deeper than its surroundings. */
export function recessShade(ctx: Surface2D, x: number, y: number, w: number, depth: number): void {
  ctx.fillStyle = vGradient(ctx, y, depth, 'rgba(0, 0, 0, 0.85)', 'rgba(0, 0, 0, 0)');
  ctx.fillRect(x, y, w, depth);
}

/** The two lines, dark over light, that part one row from the next. */
export function rowSeparator(ctx: Surface2D, x: number, y: number, w: number, lip: string): void {
  ctx.fillStyle = 'rgba(0, 0, 0, 0.7)';
  ctx.fillRect(x, y, w, 1);
  ctx.fillStyle = lip;
  ctx.fillRect(x, y + 1, w, 1);
}
