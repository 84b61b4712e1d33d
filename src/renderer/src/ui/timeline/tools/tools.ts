import { pickCaptionUnder } from '../captionStrip/pickTool';
import { startTintDrag } from '../tintStrip/tintTool';
import { startCrossfade } from './crossfadeTool';
import { startEventDrag } from './eventTool';
import { startMarquee, startToggleMarquee } from './marqueeTool';
import { startMove } from './moveTool';
import { startPan } from './panTool';
import { startRowResize } from './rowResizeTool';
import { startScrub } from './scrubTool';
import { startSoundLine } from './soundLineTool';
import { startStretch } from './stretchTool';
import type { ToolStarter } from './tool';
import { startTrackReorder } from './trackReorderTool';
import { startTrim } from './trimTool';

const startScrollbarDrag: ToolStarter = ({ timeline, hit, x }) =>
  hit.zone === 'scrollbar' ? timeline.scrollbar.startDrag(x, timeline.width) : null;

// Every tool joins here with one line. A press goes down the lists, and the first tool that takes it has it.

/** Tools that leave a picked clip event as it is. */
export const FIRST_TOOLS: readonly ToolStarter[] = [
  startPan,
  startScrollbarDrag,
  pickCaptionUnder,
  startTintDrag,
  startRowResize,
  startTrackReorder,
  startStretch,
  startToggleMarquee,
  startCrossfade,
];

/** A press that gets here, but for one on the ruler, lets go of the picked clip event. */
export const CLIP_TOOLS: readonly ToolStarter[] = [
  startEventDrag,
  startSoundLine,
  startTrim,
  startMove,
  startMarquee,
  startScrub,
];
