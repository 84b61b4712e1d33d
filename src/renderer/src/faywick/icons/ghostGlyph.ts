export const GHOST_RGB = [0, 229, 255] as const;

/** The ghost's outline on a square of 24 units: a dome over a body whose hem is four scallops. */
export const GHOST_BODY = 'M4 10a8 8 0 0 1 16 0v10a2 2 0 0 1-4 0 2 2 0 0 1-4 0 2 2 0 0 1-4 0 2 2 0 0 1-4 0z';

export const GHOST_EYES =
  'M10.5 10.5a1.5 1.5 0 1 1-3 0 1.5 1.5 0 0 1 3 0zM16.5 10.5a1.5 1.5 0 1 1-3 0 1.5 1.5 0 0 1 3 0z';

/** The whole ghost, to be filled by the even-odd rule so that its eyes are holes. */
export const GHOST_PATH = GHOST_BODY + GHOST_EYES;
