import { CAPTIONS, ERASER, LETTER_T, SOUND_BARS, VIDEO_FILE } from './pieces';

/** Projects, files and what lies in the media bin. */
export const PROJECT_ICONS = {
  'project-new':
    '<path d="M6 22a2 2 0 0 1-2-2V4a2 2 0 0 1 2-2h8a2.4 2.4 0 0 1 1.7.71l3.59 3.59A2.4 2.4 0 0 1 20 8v12a2 2 0 0 1-2 2zM14 2v5a1 1 0 0 0 1 1h5M9 15h6M12 18v-6"/>',
  'project-open':
    '<path d="M6 14l1.5-2.9A2 2 0 0 1 9.24 10H20a2 2 0 0 1 1.94 2.5l-1.54 6a2 2 0 0 1-1.95 1.5H4a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2h3.9a2 2 0 0 1 1.69.9l.81 1.2a2 2 0 0 0 1.67.9H18a2 2 0 0 1 2 2v2"/>',
  'project-recent': '<path d="M3 12a9 9 0 1 0 9-9 9.75 9.75 0 0 0-6.74 2.74L3 8M3 3v5h5M12 7v5l4 2"/>',
  'recent-clear': ERASER,
  'project-save':
    '<path d="M15.2 3a2 2 0 0 1 1.4.6l3.8 3.8a2 2 0 0 1 .6 1.4V19a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2zM17 21v-7a1 1 0 0 0-1-1H8a1 1 0 0 0-1 1v7M7 3v4a1 1 0 0 0 1 1h7"/>',
  'media-relink':
    '<path d="M6 22a2 2 0 0 1-2-2V4a2 2 0 0 1 2-2h8a2.4 2.4 0 0 1 1.7.71l3.59 3.59A2.4 2.4 0 0 1 20 8v12a2 2 0 0 1-2 2zM14 2v5a1 1 0 0 0 1 1h5M13.3 16.3 15 18"/><circle cx="11.5" cy="14.5" r="2.5"/>',
  'media-import':
    '<path d="M12 3v12M8 11l4 4 4-4M8 5H4a2 2 0 0 0-2 2v10a2 2 0 0 0 2 2h16a2 2 0 0 0 2-2V7a2 2 0 0 0-2-2h-4"/>',
  'media-sequence':
    '<path d="M15 15a1 1 0 0 1 1.52-.86l5 3a1 1 0 0 1 0 1.72l-5 3a1 1 0 0 1-1.52-.86zM21 12.17V5a2 2 0 0 0-2-2H5a2 2 0 0 0-2 2v14a2 2 0 0 0 2 2h6M6 21l5-5"/><circle cx="9" cy="9" r="2"/>',
  'seq-to-bin':
    '<path d="M21 5H3M10 12H3M10 19H3M15 12a1 1 0 0 1 1.52-.86l5 3a1 1 0 0 1 0 1.72l-5 3a1 1 0 0 1-1.52-.86z"/>',
  'seq-file-only': VIDEO_FILE,
  'bin-narrow': '<path d="M9 3v18M16 15l-3-3 3-3"/><rect width="18" height="18" x="3" y="3" rx="2"/>',
  'media-video':
    '<path d="M7 3v18M3 7.5h4M3 12h18M3 16.5h4M17 3v18M17 7.5h4M17 16.5h4"/><rect width="18" height="18" x="3" y="3" rx="2"/>',
  'media-audio': SOUND_BARS,
  'media-captions': CAPTIONS,
  'media-image':
    '<path d="M21 15l-3.09-3.09a2 2 0 0 0-2.83 0L6 21"/><rect width="18" height="18" x="3" y="3" rx="2" ry="2"/><circle cx="9" cy="9" r="2"/>',
  'media-title': LETTER_T,
};
