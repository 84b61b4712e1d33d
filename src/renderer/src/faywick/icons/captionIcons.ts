/*
 * Maps names to the inner markup of an SVG icon, with no svg element around it. Shapes that name
 * no stroke or fill take both from whatever encloses them, and `currentColor` follows the text
 * colour there. Pictures used elsewhere too come from the shared pieces, so a change to one of
 * those shows in other icon tables as well.
 */
import { CAPTIONED, CAPTIONS, TEXT_FILE } from './pieces';

/**
 * The three bars stand on y 20, 7 units apart, and rise by 6: heights 4, 10 and 16. The model
 * icons draw all three and fade the ones not reached to .4, so the icon keeps its width from base
 * to medium.
 */
const BAR_1 = '<path d="M4 16h2v4H4z" fill="currentColor"/>';
const BAR_2 = '<path d="M11 10h2v10h-2z" fill="currentColor"/>';
const BAR_3 = '<path d="M18 4h2v16h-2z" fill="currentColor"/>';

/** Captions, speech models and recording. */
export const CAPTION_ICONS = {
  'captions-show': CAPTIONED,
  'captions-hide':
    '<path d="M10 4h9a2 2 0 0 1 2 2v9M18.5 20H5a2 2 0 0 1-2-2V6a2 2 0 0 1 1.5-1.9M2 2l20 20M7 16h3"/>',
  'captions-save': CAPTIONS,
  'captions-text': TEXT_FILE,
  'captions-stop': '<circle cx="12" cy="12" r="10"/><rect x="9" y="9" width="6" height="6" rx="1"/>',
  'model-base': `${BAR_1}<g opacity=".4">${BAR_2}${BAR_3}</g>`,
  'model-small': `${BAR_1}${BAR_2}<g opacity=".4">${BAR_3}</g>`,
  'model-medium': BAR_1 + BAR_2 + BAR_3,
  'model-turbo':
    '<path d="M12 15v5s3.03-.55 4-2c1.08-1.62 0-5 0-5M4.5 16.5c-1.5 1.26-2 5-2 5s3.74-.5 5-2c.71-.84.7-2.13-.09-2.91a2.18 2.18 0 0 0-2.91-.09M9 12a22 22 0 0 1 2-3.95A12.88 12.88 0 0 1 22 2c0 2.72-.78 7.5-6 11a22.4 22.4 0 0 1-4 2zM9 12H4s.55-3.03 2-4c1.62-1.08 5 .05 5 .05"/>',
  'record-screen': '<path d="M8 21L16 21M12 17L12 21"/><rect width="20" height="14" x="2" y="3" rx="2"/>',
  'record-camera':
    '<path d="M7 22h10M12 22v-4"/><circle cx="12" cy="10" r="8"/><circle cx="12" cy="10" r="3"/>',
  'record-voice':
    '<path d="M12 19v3M19 10v2a7 7 0 0 1-14 0v-2"/><rect x="9" y="2" width="6" height="13" rx="3"/>',
  'record-go': '<circle cx="12" cy="12" r="10"/><circle cx="12" cy="12" r="4.5" fill="currentColor"/>',
  'assist-none': '<path d="M4.93 4.93 19.07 19.07"/><circle cx="12" cy="12" r="10"/>',
  'assist-play':
    '<path d="M9 9a1 1 0 0 1 1.52-.86l5 3a1 1 0 0 1 0 1.72l-5 3A1 1 0 0 1 9 15z"/><rect x="3" y="3" width="18" height="18" rx="2"/>',
  'assist-prompter':
    '<path d="M15 12h-5M15 8h-5M19 17V5a2 2 0 0 0-2-2H4M8 21h12a2 2 0 0 0 2-2v-1a1 1 0 0 0-1-1H11a1 1 0 0 0-1 1v1a2 2 0 1 1-4 0V5a2 2 0 1 0-4 0v2a1 1 0 0 0 1 1h3"/>',
  'prompter-file': TEXT_FILE,
  'prompter-captions': CAPTIONS,
};
