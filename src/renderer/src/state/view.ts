import type { FrameStats } from '#shared/grade/shotMatch';
import type { CaptionCue } from '#shared/types/captions';
import type { OpenProject } from './documentStore';

/** What the window shows of the edit and what is picked there. None of it is saved; `store.changeView` changes it. */
export interface View {
  /** In the order they were selected. */
  readonly selectedClipIds: readonly string[];
  readonly picked: Picked | null;
  /** Takes the clip's place beside the timeline. */
  readonly panel: OpenPanel | null;
  /** Up to two times, in the order they were set, to play or delete what lies between. */
  readonly flags: readonly number[];
  readonly ghost: Ghost | null;
  /** The clip that shows what its key leaves of it, as white on black. */
  readonly matteClipId: string | null;
  /** The track whose pictures show what counts as skin in place of its grade. */
  readonly skinTrackId: string | null;
  /** The clip of which only what noise reduction takes out is heard. */
  readonly noiseClipId: string | null;
  readonly wrapMode: WrapMode;
  readonly showsGuides: boolean;
  /** The lines of guides take the pointer. */
  readonly editsGuides: boolean;
  readonly matchReference: MatchReference | null;
}

/** What Delete removes before any clip. */
export type Picked =
  | { readonly kind: 'event'; readonly clipId: string; readonly eventId: string }
  | { readonly kind: 'tintEvent'; readonly eventId: string }
  /** A media file's own line: it may stand in several places. */
  | { readonly kind: 'caption'; readonly line: CaptionCue };

type OpenPanel =
  | { readonly kind: 'grade'; readonly trackId: string }
  | { readonly kind: 'fx'; readonly trackId: string; readonly slotId: string | null }
  | { readonly kind: 'tint' };

/** One frame of the edit, held as an outline over the preview. */
export interface Ghost {
  readonly atSec: number;
  readonly mask: GhostMask;
}

export interface GhostMask {
  width: number;
  height: number;
  /** One byte a pixel, in rows from the top left: 1 on the outline, else 0. */
  data: Uint8Array;
}

/** What playback does at the end: stop, start over, or play the first seconds of sound again and then stop. */
export type WrapMode = 'normal' | 'auto' | 'end';

/** The shot that others are matched to. */
export interface MatchReference {
  readonly stats: FrameStats;
  readonly thumb: Pixels;
  /** Where it was taken: other projects have tracks with the same ids. */
  readonly project: OpenProject;
  readonly trackId: string;
  /** As in "Video 1 at 0:12". */
  readonly from: string;
}

interface Pixels {
  readonly width: number;
  readonly height: number;
  readonly data: Uint8ClampedArray<ArrayBuffer>;
}

export const FIRST_VIEW: View = {
  selectedClipIds: [],
  picked: null,
  panel: null,
  flags: [],
  ghost: null,
  matteClipId: null,
  skinTrackId: null,
  noiseClipId: null,
  wrapMode: 'auto',
  showsGuides: true,
  editsGuides: false,
  matchReference: null,
};
