// What the window and the threads that draw frames tell each other.

import type { FrameLoop } from '#shared/export/frameReading';
import type { Box } from '#shared/types/exportLayer';
import type { Project } from '#shared/types/project';

/** How a clip's frames come about. */
export interface FramePlan {
  /** The part of the canvas that any of them paints; null when none does. */
  readonly box: Box | null;
  /** The frames of the edit that have to be read, with what tells them apart. */
  readonly reads: readonly FrameRead[];
  readonly loops: readonly FrameLoop[];
}

export interface FrameRead {
  readonly frame: number;
  /** The same for the same picture in a box of that size, whichever clip of the medium it belongs to. */
  readonly look: string;
}

export type ToDrawer =
  | { readonly kind: 'project'; readonly project: Project }
  | { readonly kind: 'plan'; readonly id: number; readonly clipId: string }
  /** The picture file of a moving still, for the frames that are asked for next. */
  | { readonly kind: 'image'; readonly image: ImageBitmap }
  | {
      readonly kind: 'draw';
      readonly id: number;
      readonly clipId: string;
      readonly frame: number;
      readonly box: Box;
    };

export type FromDrawer =
  | { readonly id: number; readonly answer: FramePlan | Blob }
  | { readonly id: number; readonly failure: string };
