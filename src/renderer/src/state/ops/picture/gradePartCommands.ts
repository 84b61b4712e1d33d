/*
 * Lets the user change a grade's curves, colour wheels, white balance and shot match. Curves and
 * wheels go through the preview and commit pairs of `gradeDrag`; the others are single
 * `store.editLook` edits.
 */
import { type CurveChannel, neutralCurve, type ShotMatch } from '#shared/types/grade';
import type { ProjectStore } from '../../projectStore';
import { gradeDrag } from './gradeCommands';
import { setGradeCurve, setGradeMatch, setGradeWheelPush, setGradeWhiteBalance } from './gradePartOps';

/**
 * The channel or wheel name is part of the gesture's key, so `curve:` and `wheel:` drags have keys
 * of their own.
 */
export const { preview: previewGradeCurve, commit: commitGradeCurve } = gradeDrag('curve', setGradeCurve);
export const { preview: previewGradeWheel, commit: commitGradeWheel } = gradeDrag('wheel', setGradeWheelPush);

export function resetGradeCurve(store: ProjectStore, trackId: string, channel: CurveChannel): boolean {
  return store.editLook((project) => setGradeCurve(project, trackId, channel, neutralCurve()));
}

export function pickTrackWhiteBalance(
  store: ProjectStore,
  trackId: string,
  temperature: number,
  tint: number,
): boolean {
  return store.editLook((project) => setGradeWhiteBalance(project, trackId, temperature, tint));
}

export function setTrackGradeMatch(store: ProjectStore, trackId: string, match: ShotMatch | null): boolean {
  return store.editLook((project) => setGradeMatch(project, trackId, match));
}
