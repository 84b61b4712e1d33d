/*
 * Maps names to the inner SVG markup of the icons for cameras, looks, scopes, curves and matching.
 * Most camera icons are two glyphs set side by side in one path: a letter between x 3 and 10, then
 * a digit from 13.5 or 14 onwards, both from y 6 to 18. The glyphs are bare path data that open
 * with an absolute `M`, so they can be joined without a separator and only in this form fit into a
 * `d` attribute.
 */
import { COPY, PIPETTE } from './pieces';

/**
 * The crossbar at y 14 runs from 4.2 to 8.8, which is where the slanting legs are at that height.
 * Moving a leg means working out both ends again.
 */
const A = 'M3 18L6.5 6 10 18M4.2 14h4.6';
/**
 * The open ends lie at 10,8.4 and 10,15.6, equally far from the middle line at y 12.
 */
const C = 'M10 8.4C9.4 6.9 8.3 6 6.9 6 4.6 6 3 8.3 3 12s1.6 6 3.9 6c1.4 0 2.5-.9 3.1-2.4';
/**
 * It starts at 10,8.4 like the C and ends at 3.1,15.6, so the letters match in height and width.
 */
const S =
  'M10 8.4C9.4 6.9 8.2 6 6.6 6 4.6 6 3.1 7.2 3.1 9c0 4 6.9 2 6.9 6 0 1.8-1.5 3-3.5 3-1.6 0-2.8-.9-3.4-2.4';
/**
 * Flat on top, with a slanting stroke from 21,6 to 17,10.8 where the bowl begins.
 */
const THREE = 'M14 6h7l-4 4.8c2.3 0 4 1.5 4 3.6S19.3 18 17.3 18c-1.5 0-2.7-.7-3.3-1.9';
/**
 * The stem stands at x 19 and the bar at y 14.5 reaches from 13.5 to 22, which still leaves 3.5
 * units to the letter's right edge at 10.
 */
const FOUR = 'M19 18V6l-5.5 8.5H22';

/** Cameras are told apart by their maker's letter and the generation of their log curve. */
export const GRADE_ICONS = {
  'cam-none':
    '<path d="M16 13l5.22 3.48a.5.5 0 0 0 .78-.42V7.87a.5.5 0 0 0-.75-.43L16 10.5"/><rect x="2" y="6" width="14" height="12" rx="2"/>',
  'cam-logc3': `<path d="${A}${THREE}"/>`,
  'cam-logc4': `<path d="${A}${FOUR}"/>`,
  'cam-slog3': `<path d="${S}${THREE}"/>`,
  'cam-vlog': '<path d="M3 6l4 12 4-12M15 6v12h6"/>',
  'cam-clog3': `<path d="${C}${THREE}"/>`,
  'cam-applelog':
    '<path d="M12 6.53V3a1 1 0 0 1 1-1M18.24 21A15 15 0 0 0 22 11a6 6 0 0 0-10-4.47A6 6 0 0 0 2 11a15.1 15.1 0 0 0 3.76 10 3 3 0 0 0 3.65.65 5.5 5.5 0 0 1 5.18 0A3 3 0 0 0 18.24 21"/>',
  'look-load':
    '<path d="M14 2v5a1 1 0 0 0 1 1h5M14.69 22H18a2 2 0 0 0 2-2V8a2.4 2.4 0 0 0-.71-1.71l-3.59-3.59A2.4 2.4 0 0 0 14 2H6a2 2 0 0 0-2 2v3.8M2.26 13.75 7 16.5l4.74-2.75M3 13.01A2 2 0 0 0 2 14.74v3.52a2 2 0 0 0 1 1.73l3 1.74a2 2 0 0 0 2.01 0l3-1.74A2 2 0 0 0 12 18.26v-3.52a2 2 0 0 0-.99-1.73l-3-1.74a2 2 0 0 0-1.89-.06zM7 16.5V22"/>',
  'look-remove':
    '<path d="M6 22a2 2 0 0 1-2-2V4a2 2 0 0 1 2-2h8a2.4 2.4 0 0 1 1.7.71l3.59 3.59A2.4 2.4 0 0 1 20 8v12a2 2 0 0 1-2 2zM14 2v5a1 1 0 0 0 1 1h5M14.5 12.5l-5 5M9.5 12.5l5 5"/>',
  'grade-copy': COPY,
  'grade-paste':
    '<path d="M12 14h8M16 4h2a2 2 0 0 1 2 2v2.37M17 17l3-3-3-3M8 4H6a2 2 0 0 0-2 2v14a2 2 0 0 0 2 2h12a2 2 0 0 0 2-2v-.37"/><rect x="8" y="2" width="8" height="4" rx="1"/>',
  'scope-wave':
    '<path d="M22 12h-2.48a2 2 0 0 0-1.93 1.46l-2.35 8.36a.25.25 0 0 1-.48 0L9.24 2.18a.25.25 0 0 0-.48 0l-2.35 8.36A2 2 0 0 1 4.49 12H2"/>',
  'scope-vector':
    '<circle cx="12" cy="12" r="10"/><path d="M12.5 16.5L10.5 13 7 7l5.5 3.5 5 1.5-3.5 1.5z" fill="currentColor" stroke-width="1"/>',
  'scope-hist':
    '<path d="M3 20h18"/><path d="M4 16c3 0 3-10 6-10 2.5 0 2.5 5 4.5 5S17 16 20 16z" fill="currentColor"/>',
  'curve-master': '<path d="M3 3v16a2 2 0 0 0 2 2h16M7.5 16.5c7 0 5-11 12.5-11"/>',
  'curve-red': '<path d="M10 12l8 8M6 12h8a4 4 0 0 0 0-8H7a1 1 0 0 0-1 1v15"/>',
  'curve-green': '<path d="M19 6.71a8 8 0 1 0-.53 11.13c.35-.33.53-.81.53-1.3V13a1 1 0 0 0-1-1h-4"/>',
  'curve-blue': '<path d="M6 12h9a4 4 0 0 1 0 8H7a1 1 0 0 1-1-1V5a1 1 0 0 1 1-1h7a4 4 0 0 1 0 8"/>',
  'curve-reset': '<path d="M3 3v16a2 2 0 0 0 2 2h16M8 16L20 4"/>',
  'grade-pick-wb': PIPETTE,
  'skin-show':
    '<path d="M3 7V5a2 2 0 0 1 2-2h2M17 3h2a2 2 0 0 1 2 2v2M21 17v2a2 2 0 0 1-2 2h-2M7 21H5a2 2 0 0 1-2-2v-2M8 14s1.5 2 4 2 4-2 4-2M9 9h.01M15 9h.01"/>',
  'match-ref':
    '<path d="M12 17v5M9 10.76a2 2 0 0 1-1.11 1.79l-1.78.9A2 2 0 0 0 5 15.24V16a1 1 0 0 0 1 1h12a1 1 0 0 0 1-1v-.76a2 2 0 0 0-1.11-1.79l-1.78-.9A2 2 0 0 1 15 10.76V7a1 1 0 0 1 1-1 2 2 0 0 0 0-4H8a2 2 0 0 0 0 4 1 1 0 0 1 1 1z"/>',
  'match-apply':
    '<circle cx="15" cy="9" r="7"/><circle cx="9" cy="15" r="7"/><path d="M8.2 8A7 7 0 0 1 15.8 16 7 7 0 0 1 8.2 8z" fill="currentColor" stroke="none"/>',
  'match-clear': '<circle cx="9" cy="15" r="7"/><path d="M8.5 6.5a7 7 0 1 1 9 9" stroke-dasharray="2 3.5"/>',
};
