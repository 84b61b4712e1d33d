import { TimelineLayout } from './layout';

// Where the keys stand in a track's header.

export const KEYS_LEFT = 18;
export const KEYS_TOP = 24;
export const KEYS_HEIGHT = 28;
/** Thinner rows have room for one key, beside the name. */
export const KEYS_ROW_HEIGHT = KEYS_TOP + KEYS_HEIGHT + 2;
export const THIN_ROW_KEY_LEFT = TimelineLayout.headerWidth - 36;
