/**
 * Maps names to the inner SVG markup of the icons for the preview, guides, fitting, anchoring and
 * transitions. The anchor icons lay a filled block of 6 units over this outline, which spans 4 to
 * 20. In the corners the block keeps 2.5 units from the edges: it starts at 6.5 on the near side
 * and at 11.5 on the far side, ending at 17.5. In the centre it runs from 9 to 15.
 */
const SQUARE = '<rect x="4" y="4" width="16" height="16" rx="2"/>';
/**
 * An upright frame, 6 to 18 by 3 to 21. `fit-fit` lays a band over its full width from y 8 to 16,
 * leaving 5 units free above and below. `fit-fill` repeats the rectangle instead of using this
 * one, since a finished element can't be given a fill afterwards, so both have to be kept at the
 * same size.
 */
const TALL = '<rect x="6" y="3" width="12" height="18" rx="2"/>';

/** The preview, where a picture sits in the frame, and transitions. */
export const PREVIEW_ICONS = {
  'frame-copy':
    '<path d="M16 4h2a2 2 0 0 1 2 2v14a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2h2"/><rect width="8" height="4" x="8" y="2" rx="1" ry="1"/><path d="M8 17l3-4 2 2.5 1-1 2 2.5"/>',
  'canvas-wide': '<rect x="2" y="5" width="20" height="14" rx="2"/>',
  'canvas-match':
    '<path d="M12 9v11M2 9h13a2 2 0 0 1 2 2v9"/><rect width="20" height="16" x="2" y="4" rx="2"/>',
  'canvas-tall': '<rect width="14" height="20" x="5" y="2" rx="2"/>',
  'preview-left': '<path d="M9 3v18"/><rect width="18" height="18" x="3" y="3" rx="2"/>',
  'preview-right': '<path d="M15 3v18"/><rect width="18" height="18" x="3" y="3" rx="2"/>',
  'guides-show':
    '<rect x="5" y="5" width="14" height="14" rx="2" opacity=".45"/><path d="M10 2v20M2 10h20"/>',
  'guides-edit': '<path d="M12 3v18M16 16l4-4-4-4M8 8l-4 4 4 4"/>',
  'guide-add-h': '<path d="M2 16h20M12 4v7M8.5 7.5h7"/>',
  'guide-add-v': '<path d="M8 2v20M16.5 8.5v7M13 12h7"/>',
  'guides-clear': '<path d="M8 2v20M2 8h20M15 15l6 6M21 15l-6 6"/>',
  'fit-fill': '<rect x="6" y="3" width="12" height="18" rx="2" fill="currentColor"/>',
  'fit-fit': `${TALL}<path d="M6 8h12v8H6z" fill="currentColor" stroke="none"/>`,
  'fit-custom':
    '<rect x="8" y="3" width="12" height="18" rx="2"/><rect x="3" y="12" width="10" height="6" rx="1" fill="currentColor"/>',
  'anchor-center': `${SQUARE}<path d="M9 9h6v6H9z" fill="currentColor" stroke="none"/>`,
  'anchor-top-left': `${SQUARE}<path d="M6.5 6.5h6v6h-6z" fill="currentColor" stroke="none"/>`,
  'anchor-top-right': `${SQUARE}<path d="M11.5 6.5h6v6h-6z" fill="currentColor" stroke="none"/>`,
  'anchor-bottom-right': `${SQUARE}<path d="M11.5 11.5h6v6h-6z" fill="currentColor" stroke="none"/>`,
  'anchor-bottom-left': `${SQUARE}<path d="M6.5 11.5h6v6h-6z" fill="currentColor" stroke="none"/>`,
  'trans-cut':
    '<rect x="3" y="6" width="7" height="12" rx="1" fill="currentColor"/><rect x="14" y="6" width="7" height="12" rx="1"/>',
  'trans-crossfade':
    '<rect x="3" y="4" width="12" height="11" rx="1"/><rect x="9" y="9" width="12" height="11" rx="1"/><path d="M9 9h6v6H9z" fill="currentColor"/>',
  'trans-black': '<path d="M4 18L20 6v12z" fill="currentColor"/>',
};
