/*
 * Measures where the last clip ends and, when that lies past the target, shortens the whole span
 * from zero by one common factor. Each outcome comes back with a time change, an empty one when
 * nothing was touched.
 */
import { ClipIndex } from '#shared/project/clipIndex';
import type { Project } from '#shared/types/project';
import { shortenRanges } from '../time/shortenRanges';
import { type Retimed, TimeChange } from '../time/timeChange';

export type FitResult =
  | { status: 'empty' }
  | { status: 'alreadyFits'; lengthSec: number }
  | { status: 'fitted'; factor: number; oldLengthSec: number; newLengthSec: number };

/** Speeds every clip up, on locked tracks too, until the timeline ends at the target, however fast that makes them. */
export function fitTimelineTo(project: Project, targetSec: number): Retimed<FitResult> {
  const lengthSec = new ClipIndex(project).lastEndSec();
  const unchanged = (result: FitResult) => ({ result, time: new TimeChange([]) });
  if (lengthSec <= 0 || targetSec <= 0) return unchanged({ status: 'empty' });
  if (lengthSec <= targetSec + 1e-6) return unchanged({ status: 'alreadyFits', lengthSec });
  const factor = lengthSec / targetSec;
  const trackIds = new Set(project.tracks.map(({ id }) => id));
  // A 90 s timeline with a 60 s target gives the factor 1.5, passed on as 1 / 1.5, the share of
  // its length that the span keeps.
  const { time } = shortenRanges(project, [{ startSec: 0, endSec: lengthSec }], 1 / factor, trackIds);
  // Measured with a new index, since the first one was built before the clips changed.
  const newLengthSec = new ClipIndex(project).lastEndSec();
  return { result: { status: 'fitted', factor, oldLengthSec: lengthSec, newLengthSec }, time };
}
