import { ANCHOR_PATH } from './anchorGlyph';
import { GHOST_BODY, GHOST_EYES } from './ghostGlyph';
import { CROSS, DIAMOND_PLUS, FILLED_DISC, FRAME_PLUS, MARKER, SCISSORS, TRASH } from './pieces';

/** Tracks, editing, markers and the transport. */
export const TIMELINE_ICONS = {
  'track-add-video': `${FRAME_PLUS}<path d="M9.5 9v6l5-3z" fill="currentColor"/>`,
  'track-add-audio': `${FRAME_PLUS}<path d="M8 11v3M12 9v7M16 11.5v2"/>`,
  'track-visible':
    '<path d="M2.06 12.35a1 1 0 0 1 0-.7 10.75 10.75 0 0 1 19.88 0 1 1 0 0 1 0 .7 10.75 10.75 0 0 1-19.88 0"/><circle cx="12" cy="12" r="3"/>',
  'track-hidden':
    '<path d="M10.73 5.08a10.74 10.74 0 0 1 11.21 6.58 1 1 0 0 1 0 .7 10.8 10.8 0 0 1-1.44 2.49M14.08 14.16a3 3 0 0 1-4.24-4.24M17.48 17.5a10.75 10.75 0 0 1-15.42-5.15 1 1 0 0 1 0-.7 10.75 10.75 0 0 1 4.45-5.14M2 2l20 20"/>',
  'track-delete': TRASH,
  'track-grade': '<path d="M12 18a6 6 0 0 0 0-12z"/><circle cx="12" cy="12" r="10"/>',
  'track-graded': FILLED_DISC,
  'grade-on': FILLED_DISC,
  'grade-off': '<path d="M2 2l20 20M8.35 2.69A10 10 0 0 1 21.3 15.65M19.08 19.08A10 10 0 1 1 4.92 4.92"/>',
  'grade-close': CROSS,
  cut: SCISSORS,
  'cut-selected': SCISSORS,
  'cut-all':
    '<path d="M5.42 9.42 8 12M14 6l-8.58 8.58M10.8 14.8 14 18M16 12h-2M22 12h-2"/><circle cx="4" cy="8" r="2"/><circle cx="4" cy="16" r="2"/>',
  'delete-clip': TRASH,
  'ripple-delete': '<path d="M3 19V5M13 6l-6 6 6 6M7 12h14"/>',
  'event-add': DIAMOND_PLUS,
  ghost: `<path d="${GHOST_BODY}"/><path d="${GHOST_EYES}" fill="currentColor" stroke="none"/>`,
  'xfade-anchor': `<path d="${ANCHOR_PATH}"/>`,
  'marker-add': `${MARKER}<path d="M12 7v6M9 10h6"/>`,
  'marker-name': `${MARKER}<path d="M9 8h6M9 12h4"/>`,
  'marker-remove': `${MARKER}<path d="M9 10h6"/>`,
  'marker-clear': TRASH,
  play: '<path d="M5 5a2 2 0 0 1 3.01-1.73l12 7a2 2 0 0 1 0 3.46l-12 7A2 2 0 0 1 5 19z"/>',
  'frame-back':
    '<path d="M13.97 4.29A2 2 0 0 1 17 6v12a2 2 0 0 1-3.03 1.72l-10-6a2 2 0 0 1 0-3.43zM21 20V4"/>',
  'frame-forward':
    '<path d="M10.03 4.29A2 2 0 0 0 7 6v12a2 2 0 0 0 3.03 1.72l10-6a2 2 0 0 0 0-3.43zM3 4v16"/>',
  'wrap-normal': '<path d="M17 12H3M11 18l6-6-6-6M21 5v14"/>',
  'auto-wrap': '<path d="M17 2l4 4-4 4M3 11v-1a4 4 0 0 1 4-4h14M7 22l-4-4 4-4M21 13v1a4 4 0 0 1-4 4H3"/>',
  'end-wrap': '<path d="M20 4v16M16 8H8.5a4.25 4.25 0 0 0 0 8.5H12M9.5 13l3.5 3.5L9.5 20"/>',
};
