/*
 * Builds the drag for highlight boxes by handing boxDrag their setter.
 */
import { boxDrag } from './boxDrag';
import { setHighlightBoxAt } from './ops/highlightOps';

export const dragHighlightBox = boxDrag('highlight', setHighlightBoxAt);
