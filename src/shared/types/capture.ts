// Recording: its sources, the screens to choose from, and the prompter's text.

/** In the order in which sources are listed and recorded. */
export const SOURCE_ORDER = ['screen', 'camera', 'voice'] as const;
export type CaptureKind = (typeof SOURCE_ORDER)[number];

/** A screen that can be recorded. */
export interface CaptureSource {
  id: string;
  name: string;
  /** Empty when there is no thumbnail. */
  thumbnailDataUrl: string;
}

/** A text file picked for the prompter. */
export interface PrompterText {
  path: string;
  text: string;
}
