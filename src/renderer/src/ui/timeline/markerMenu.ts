/*
 * Offers what a click on the ruler can do to a marker: open its name field, or show a menu to
 * rename it, remove it or clear all. Both ways in find the marker through `markerUnder`, so they
 * agree on which flag was meant. The store is changed only when a menu item is picked.
 */
import type { Marker } from '#shared/types/project';
import { plural } from '#shared/words';
import { complete, status } from '../../faywick/fw';
import type { MenuItem } from '../../parts/menus/menuItems';
import { undoHint } from '../../state/keyText';
import { clearMarkers, removeMarkerById } from '../../state/ops/marks/markers';
import type { Click } from './clicks';
import { markerAtRulerPoint } from './hits/markers';
import { openMarkerNameEditor } from './markerName';
import type { TimelineView } from './timelineView';

export function renameMarker(click: Click): boolean {
  const marker = markerUnder(click);
  if (marker) openMarkerNameEditor(click.view, marker.id);
  return marker !== null;
}

/** What can be done with the marker whose flag was clicked. */
export function markerMenu(click: Click): MenuItem[] | null {
  const marker = markerUnder(click);
  return marker && markerItems(click.view, marker);
}

function markerUnder({ view, x, y }: Click): Marker | null {
  return markerAtRulerPoint(view.store.project.markers, x, y, view.viewport) ?? null;
}

function markerItems(view: TimelineView, { id, name }: Marker): MenuItem[] {
  const { store } = view;
  // Counted when the menu is built, for the label alone: three markers give "Remove All 3
  // Markers", a single one gives no number.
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
        // The message goes by what was really removed, not by the count in the label; with nothing
        // removed it stays silent.
        const removed = clearMarkers(store);
        if (removed > 0) status(`Removed ${plural(removed, 'marker')}. ${undoHint('brings them back')}`);
      },
    },
  ];
}
