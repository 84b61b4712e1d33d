import { ERASER, FRAME, LETTER_T } from './pieces';

/** Titles and storyboards. */
export const TITLE_ICONS = {
  'title-new': LETTER_T,
  'title-card-new': `${FRAME}<path d="M8.5 8.5h7M12 8.5v7"/>`,
  'title-still': `${FRAME}<path d="M7.5 10h9M9.5 14h5"/>`,
  'title-roll': '<path d="M3 6h8M3 12h8M3 18h8M18 19V5M14.5 8.5L18 5l3.5 3.5"/>',
  'title-crawl': '<path d="M3 7h4M11 7h10M21 16H4M7.5 12.5L4 16l3.5 3.5"/>',
  'align-left': '<path d="M21 5H3M15 12H3M17 19H3"/>',
  'align-center': '<path d="M21 5H3M17 12H7M19 19H5"/>',
  'align-right': '<path d="M21 5H3M21 12H9M21 19H7"/>',
  'place-top': `${FRAME}<path d="M7.5 8.5h9"/>`,
  'place-middle': `${FRAME}<path d="M7.5 12h9"/>`,
  'place-bottom': `${FRAME}<path d="M7.5 15.5h9"/>`,
  'title-bold': '<path d="M6 12h9a4 4 0 0 1 0 8H7a1 1 0 0 1-1-1V5a1 1 0 0 1 1-1h7a4 4 0 0 1 0 8"/>',
  'title-outline':
    '<path d="M14 16.5a.5.5 0 0 0 .5.5h.5a2 2 0 0 1 0 4H9a2 2 0 0 1 0-4h.5a.5.5 0 0 0 .5-.5v-9a.5.5 0 0 0-.5-.5h-3a.5.5 0 0 0-.5.5V8a2 2 0 0 1-4 0V5a2 2 0 0 1 2-2h16a2 2 0 0 1 2 2v3a2 2 0 0 1-4 0v-.5a.5.5 0 0 0-.5-.5h-3a.5.5 0 0 0-.5.5Z"/>',
  'title-box':
    '<rect x="2" y="5" width="20" height="14" rx="2" fill="currentColor" fill-opacity=".3"/><path d="M8.5 9h7M12 9v6"/>',
  'title-clear': '<path d="M9 15L15 9"/><rect width="18" height="18" x="3" y="3" rx="2"/>',
  'storyboard-new':
    '<path d="M13.4 2H6a2 2 0 0 0-2 2v16a2 2 0 0 0 2 2h12a2 2 0 0 0 2-2v-7.4M2 6h4M2 10h4M2 14h4M2 18h4M21.38 5.63a1 1 0 1 0-3-3l-5.01 5.01a2 2 0 0 0-.51.85l-.84 2.87a.5.5 0 0 0 .62.62l2.87-.84a2 2 0 0 0 .85-.51z"/>',
  'sb-pen':
    '<path d="M21.17 6.81a1 1 0 0 0-3.99-3.99L3.84 16.17a2 2 0 0 0-.5.83l-1.32 4.35a.5.5 0 0 0 .62.62l4.35-1.32a2 2 0 0 0 .83-.5zM15 5l4 4"/>',
  'sb-text': LETTER_T,
  'sb-picture':
    '<path d="M16 5h6M19 2v6M21 11.5V19a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2h7.5M21 15l-3.09-3.09a2 2 0 0 0-2.83 0L6 21"/><circle cx="9" cy="9" r="2"/>',
  'sb-eraser': ERASER,
  'sb-save':
    '<path d="M15.2 3a2 2 0 0 1 1.4.6l3.8 3.8a2 2 0 0 1 .6 1.4V19a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2zM17 21v-7a1 1 0 0 0-1-1H8a1 1 0 0 0-1 1v7M7 3v4a1 1 0 0 0 1 1h7"/>',
  'sb-revert': '<path d="M9 14 4 9l5-5M4 9h10.5a5.5 5.5 0 0 1 5.5 5.5 5.5 5.5 0 0 1-5.5 5.5H11"/>',
};
