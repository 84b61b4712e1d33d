/** A ship's anchor on a square of 24 units, to be stroked. */
export const ANCHOR_PATH = 'M12 6v16M19 13l2-1a9 9 0 0 1-18 0l2 1M9 11h6M14 4a2 2 0 1 1-4 0 2 2 0 0 1 4 0z';
