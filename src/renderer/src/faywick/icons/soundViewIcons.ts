/*
 * Maps icon names to bare SVG shapes that vellocIcons.ts merges.
 */
import { SOUND_BARS } from './pieces';

export const SOUND_VIEW_ICONS = {
  'sound-wave': SOUND_BARS,
  'sound-spectrum':
    '<path d="M4 20v-4.7M9.3 20V9.6M14.7 20v-7.5M20 20V4.4"/><path d="M4 11.5h.01M9.3 5h.01M14.7 8.2h.01" opacity=".5"/>',
};
