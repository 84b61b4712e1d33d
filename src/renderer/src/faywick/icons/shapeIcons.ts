export const SHAPE_ICONS = {
  'shape-rect-new': '<path d="M8 12h8M12 8v8"/><rect width="18" height="18" x="3" y="3" rx="2"/>',
};
