/**
 * The kit's own drawings, on a square of 24 units in strokes 2 units wide. Here and in the program's tables
 * most drawings are Lucide's; LUCIDE-LICENSE.txt belongs to them.
 */
export const KIT_ICONS = {
  caret: '<path d="M6 9l6 6 6-6"/>',
  reset: '<path d="M3 12a9 9 0 1 0 9-9 9.75 9.75 0 0 0-6.74 2.74L3 8M3 3v5h5"/>',
  snap: '<path d="M12 15l4 4M2.35 10.65a1.21 1.21 0 0 0 0 1.7l2.3 2.3a1.21 1.21 0 0 0 1.7 0l6.03-6.03a1 1 0 1 1 3 3l-6.03 6.03a1.21 1.21 0 0 0 0 1.7l2.3 2.3a1.21 1.21 0 0 0 1.7 0l6.37-6.37A1 1 0 0 0 8.72 4.28zM5 8l4 4"/>',
};
