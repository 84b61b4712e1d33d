import { pointIn } from '#desktop/page/zoom';
import type { Marker } from '#shared/types/project';
import { plural } from '#shared/words';
import { complete, dragThresholdPx, status } from '../../faywick/fw';
import { clearMarkers, removeMarkerById } from '../../state/ops/markerOps';
import { showContextMenu } from '../menus/contextMenu';
import type { MenuItem } from '../menus/menuItems';
import { markerAtRulerPoint } from './hits/markers';
import { openMarkerNameEditor } from './markerName';
import type { TimelineView } from './timelineView';

/** A right click on a marker's flag offers what can be done with it. */
export function attachMarkerMenu(view: TimelineView, surface: HTMLElement): void {
  let press: { x: number; y: number } | null = null;
  surface.addEventListener('pointerdown', (event) => {
    press = pointIn(surface, event);
  });
  surface.addEventListener('contextmenu', (event) => {
    const { x, y } = pointIn(surface, event);
    // Where the menu comes with the release, a view that was dragged onto a marker asks for none.
    if (press && Math.hypot(x - press.x, y - press.y) >= dragThresholdPx()) return;
    const marker = markerAtRulerPoint(view.store.project.markers, x, y, view.viewport);
    if (marker) showContextMenu(markerItems(view, marker), { x: event.clientX, y: event.clientY });
  });
}

function markerItems(view: TimelineView, { id, name }: Marker): MenuItem[] {
  const { store } = view;
  const count = store.project.markers.length;
  return [
    {
      icon: 'marker-name',
      label: name ? 'Rename Marker...' : 'Name Marker...',
      onPick: () => openMarkerNameEditor(view, id),
    },
    'divider',
    {
      icon: 'marker-remove',
      label: 'Remove Marker',
      onPick() {
        if (removeMarkerById(store, id)) complete(null, null, 'settle');
      },
    },
    {
      icon: 'marker-clear',
      label: count === 1 ? 'Remove All Markers' : `Remove All ${count} Markers`,
      danger: true,
      onPick() {
        const removed = clearMarkers(store);
        if (removed > 0) status(`Removed ${plural(removed, 'marker')}. Ctrl+Z brings them back.`);
      },
    },
  ];
}
