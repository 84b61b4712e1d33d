// A track's grade is stored only while it changes something: a neutral one and none are the same. Setting anything
// switches the grade on. Every operation answers whether it changed the project.

import { isNeutralGrade } from '#shared/grade/activeGrade';
import { fillGrade } from '#shared/grade/cleanGrade';
import {
  clampGradeAmount,
  clampLookIntensity,
  type GradeRuler,
  withGradeAmount,
} from '#shared/grade/gradeAmounts';
import { findTrack } from '#shared/project/tracks';
import { type CameraLog, type ColorGrade, type GradeLook, neutralGrade } from '#shared/types/grade';
import type { Project, Track } from '#shared/types/project';

export function videoTrack(project: Project, trackId: string): Track | null {
  const track = findTrack(project, trackId);
  return track?.kind === 'video' ? track : null;
}

/** The whole grade, free to change; `storeGrade` puts it back. */
export function trackGrade(track: Track): ColorGrade {
  return fillGrade(track.grade ?? neutralGrade());
}

function storeGrade(track: Track, grade: ColorGrade): void {
  if (isNeutralGrade(grade)) delete track.grade;
  else track.grade = grade;
}

/** Whether two whole grades say the same, but for the errors of reckoning. */
export function isSameGrade(a: ColorGrade, b: ColorGrade): boolean {
  const text = (grade: ColorGrade) =>
    JSON.stringify(grade, (_key, value) => (typeof value === 'number' ? Math.round(value * 1e9) : value));
  return text(a) === text(b);
}

/** Puts the grade that `change` makes in place of the track's; null leaves it. */
export function changeGrade(
  project: Project,
  trackId: string,
  change: (grade: ColorGrade) => ColorGrade | null,
): boolean {
  const track = videoTrack(project, trackId);
  const changed = track && change(trackGrade(track));
  if (!changed || isSameGrade(changed, trackGrade(track))) return false;
  storeGrade(track, changed);
  return true;
}

export function setGradeEnabled(project: Project, trackId: string, enabled: boolean): boolean {
  const track = videoTrack(project, trackId);
  if (!track?.grade || track.grade.enabled === enabled) return false;
  track.grade = { ...track.grade, enabled };
  return true;
}

export function resetGrade(project: Project, trackId: string): boolean {
  const track = videoTrack(project, trackId);
  if (!track?.grade) return false;
  delete track.grade;
  return true;
}

/** Null takes the grade off. */
export function pasteGrade(project: Project, trackId: string, grade: ColorGrade | null): boolean {
  return changeGrade(project, trackId, () => fillGrade(grade ?? neutralGrade()));
}

export function setGradeAmount(project: Project, trackId: string, ruler: GradeRuler, value: number): boolean {
  return changeGrade(project, trackId, (grade) => ({
    ...withGradeAmount(grade, ruler, clampGradeAmount(ruler, value)),
    enabled: true,
  }));
}

export function setGradeCamera(project: Project, trackId: string, camera: CameraLog): boolean {
  return changeGrade(project, trackId, (grade) => ({ ...grade, camera, enabled: true }));
}

/** A look that takes another's place keeps how much of it is mixed in. */
export function setGradeLook(project: Project, trackId: string, look: GradeLook | null): boolean {
  return changeGrade(project, trackId, (grade) => {
    if (!look) return grade.look && { ...grade, look, enabled: true };
    const intensity = grade.look?.intensity ?? clampLookIntensity(look.intensity);
    return { ...grade, look: { path: look.path, name: look.name, intensity }, enabled: true };
  });
}

export function setLookIntensity(project: Project, trackId: string, value: number): boolean {
  return changeGrade(
    project,
    trackId,
    ({ look, ...grade }) =>
      look && { ...grade, look: { ...look, intensity: clampLookIntensity(value) }, enabled: true },
  );
}
