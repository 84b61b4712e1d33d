import type { FrameStats } from '#shared/grade/shotMatch';
import type { OpenProject } from '../state/documentStore';

/** The shot that others are matched to. */
export interface MatchReference {
  readonly stats: FrameStats;
  readonly thumb: ImageData;
  /** Where it was taken: other projects have tracks with the same ids. */
  readonly project: OpenProject;
  readonly trackId: string;
  /** As in "Video 1 at 0:12". */
  readonly from: string;
}

/** The window's one reference, which outlasts the project that it is from. */
let reference: MatchReference | null = null;
const listeners: (() => void)[] = [];

export function setMatchReference(taken: MatchReference): void {
  reference = taken;
  for (const listener of listeners) listener();
}

export function matchReference(): MatchReference | null {
  return reference;
}

export function onMatchReferenceChanged(listener: () => void): void {
  listeners.push(listener);
}
