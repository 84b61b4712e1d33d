// Recording: its sources, the screens to choose from, and the prompter's text.

/** In the order in which sources are listed and recorded. */
export const SOURCE_ORDER = ['screen', 'camera', 'voice'] as const;
export type CaptureKind = (typeof SOURCE_ORDER)[number];

/** In messages and in the names of recordings. */
export const SOURCE_NAME: Readonly<Record<CaptureKind, string>> = {
  screen: 'Screen',
  camera: 'Camera',
  voice: 'Voice',
};

/** A screen that can be recorded. */
export interface CaptureSource {
  id: string;
  name: string;
  /** Empty when there is no thumbnail. */
  thumbnailDataUrl: string;
}

/** How the recording of one source stands. */
export interface CaptureState {
  readonly label: string;
  /** The width of its picture, as far as the platform tells. */
  readonly width?: number | undefined;
  readonly height?: number | undefined;
  readonly frameRate?: number | undefined;
  readonly mimeType: string;
  readonly isLive: boolean;
  readonly isMuted: boolean;
  readonly frames: CaptureFrames | null;
  readonly lost: LostPictures | null;
  /** When the recording's second 0 was, in milliseconds since 1970; null until that is known. */
  readonly firstMs: number | null;
  /** How long sound takes from the microphone, as far as the platform tells. */
  readonly latencySec: number;
  /** What has come from the recorder so far. */
  readonly bytes: number;
  readonly chunks: number;
  /** Why nothing more can be written. */
  readonly fault: string | null;
}

export interface CaptureFrames {
  readonly delivered: number;
  readonly discarded: number;
  readonly total: number;
}

/** How many of a recording's pictures a busy machine left out. */
export interface LostPictures {
  readonly count: number;
  readonly of: number;
}

/** A text file picked for the prompter. */
export interface PrompterText {
  path: string;
  text: string;
}
