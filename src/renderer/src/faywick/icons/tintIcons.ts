/*
 * Maps icon names to bare SVG shapes, several of them put together from shared pieces.
 */
import { DIAMOND_PLUS, FRAME, HILL, OUT_OF_BLACK } from './pieces';

/**
 * Both fades use one drawing. The matrix sends x to 24 - x, so a point at x = 4 lands on 20 and
 * the black one is mirrored within a box 24 wide.
 */
export const TINT_ICONS = {
  'tint-on':
    '<path d="M12 22a7 7 0 0 0 7-7c0-2-1-3.9-3-5.5s-3.5-4-4-6.5c-.5 2.5-2 4.9-4 6.5S5 13 5 15a7 7 0 0 0 7 7"/>',
  'tint-off':
    '<path d="M18.71 13.19C18.29 11.86 17.38 10.61 16 9.5c-2-1.6-3.5-4-4-6.5a10.7 10.7 0 0 1-.88 2.59M2 2l20 20M8.79 8.8A11 11 0 0 1 8 9.5C6 11.1 5 13 5 15a7 7 0 0 0 13.22 3.21"/>',
  'tint-event-add': DIAMOND_PLUS,
  'tint-fade-black': `<g transform="matrix(-1 0 0 1 24 0)">${OUT_OF_BLACK}</g>`,
  'tint-fade-white': OUT_OF_BLACK,
  'tint-fade-color': `${FRAME}<path d="M12 7.5c2 2 3.5 3.5 3.5 5.5a3.5 3.5 0 0 1-7 0c0-2 1.5-3.5 3.5-5.5z" fill="currentColor" stroke="none"/>`,
  'tint-desaturate': `${FRAME}<path d="M20.5 4.5v15h-17z" fill="currentColor" stroke="none"/>`,
  'tint-normal': FRAME + HILL,
  'ease-linear': '<path d="M4 20L20 4"/>',
  'ease-smooth': '<path d="M3 20c12 0 6-16 18-16"/>',
};
