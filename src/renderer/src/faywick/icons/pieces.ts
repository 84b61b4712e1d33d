/** Shapes that several icons share. */

/** A picture frame. */
export const FRAME = '<rect x="3" y="4" width="18" height="16" rx="2"/>';

/** Hills inside the frame. */
export const HILL = '<path d="M6.5 16.5l4-5.5 3 3.5 1.5-1.5 2.5 3.5z" fill="currentColor" stroke-width="1"/>';

/** Head and shoulders, standing on the frame's lower edge. */
export const PERSON_PATH = 'M15 9a3 3 0 1 1-6 0 3 3 0 0 1 6 0zM6.5 19a5.5 5 0 0 1 11 0z';
export const PERSON = `<path d="${PERSON_PATH}" fill="currentColor" stroke="none"/>`;

/** A row of five short bars: steady noise. */
export const HISS = '<path d="M4 9v6M8 8v8M12 9v6M16 8v8M20 9v6"/>';

/** A picture with a caption in it. */
export const CAPTIONED = `${FRAME}<path d="M7 16h3M14 16h3"/>`;

/** A frame that is left open at a corner for a plus sign. */
export const FRAME_PLUS =
  '<path d="M21 11.5V18a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2h7.5M16 5h6M19 2v6"/>';

/** The timeline's marker. */
export const MARKER =
  '<path d="M5 5a2 2 0 0 1 2-2h10a2 2 0 0 1 2 2v9a2 2 0 0 1-.7 1.5l-5 4.5a2 2 0 0 1-2.6 0l-5-4.5A2 2 0 0 1 5 14z"/>';

/** A frame whose picture goes from black on the left to white on the right. */
export const OUT_OF_BLACK = `${FRAME}<path d="M9 4.5h6v15H9z" fill="currentColor" stroke="none" opacity=".45"/><path d="M15 4.5h5.5v15H15z" fill="currentColor" stroke="none"/>`;

export const SCISSORS =
  '<path d="M8.12 8.12 12 12M20 4 8.12 15.88M14.8 14.8 20 20"/><circle cx="6" cy="6" r="3"/><circle cx="6" cy="18" r="3"/>';
export const TRASH =
  '<path d="M10 11v6M14 11v6M19 6v14a2 2 0 0 1-2 2H7a2 2 0 0 1-2-2V6M3 6h18M8 6V4a2 2 0 0 1 2-2h4a2 2 0 0 1 2 2v2"/>';
export const CROSS = '<path d="M18 6 6 18M6 6l12 12"/>';
export const DIAMOND_PLUS =
  '<path d="M12 8v8M2.7 10.3a2.41 2.41 0 0 0 0 3.41l7.59 7.59a2.41 2.41 0 0 0 3.41 0l7.59-7.59a2.41 2.41 0 0 0 0-3.41L13.7 2.71a2.41 2.41 0 0 0-3.41 0zM8 12h8"/>';
export const COPY =
  '<path d="M4 16c-1.1 0-2-.9-2-2V4c0-1.1.9-2 2-2h10c1.1 0 2 .9 2 2"/><rect width="14" height="14" x="8" y="8" rx="2" ry="2"/>';
export const PIPETTE =
  '<path d="M12 9l-8.41 8.41A2 2 0 0 0 3 18.83v1.34a2 2 0 0 1-.59 1.41A2 2 0 0 1 3.83 21h1.34a2 2 0 0 0 1.41-.59L15 12M18 9l.4.4a1 1 0 1 1-3 3l-3.8-3.8a1 1 0 1 1 3-3l.4.4 3.4-3.4a1 1 0 1 1 3 3zM2 22l.41-.41"/>';
export const LETTER_T = '<path d="M12 4v16M4 7V5a1 1 0 0 1 1-1h14a1 1 0 0 1 1 1v2M9 20h6"/>';
export const CAPTIONS =
  '<path d="M7 15h4m4 0h2M7 11h2m4 0h4"/><rect width="18" height="14" x="3" y="5" rx="2" ry="2"/>';
export const SOUND_BARS = '<path d="M2 10v3M6 6v11M10 3v18M14 8v7M18 5v13M22 10v3"/>';
export const ERASER =
  '<path d="M21 21H8a2 2 0 0 1-1.42-.59l-3.99-4a2 2 0 0 1 0-2.83l10-10a2 2 0 0 1 2.83 0l6 6a2 2 0 0 1 0 2.83L12.83 21M5.08 11.09l8.83 8.83"/>';
export const TEXT_FILE =
  '<path d="M6 22a2 2 0 0 1-2-2V4a2 2 0 0 1 2-2h8a2.4 2.4 0 0 1 1.7.71l3.59 3.59A2.4 2.4 0 0 1 20 8v12a2 2 0 0 1-2 2zM14 2v5a1 1 0 0 0 1 1h5M10 9H8M16 13H8M16 17H8"/>';
export const VIDEO_FILE =
  '<path d="M6 22a2 2 0 0 1-2-2V4a2 2 0 0 1 2-2h8a2.4 2.4 0 0 1 1.7.71l3.59 3.59A2.4 2.4 0 0 1 20 8v12a2 2 0 0 1-2 2zM14 2v5a1 1 0 0 0 1 1h5M15.03 13.44a.65.65 0 0 1 0 1.12l-4.07 2.35a.65.65 0 0 1-.97-.56v-4.7a.65.65 0 0 1 .97-.56z"/>';
export const FILLED_DISC =
  '<path d="M12 2a10 10 0 0 1 0 20z" fill="currentColor"/><circle cx="12" cy="12" r="10"/>';
