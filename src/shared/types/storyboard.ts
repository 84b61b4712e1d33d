// A storyboard page: pen lines, texts and pictures on a page of the canvas's size.

/** Positions and sizes are canvas pixels. In each list, later items are drawn over earlier ones. */
export interface StoryboardDoc {
  strokes: StoryboardStroke[];
  texts: StoryboardText[];
  /** Missing in older projects, which counts as none. */
  images?: StoryboardPicture[];
}

export interface StoryboardStroke {
  id: string;
  color: string;
  width: number;
  /** x0, y0, x1, y1 and so on; at least one point, and a single one is a dot. */
  points: number[];
}

export interface StoryboardText {
  id: string;
  /** The top left of the first line. */
  x: number;
  y: number;
  /** Lines are separated by a line feed. */
  text: string;
  color: string;
  /** Font size. */
  size: number;
}

export interface StoryboardPicture {
  id: string;
  /** Absolute path of the picture file. */
  path: string;
  /** The top left of the box that the picture is stretched into. */
  x: number;
  y: number;
  w: number;
  h: number;
}

/** The length of a new storyboard. */
export const STORYBOARD_SEC = 5;

/** The font size of new words. */
export const TEXT_SIZE = 64;

/** The pen's colours, and its widths in canvas pixels. */
export const COLORS = ['#ffffff', '#f5c518', '#ff4d5e', '#34e068', '#3fb8ff', '#b388ff', '#000000'];
export const WIDTHS = [3, 6, 12, 24];

export function emptyStoryboard(): Required<StoryboardDoc> {
  return { strokes: [], texts: [], images: [] };
}
