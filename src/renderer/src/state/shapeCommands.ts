/*
 * Binds the shared box drag to 'shape', with setShapeBoxAt as its edit.
 */
import { boxDrag } from './boxDrag';
import { setShapeBoxAt } from './ops/shapeOps';

export const dragShapeBox = boxDrag('shape', setShapeBoxAt);
