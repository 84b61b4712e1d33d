/**
 * Holds bare SVG shapes, without an svg element around them.
 */
export const SHAPE_ICONS = {
  'shape-rect-new':
    '<path d="M7 6h10M7 18h10M5 8v8M19 8v8"/><path d="M3 4h4v4H3zM17 4h4v4h-4zM3 16h4v4H3zM17 16h4v4h-4z"/>',
};
