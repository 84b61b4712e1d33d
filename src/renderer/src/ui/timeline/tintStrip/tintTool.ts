import { tintEventEnd } from '#shared/tint/cleanTintTrack';
import { describeTintEvent } from '#shared/tint/tintWords';
import { slideTintEvent, stretchTintEvent } from '../../../state/ops/picture/tintCommands';
import { findTintEvent } from '../../../state/ops/picture/tintOps';
import { addTintEventAction, showTintPanel } from '../../../state/ops/picture/tintTrackCommands';
import { ports } from '../../../state/ports';
import type { Click } from '../clicks';
import { timeUnder } from '../layout';
import type { TimelineTool, ToolStarter } from '../tools/tool';

/**
 * A press on the strip opens its panel and picks the event there, which a drag slides by its body or changes by an end.
 * Any other press lets go of the picked event and goes on to the other tools.
 */
export const startTintDrag: ToolStarter = ({ timeline, hit, sec: pressSec }) => {
  const { store, viewport } = timeline;
  if (hit.zone !== 'tintStrip') {
    if (store.view.picked?.kind === 'tintEvent') store.changeView({ picked: null });
    return null;
  }
  const { band } = hit;
  showTintPanel(store, band?.event.id);
  if (!band) return null;

  const { part } = band;
  const { id } = band.event;
  const fromSec = part === 'end' ? tintEventEnd(band.event) : band.event.atSec;
  const describe = () => {
    const event = findTintEvent(store.project, id);
    if (event) ports.feedback.status(describeTintEvent(event, store.project.canvas.fps));
  };
  describe();
  return {
    edits: true,
    cursor: part === 'body' ? 'grabbing' : 'ew-resize',
    threshold: 'x',
    onMove(x) {
      const toSec = store.snapToFrame(fromSec + timeUnder(x, viewport) - pressSec);
      if (part === 'body') slideTintEvent(store, id, toSec);
      else stretchTintEvent(store, id, part, toSec);
    },
    onUp: describe,
  } satisfies TimelineTool;
};

/** A double click between the events. */
export function addTintEventUnder({ view, x, hit }: Click): boolean {
  if (hit.zone !== 'tintStrip' || hit.band) return false;
  view.store.setPlayhead(view.timeAt(x));
  addTintEventAction(view.store, ports.feedback.uiEl('eventAddAny'));
  return true;
}
