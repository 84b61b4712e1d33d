import { pointIn } from '#desktop/page/zoom';
import { lanesTop, TimelineLayout } from './layout';
import { ZOOM_STEP } from './navigation';
import type { TimelineView } from './timelineView';

const LINE_PX = 16;

/** The wheel scrolls the rows; over the ruler or with Ctrl it zooms; sideways or with Shift it scrolls time. */
export function attachWheel(view: TimelineView, surface: HTMLElement): void {
  surface.addEventListener(
    'wheel',
    (event) => {
      event.preventDefault();
      const { x, y } = pointIn(surface, event);
      const isSideways = Math.abs(event.deltaX) > Math.abs(event.deltaY);
      if (event.shiftKey || isSideways || view.scrollbar.contains(x, y, view.height)) {
        view.scrollTimeBy(isSideways ? event.deltaX : event.deltaY);
      } else if (event.ctrlKey || y < lanesTop(view.viewport)) {
        const factor = event.deltaY < 0 ? ZOOM_STEP : 1 / ZOOM_STEP;
        view.zoomBy(factor, Math.max(x, TimelineLayout.headerWidth));
      } else {
        view.scrollRowsBy(pixelsOf(event, view.height));
      }
      view.followPointer();
    },
    { passive: false },
  );
}

function pixelsOf({ deltaY, deltaMode }: WheelEvent, pageHeight: number): number {
  if (deltaMode === WheelEvent.DOM_DELTA_LINE) return deltaY * LINE_PX;
  return deltaMode === WheelEvent.DOM_DELTA_PAGE ? deltaY * pageHeight : deltaY;
}
