import { visibleRows } from '../clipRows';
import { TimelineLayout, tintRowTop } from '../layout';
import { TILE_REACH_PX } from './clips';
import { GROUND_LAYERS } from './layers';
import { type Band, drawLayers, type Picture } from './picture';

/** Draws only the rows of these tracks anew, and the captions, which follow the clips. */
export function drawStaleRows(picture: Picture, trackIds: ReadonlySet<string>): void {
  const { ctx, width } = picture;
  for (const band of staleBands(picture, trackIds)) {
    const area = [0, band.top, width, band.bottom - band.top] as const;
    ctx.save();
    ctx.beginPath();
    ctx.rect(...area);
    ctx.clip();
    ctx.clearRect(...area);
    drawLayers({ ...picture, band }, GROUND_LAYERS);
    ctx.restore();
  }
}

/** Rows with what reaches out of them; those beside each other are one band. */
function staleBands({ height, scale, store, viewport }: Picture, trackIds: ReadonlySet<string>): Band[] {
  const rows = visibleRows(store.project.tracks, viewport, height)
    .filter(({ track }) => trackIds.has(track.id))
    .map((row) => ({ top: row.top - TILE_REACH_PX, bottom: row.top + row.height + TILE_REACH_PX }));
  const captions = { top: TimelineLayout.rulerHeight, bottom: tintRowTop(viewport) };
  const bands: Band[] = [];
  for (const stale of viewport.captionRow ? [captions, ...rows] : rows) {
    // On whole device pixels, or the edges would mix with what is there.
    const top = Math.ceil(stale.top * scale) / scale;
    const bottom = Math.floor(stale.bottom * scale) / scale;
    const above = bands.at(-1);
    if (above && above.bottom >= top) bands[bands.length - 1] = { top: above.top, bottom };
    else bands.push({ top, bottom });
  }
  return bands;
}
