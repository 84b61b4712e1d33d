// The look file that a user picks for a grade.

export interface PickedLut {
  path: string;
  /** The file name without its extension. */
  name: string;
  /** The .cube text. */
  text: string;
}

/** Null when nothing was picked, an error when the file could not be read. */
export type LutPick = PickedLut | { error: string } | null;
