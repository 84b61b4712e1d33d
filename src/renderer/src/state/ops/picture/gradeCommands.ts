import type { GradeRuler } from '#shared/grade/gradeAmounts';
import type { CameraLog, ColorGrade, GradeLook } from '#shared/types/grade';
import type { Project } from '#shared/types/project';
import type { ProjectStore } from '../../projectStore';
import {
  pasteGrade,
  resetGrade,
  setGradeAmount,
  setGradeCamera,
  setGradeEnabled,
  setGradeLook,
  setLookIntensity,
  videoTrack,
} from './gradeOps';

type Change = (project: Project) => boolean;

/** A move of a drag, whose key names what it changes. */
function previewGradeEdit(store: ProjectStore, trackId: string, key: string, change: Change): void {
  const track = videoTrack(store.project, trackId);
  if (!track) return;
  store.gesture.drag(
    `grade of ${trackId}, ${key}`,
    () => ({ records: [track] }),
    () => {
      change(store.project);
      return 'look';
    },
  );
}

/** Ends the drag, or makes a change that needed none. True when an undo step is left of it. */
function commitGradeEdit(store: ProjectStore, trackId: string, key: string, change: Change): boolean {
  previewGradeEdit(store, trackId, key, change);
  return store.gesture.end();
}

/** The two commands of a drag that sets a named part of the grade. */
export function gradeDrag<Name extends string, Value extends readonly unknown[]>(
  kind: string,
  set: (project: Project, trackId: string, name: Name, ...value: Value) => boolean,
) {
  type Command<Answer> = (store: ProjectStore, trackId: string, name: Name, ...value: Value) => Answer;
  const preview: Command<void> = (store, trackId, name, ...value) =>
    previewGradeEdit(store, trackId, `${kind}:${name}`, (project) => set(project, trackId, name, ...value));
  const commit: Command<boolean> = (store, trackId, name, ...value) =>
    commitGradeEdit(store, trackId, `${kind}:${name}`, (project) => set(project, trackId, name, ...value));
  return { preview, commit };
}

export const { preview: previewGradeAmount, commit: commitGradeAmount } = gradeDrag(
  'amount',
  (project, trackId, key: GradeRuler | 'look', value: number) =>
    key === 'look' ? setLookIntensity(project, trackId, value) : setGradeAmount(project, trackId, key, value),
);

export function setTrackGradeEnabled(store: ProjectStore, trackId: string, enabled: boolean): boolean {
  return store.editLook((project) => setGradeEnabled(project, trackId, enabled));
}

export function resetTrackGrade(store: ProjectStore, trackId: string): boolean {
  return store.editLook((project) => resetGrade(project, trackId));
}

export function setTrackGradeCamera(store: ProjectStore, trackId: string, camera: CameraLog): boolean {
  return store.editLook((project) => setGradeCamera(project, trackId, camera));
}

/** Null takes the look off, as it does a whole grade and a match. */
export function setTrackGradeLook(store: ProjectStore, trackId: string, look: GradeLook | null): boolean {
  return store.editLook((project) => setGradeLook(project, trackId, look));
}

export function pasteTrackGrade(store: ProjectStore, trackId: string, grade: ColorGrade | null): boolean {
  return store.editLook((project) => pasteGrade(project, trackId, grade));
}
