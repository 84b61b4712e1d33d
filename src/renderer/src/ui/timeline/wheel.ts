import { pointIn } from '#desktop/page/zoom';
import { typedField } from '../../parts/inlineField';
import { wheelPixels, wheelZoom } from '../../parts/wheelTurn';
import { lanesTop, TimelineLayout } from './layout';
import { ZOOM_STEP } from './navigation';
import type { TimelineView } from './timelineView';

/** The wheel scrolls the rows; over the ruler or with Ctrl it zooms; sideways or with Shift it scrolls time. */
export function attachWheel(view: TimelineView, surface: HTMLElement): void {
  surface.addEventListener(
    'wheel',
    (event) => {
      event.preventDefault();
      // A name or caption that is being typed would stay behind. Leaving its field keeps the words.
      typedField(view.element)?.blur();
      const { x, y } = pointIn(surface, event);
      const isSideways = Math.abs(event.deltaX) > Math.abs(event.deltaY);
      if (event.shiftKey || isSideways || view.scrollbar.contains(x, y, view.height)) {
        view.scrollTimeBy(isSideways ? event.deltaX : event.deltaY);
      } else if (event.ctrlKey || event.metaKey || y < lanesTop(view.viewport)) {
        view.zoomBy(wheelZoom(event, ZOOM_STEP), Math.max(x, TimelineLayout.headerWidth));
      } else {
        view.scrollRowsBy(wheelPixels(event, view.height));
      }
      view.followPointer();
    },
    { passive: false },
  );
}
