/*
 * Maps names to the inner SVG markup of the noise icons: on and off, the ways of removing noise,
 * and the single repairs. On and off are built from the same shared row of bars.
 */
import { HISS } from './pieces';

/**
 * `noise-off` fades the bars through a group, so the slash drawn after it keeps its full strength
 * and lies on top.
 */
export const NOISE_ICONS = {
  'noise-on': HISS,
  'noise-off': `<g opacity=".45">${HISS}</g><path d="M3 3l18 18"/>`,
  'noise-mode-steady':
    '<path d="M10.83 16.38a6.08 6.08 0 0 1-8.62-7l5.41 1.45a6.08 6.08 0 0 1 7-8.62l-1.45 5.41a6.08 6.08 0 0 1 8.62 7l-5.41-1.45a6.08 6.08 0 0 1-7 8.62zM12 12v.01"/>',
  'noise-mode-learned':
    '<path d="M7 4H5a2 2 0 0 0-2 2v12a2 2 0 0 0 2 2h2M17 4h2a2 2 0 0 1 2 2v12a2 2 0 0 1-2 2h-2M8 10v4M12 9v6M16 10v4"/>',
  'noise-mode-voice':
    '<path d="M8.8 20v-4.1l1.9.2a2.3 2.3 0 0 0 2.16-2.1V8.3A5.37 5.37 0 0 0 2 8.25c0 2.8.66 3.05 1 4.55a5.8 5.8 0 0 1 .03 2.76L2 20M19.8 17.8a7.5 7.5 0 0 0 0-10.6M17 15a3.5 3.5 0 0 0-.03-4.97"/>',
  'noise-learn':
    '<path d="M6 8.5a6.5 6.5 0 1 1 13 0c0 6-6 6-6 10a3.5 3.5 0 1 1-7 0M15 8.5a2.5 2.5 0 0 0-5 0v1a2 2 0 1 1 0 4"/>',
  'noise-removed':
    '<path d="M3 14h3a2 2 0 0 1 2 2v3a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2v-7a9 9 0 0 1 18 0v7a2 2 0 0 1-2 2h-1a2 2 0 0 1-2-2v-3a2 2 0 0 1 2-2h3"/>',
  'noise-hum': '<path d="M2 12c1.7-8 3.3-8 5 0s3.3 8 5 0 3.3-8 5 0 3.3 8 5 0"/>',
  'noise-declick': '<path d="M2 14h6l2.5-11 3 18 2-7H22"/>',
};
