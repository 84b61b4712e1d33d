import { ports } from '../../../state/ports';
import type { ToolStarter } from '../tools/tool';

/** A press on a caption picks it, any other press lets go of it. Either way the press goes on to the tools. */
export const pickCaptionUnder: ToolStarter = ({ timeline, hit }) => {
  const { store } = timeline;
  const { picked } = store.view;
  const pickedLine = picked?.kind === 'caption' ? picked.line : undefined;
  const line = hit.zone === 'ruler' ? hit.caption?.source : undefined;
  if (line === pickedLine) return null;
  store.changeView({ picked: line ? { kind: 'caption', line } : null });
  if (line) ports.feedback.status('Caption picked. Double-click it to change its words; Delete removes it.');
  return null;
};
