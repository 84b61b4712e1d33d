import { pickCaption, pickedCaption } from '../../../state/pickedCaption';
import { ports } from '../../../state/ports';
import type { ToolStarter } from '../tools/tool';

/** A press on a caption picks it, any other press lets go of it. Either way the press goes on to the tools. */
export const pickCaptionUnder: ToolStarter = ({ timeline, hit }) => {
  const { store } = timeline;
  const source = hit.zone === 'ruler' ? (hit.caption?.source ?? null) : null;
  if (source === pickedCaption(store.project)) return null;
  pickCaption(source);
  if (source) {
    if (store.selectedClipIds.length > 0) store.selectClip(null);
    ports.feedback.status('Caption picked. Double-click it to change its words; Delete removes it.');
  }
  timeline.requestRedraw();
  return null;
};
