/*
 * Maps names to the inner SVG markup of the keying icons. The same person stands in a dashed frame
 * for on and in a solid one for off.
 */
import { FRAME, PERSON, PERSON_PATH, PIPETTE } from './pieces';

/**
 * `key-matte` needs the person as bare path data: inside the same `d` as the frame, the even-odd
 * rule makes the figure a hole.
 */
export const KEY_ICONS = {
  'key-on': `<rect x="3" y="4" width="18" height="16" rx="2" stroke-dasharray="2 3.7"/>${PERSON}`,
  'key-off': FRAME + PERSON,
  'key-pick': PIPETTE,
  'key-mode-chroma':
    '<path d="M12 22a1 1 0 0 1 0-20 10 9 0 0 1 10 9 5 5 0 0 1-5 5h-2.25a1.75 1.75 0 0 0-1.4 2.8l.3.4a1.75 1.75 0 0 1-1.4 2.8z"/><circle cx="13.5" cy="6.5" r=".5" fill="currentColor"/><circle cx="17.5" cy="10.5" r=".5" fill="currentColor"/><circle cx="6.5" cy="12.5" r=".5" fill="currentColor"/><circle cx="8.5" cy="7.5" r=".5" fill="currentColor"/>',
  'key-mode-luma':
    '<path d="M12 2v2M12 20v2M4.93 4.93l1.41 1.41M17.66 17.66l1.41 1.41M2 12h2M20 12h2M6.34 17.66l-1.41 1.41M19.07 4.93l-1.41 1.41"/><circle cx="12" cy="12" r="4"/>',
  'key-matte': `<path d="M5 3h14a3 3 0 0 1 3 3v12a3 3 0 0 1-3 3H5a3 3 0 0 1-3-3V6a3 3 0 0 1 3-3z${PERSON_PATH}" fill="currentColor" fill-rule="evenodd" stroke="none"/>`,
};
