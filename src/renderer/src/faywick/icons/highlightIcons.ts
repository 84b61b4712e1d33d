/**
 * Maps names to the inner SVG markup of the highlight icons. Ring and glow share a faded outer
 * circle of radius 10 and differ inside it: an outline of radius 5.5 against a filled disc of 5.
 */
export const HIGHLIGHT_ICONS = {
  'highlight-new':
    '<path d="M15.29 19.56 16 22M17 16l3.76 2.1M19 12.5l3.03-.6M7.61 6.3a3 3 0 0 0-3.92 1.3l-1.38 2.79a3 3 0 0 0 1.3 3.91l6.89 3.6a1 1 0 0 0 1.34-.45l3.11-6.21a1 1 0 0 0-.45-1.34zM8 9V2"/>',
  'hl-look-ring': '<circle cx="12" cy="12" r="5.5"/><circle cx="12" cy="12" r="10" opacity=".45"/>',
  'hl-look-glow':
    '<circle cx="12" cy="12" r="5" fill="currentColor"/><circle cx="12" cy="12" r="10" opacity=".45"/>',
  'hl-look-sweep':
    '<rect x="3" y="5" width="18" height="14" rx="2"/><path d="M10 18.5l4-13h4l-4 13z" fill="currentColor" stroke="none"/>',
  'hl-shape-oval': '<ellipse cx="12" cy="12" rx="9.5" ry="7"/>',
  'hl-shape-box': '<rect x="3" y="5" width="18" height="14" rx="3"/>',
};
