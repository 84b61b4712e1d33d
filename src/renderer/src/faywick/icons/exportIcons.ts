/*
 * Maps names to the inner SVG markup of the icons for exporting, publishing, thumbnails and keys.
 * Entries are either written out, taken whole from the shared pieces, or put together from the
 * fragments below. Those fragments come in two kinds that can't be swapped: bare path data, which
 * has to stand inside a `d` attribute, and finished elements, which have to stand outside one.
 * Several names share one picture on purpose of meaning, such as the two copy buttons, so editing
 * a shared piece changes each of them.
 */
import { CAPTIONED, CAPTIONS, COPY, CROSS, ERASER, SOUND_BARS, VIDEO_FILE } from './pieces';

/**
 * The digit 1 as bare path data: a short flag from 4,8 to 7,6 and a stem down to 7,18. The second
 * digit is appended in the same `d`, which works because it opens with an absolute `M`. In
 * `loudness-16` the curve ends at 12,14, just where the circle of radius 4 around 16,14 has its
 * left edge, so the two join into a 6.
 */
const ONE = 'M4 8l3-2v12';
/**
 * Finished elements, a key with its bow at the upper right and the hole at 16.5,7.5. The lower
 * right corner stays empty for the mark that tells the icons apart: the tick runs from 15,20 to
 * 21.5,17 and the cross fills 16 to 21 by 17 to 22. A longer shaft or a larger bow would run into
 * them.
 */
const KEY =
  '<path d="M2.59 17.41A2 2 0 0 0 2 18.83V21a1 1 0 0 0 1 1h3a1 1 0 0 0 1-1v-1a1 1 0 0 1 1-1h1a1 1 0 0 0 1-1v-1a1 1 0 0 1 1-1h.17a2 2 0 0 0 1.41-.59l.81-.81a6.5 6.5 0 1 0-4-4z"/><circle cx="16.5" cy="7.5" r=".5" fill="currentColor"/>';

/**
 * A box with an arrow leaving it. The outline stops at 18,13 and at 11,6, and the arrow's shaft
 * from 10,14 to 21,3 passes through that gap.
 */
const OPEN_PAGE = '<path d="M15 3h6v6M10 14 21 3M18 13v6a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V8a2 2 0 0 1 2-2h6"/>';

/** Exports, publishing and thumbnails. */
export const EXPORT_ICONS = {
  'export-video': VIDEO_FILE,
  'export-audio':
    '<path d="M11.65 22H18a2 2 0 0 0 2-2V8a2.4 2.4 0 0 0-.71-1.71l-3.59-3.59A2.4 2.4 0 0 0 14 2H6a2 2 0 0 0-2 2v10.35M14 2v5a1 1 0 0 0 1 1h5M8 20v-7l3 1.47"/><circle cx="6" cy="20" r="2"/>',
  'export-frames':
    '<path d="M22 11l-1.3-1.3a2.4 2.4 0 0 0-3.41 0L11 16M4 8a2 2 0 0 0-2 2v10a2 2 0 0 0 2 2h10a2 2 0 0 0 2-2"/><circle cx="13" cy="7" r="1" fill="currentColor"/><rect x="8" y="2" width="14" height="14" rx="2"/>',
  'export-destination':
    '<path d="M2 11.5V5a2 2 0 0 1 2-2h3.9c.7 0 1.3.3 1.7.9l.8 1.2c.4.6 1 .9 1.7.9H20a2 2 0 0 1 2 2v10a2 2 0 0 1-2 2h-9.5M11.38 13.63a1 1 0 1 0-3-3l-5.01 5.01a2 2 0 0 0-.51.85l-.84 2.87a.5.5 0 0 0 .62.62l2.87-.84a2 2 0 0 0 .85-.51z"/>',
  'export-reveal':
    '<path d="M6 14l1.5-2.9A2 2 0 0 1 9.24 10H20a2 2 0 0 1 1.94 2.5l-1.54 6a2 2 0 0 1-1.95 1.5H4a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2h3.9a2 2 0 0 1 1.69.9l.81 1.2a2 2 0 0 0 1.67.9H18a2 2 0 0 1 2 2v2"/>',
  'loudness-off': SOUND_BARS,
  'loudness-16': `<path d="${ONE}M18.5 6c-4 .6-6.5 3.6-6.5 8"/><circle cx="16" cy="14" r="4"/>`,
  'loudness-14': `<path d="${ONE}M18.5 18V6L12 14.5h9"/>`,
  'captions-srt': '<rect x="3" y="3" width="18" height="11" rx="2"/><path d="M5 19h7M16 19h3"/>',
  'captions-burn': CAPTIONED,
  'publish-text':
    '<path d="M12.66 22H18a2 2 0 0 0 2-2V8a2.4 2.4 0 0 0-.71-1.71l-3.59-3.59A2.4 2.4 0 0 0 14 2H6a2 2 0 0 0-2 2v9.34M14 2v5a1 1 0 0 0 1 1h5M10.38 12.62a1 1 0 0 1 3 3L8.36 20.64a2 2 0 0 1-.85.51l-2.87.84a.5.5 0 0 1-.62-.62l.84-2.87a2 2 0 0 1 .51-.85z"/>',
  'yt-publish':
    '<path d="M15.03 9.44a.65.65 0 0 1 0 1.12l-4.07 2.35a.65.65 0 0 1-.97-.56V7.65a.65.65 0 0 1 .97-.56zM12 17v4M8 21h8"/><rect x="2" y="3" width="20" height="14" rx="2"/>',
  'yt-client':
    '<path d="M14 2v5a1 1 0 0 0 1 1h5M4 12v6M4 14h2M9.65 22H18a2 2 0 0 0 2-2V8a2.4 2.4 0 0 0-.71-1.71l-3.59-3.59A2.4 2.4 0 0 0 14 2H6a2 2 0 0 0-2 2v4"/><circle cx="4" cy="20" r="2"/>',
  'yt-signin': '<path d="M10 17l5-5-5-5M15 12H3M15 3h4a2 2 0 0 1 2 2v14a2 2 0 0 1-2 2h-4"/>',
  'yt-signout': '<path d="M16 17l5-5-5-5M21 12H9M9 21H5a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2h4"/>',
  'yt-next-title':
    '<path d="M15 14c.2-1 .7-1.7 1.5-2.5 1-.9 1.5-2.2 1.5-3.5A6 6 0 0 0 6 8c0 1 .2 2.2 1.5 3.5.7.7 1.3 1.5 1.5 2.5M9 18h6M10 22h4"/>',
  'yt-studio': OPEN_PAGE,
  'yt-captions': CAPTIONS,
  'kids-no': '<path d="M20 21a8 8 0 0 0-16 0"/><circle cx="12" cy="8" r="5"/>',
  'kids-yes':
    '<path d="M10 16c.5.3 1.2.5 2 .5s1.5-.2 2-.5M15 12h.01M19.38 6.81A9 9 0 0 1 20.8 10.2a2 2 0 0 1 0 3.6 9 9 0 0 1-17.6 0 2 2 0 0 1 0-3.6A9 9 0 0 1 12 3c2 0 3.5 1.1 3.5 2.5s-.9 2.5-2 2.5c-.8 0-1.5-.4-1.5-1M9 12h.01"/>',
  'thumb-own':
    '<path d="M10.3 21H5a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2h14a2 2 0 0 1 2 2v10l-3.1-3.1a2 2 0 0 0-2.81.01L6 21M14 19.5l3-3 3 3M17 22v-5.5"/><circle cx="9" cy="9" r="2"/>',
  'thumb-shots':
    '<path d="M4 21h1M9 21h1M14 21h1M19 21h1"/><rect width="18" height="14" x="3" y="3" rx="2"/>',
  'thumb-snapshot':
    '<path d="M14 4a2 2 0 0 1 1.76 1.05l.49.9A2 2 0 0 0 18 7H20a2 2 0 0 1 2 2v9a2 2 0 0 1-2 2H4a2 2 0 0 1-2-2V9a2 2 0 0 1 2-2h2a2 2 0 0 0 1.76-1.05l.49-.9A2 2 0 0 1 10 4z"/><circle cx="12" cy="13" r="3"/>',
  'thumb-shots-clear':
    '<path d="M21 9v10a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2h7M16 5L22 5M21 15l-3.09-3.09a2 2 0 0 0-2.83 0L6 21"/><circle cx="9" cy="9" r="2"/>',
  'thumb-make':
    '<path d="M21.64 3.64l-1.28-1.28a1.21 1.21 0 0 0-1.72 0L2.36 18.64a1.21 1.21 0 0 0 0 1.72l1.28 1.28a1.2 1.2 0 0 0 1.72 0L21.64 5.36a1.2 1.2 0 0 0 0-1.72M14 7l3 3M5 6v4M19 14v4M10 2v2M7 8H3M21 16h-4M11 3H9"/>',
  'thumb-console': '<path d="M12 19h8M4 17l6-6-6-6"/>',
  'console-copy': COPY,
  'address-copy': COPY,
  'console-clear': ERASER,
  'console-close': CROSS,
  'key-page': OPEN_PAGE,
  'key-save': `${KEY}<path d="M15 20l2 2 4.5-5"/>`,
  'key-clear': `${KEY}<path d="M16 17l5 5M21 17l-5 5"/>`,
};
