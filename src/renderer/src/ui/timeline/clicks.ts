import { pointIn } from '#desktop/page/zoom';
import { dragThresholdPx } from '../../faywick/fw';
import { showContextMenu } from '../../parts/menus/contextMenu';
import type { MenuItem } from '../../parts/menus/menuItems';
import { editCaptionUnder } from './captionStrip/captionEditor';
import { type PlainHit, plainHitTest } from './hits/hitTest';
import { markerMenu, renameMarker } from './markerMenu';
import type { TimelineView } from './timelineView';
import { addTintEventUnder } from './tintStrip/tintTool';

/** A double or a right click on the timeline, in surface pixels. */
export interface Click {
  readonly view: TimelineView;
  readonly x: number;
  readonly y: number;
  readonly hit: PlainHit;
}

/** The first one that answers true has taken the click. */
const DOUBLE_CLICKS: readonly ((click: Click) => boolean)[] = [
  renameMarker,
  editCaptionUnder,
  addTintEventUnder,
  openStoryboard,
  selectRelated,
];

/** The first one that answers a menu has taken the click. */
const MENUS: readonly ((click: Click) => readonly MenuItem[] | null)[] = [markerMenu];

export function attachClicks(view: TimelineView, surface: HTMLElement): void {
  const clickAt = (event: MouseEvent): Click => {
    const { x, y } = pointIn(surface, event);
    return { view, x, y, hit: plainHitTest(view, x, y) };
  };
  let press: { x: number; y: number } | null = null;
  surface.addEventListener('pointerdown', (event) => {
    press = pointIn(surface, event);
  });
  surface.addEventListener('dblclick', (event) => {
    if (event.altKey) return;
    const click = clickAt(event);
    DOUBLE_CLICKS.some((take) => take(click));
  });
  surface.addEventListener('contextmenu', (event) => {
    const click = clickAt(event);
    // Where the menu comes with the release, a view that was dragged asks for none.
    if (press && Math.hypot(click.x - press.x, click.y - press.y) >= dragThresholdPx()) return;
    for (const menuOf of MENUS) {
      const items = menuOf(click);
      if (!items) continue;
      showContextMenu(items, { x: event.clientX, y: event.clientY });
      return;
    }
  });
}

function openStoryboard({ view, hit }: Click): boolean {
  const asset = 'clip' in hit ? view.store.getAsset(hit.clip.assetId) : undefined;
  if (!('clip' in hit) || !asset?.storyboard || !view.onOpenStoryboard) return false;
  view.store.selectClip(hit.clip.id);
  view.onOpenStoryboard(asset.id);
  return true;
}

function selectRelated({ view, hit }: Click): boolean {
  if (!('clip' in hit)) return false;
  view.store.selectRelated(hit.clip.id);
  return true;
}
