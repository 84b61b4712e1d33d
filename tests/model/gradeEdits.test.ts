/*
 * Checks the commands that change the colour grade of a track, mostly by what they return and how
 * many undo steps they leave. A preview changes the track without a step, and the commit after it
 * records the whole drag as one. Commands return true when they changed something and false
 * otherwise. A track whose grade is back to neutral holds no grade at all, so undefined stands for
 * a picture as it was shot.
 */
import { beforeEach, expect, test } from 'vitest';
import { cleanCurve } from '#shared/grade/cleanGrade';
import { type ColorGrade, type GradeLook, neutralGrade } from '#shared/types/grade';
import { copiedGrade, copyGrade } from '#window/state/copiedGrade';
import {
  commitGradeAmount,
  pasteTrackGrade,
  previewGradeAmount,
  resetTrackGrade,
  setTrackGradeCamera,
  setTrackGradeEnabled,
  setTrackGradeLook,
} from '#window/state/ops/picture/gradeCommands';
import {
  commitGradeCurve,
  commitGradeWheel,
  pickTrackWhiteBalance,
  previewGradeCurve,
  previewGradeWheel,
  resetGradeCurve,
  setTrackGradeMatch,
} from '#window/state/ops/picture/gradePartCommands';
import type { ProjectStore } from '#window/state/projectStore';
import { type Editor, newEditor } from '../support/editor';

let edit: Editor;
let store: ProjectStore;

// A new editor for each test gives an empty undo stack. The copied grade is held outside the
// store, so a test that pastes must copy first.
beforeEach(() => {
  edit = newEditor();
  ({ store } = edit);
});

/**
 * Fetches the track again on each call, so it also shows the grade after an undo or a redo.
 */
const grade = (trackId = 'v1') => store.getTrack(trackId)?.grade;
const steps = () => store.history.undoStack.length;

/** As a project has it that was saved before grades had all their parts. */
function gradeOldProject(stored: Partial<ColorGrade>): void {
  // Writes to the track directly, past the commands, so that no undo step comes from the setup.
  Object.assign(store.getTrack('v1') ?? {}, { grade: { enabled: true, ...stored } });
}

test('a dragged ruler is one undo step, and an untouched grade is no grade', () => {
  previewGradeAmount(store, 'v1', 'saturation', 10);
  previewGradeAmount(store, 'v1', 'saturation', 20);
  expect(grade()?.saturation).toBe(20);
  expect(commitGradeAmount(store, 'v1', 'saturation', 30)).toBe(true);
  expect(steps()).toBe(1);
  // Goes back to before the first preview, not to the 20 that the last preview had set.
  edit.undo();
  expect(grade()).toBeUndefined();
  edit.redo();
  expect(grade()?.saturation).toBe(30);
  expect(commitGradeAmount(store, 'v1', 'saturation', 0)).toBe(true);
  // Zero makes the grade neutral again, and the property itself must go, not just its value.
  expect(store.getTrack('v1')).not.toHaveProperty('grade');
});

test('a drag back to its start leaves the project as it was, an old one with half a grade too', () => {
  gradeOldProject({ exposure: 0.5 });
  const before = edit.text();
  previewGradeAmount(store, 'v1', 'exposure', 1);
  // The value is back at the 0.5 it had before the preview. The comparison of texts also proves
  // that the missing parts of the stored grade were not filled in along the way.
  expect(commitGradeAmount(store, 'v1', 'exposure', 0.5)).toBe(false);
  expect(edit.text()).toBe(before);
  expect(steps()).toBe(0);
});

test('each ruler, wheel and curve is a step of its own; a wheel keeps its level', () => {
  previewGradeWheel(store, 'v1', 'gain', 0.2, 0);
  // The point (3, 4) is 5 away from the centre and is pulled in to the rim at distance 1, which
  // gives (0.6, 0.8).
  commitGradeWheel(store, 'v1', 'gain', 3, 4);
  commitGradeAmount(store, 'v1', 'gainLevel', 12);
  const bent = cleanCurve([
    { x: 0, y: 0.1 },
    { x: 1, y: 1 },
  ]);
  previewGradeCurve(store, 'v1', 'red', bent);
  commitGradeCurve(store, 'v1', 'red', bent);
  // The wheel, its level and the curve; the two previews added nothing.
  expect(steps()).toBe(3);
  expect(resetGradeCurve(store, 'v1', 'red')).toBe(true);
  expect(resetGradeCurve(store, 'v1', 'red')).toBe(false);
  // There are four steps by now. Undoing the reset, the curve and the level leaves the wheel's own
  // step, so its level is 0 again.
  for (let undos = 0; undos < 3; undos++) edit.undo();
  expect(grade()?.wheels.gain).toEqual({ x: 0.6, y: 0.8, level: 0 });
  // The rim's own rounding is no change.
  expect(commitGradeWheel(store, 'v1', 'gain', 0.6, 0.8)).toBe(false);
});

test('what sets anything switches the grade on; taking a match off does not', () => {
  commitGradeAmount(store, 'v1', 'contrast', 250);
  // 250 is held to the upper limit of 100.
  expect(grade()?.contrast).toBe(100);
  const match = { gain: [1.2, 1, 1], lift: [0, 0, 0], from: 'Video 2 at 0:12' } as const;
  setTrackGradeMatch(store, 'v1', { ...match, gain: [...match.gain], lift: [...match.lift] });
  expect(setTrackGradeEnabled(store, 'v1', false)).toBe(true);
  expect(setTrackGradeEnabled(store, 'v1', false)).toBe(false);
  // Removing the match is a change, but it must leave the grade switched off.
  expect(setTrackGradeMatch(store, 'v1', null)).toBe(true);
  expect(setTrackGradeMatch(store, 'v1', null)).toBe(false);
  expect(grade()).toMatchObject({ enabled: false, match: null });
  // The contrast is 100 already. The command still returns true, because it switches the grade
  // back on.
  expect(commitGradeAmount(store, 'v1', 'contrast', 100)).toBe(true);
  expect(grade()?.enabled).toBe(true);
});

test('a refused command changes nothing and leaves no step', () => {
  const before = edit.text();
  // Among these are a sound track, a track that does not exist, an amount for a look that was not
  // set, and settings that the track already has.
  const refused = [
    commitGradeAmount(store, 'a1', 'exposure', 1),
    commitGradeAmount(store, 'gone', 'exposure', 1),
    commitGradeAmount(store, 'v1', 'look', 40),
    resetTrackGrade(store, 'v1'),
    setTrackGradeEnabled(store, 'v1', false),
    setTrackGradeCamera(store, 'v1', 'none'),
    setTrackGradeLook(store, 'v1', null),
    pasteTrackGrade(store, 'v1', null),
    pickTrackWhiteBalance(store, 'v1', 0, 0),
  ];
  expect(refused).not.toContain(true);
  expect(edit.text()).toBe(before);
  expect(steps()).toBe(0);
});

test('another look keeps how much is mixed in; the same file again changes nothing', () => {
  const look = (name: string): GradeLook => ({ path: `/looks/${name}.cube`, name, intensity: 100 });
  setTrackGradeLook(store, 'v1', look('Teal'));
  commitGradeAmount(store, 'v1', 'look', 60);
  // The look passed in says 100 and the track has 60. The same file counts as no change, so the 60
  // stays.
  expect(setTrackGradeLook(store, 'v1', look('Teal'))).toBe(false);
  setTrackGradeLook(store, 'v1', look('Gold'));
  expect(grade()?.look).toEqual({ ...look('Gold'), intensity: 60 });
  edit.undo();
  expect(grade()?.look).toEqual({ ...look('Teal'), intensity: 60 });
});

test('a pasted grade is a copy of its own, switched off if it was; as shot can be pasted too', () => {
  gradeOldProject({ exposure: 0.5, enabled: false });
  copyGrade(grade(), 'Video 1');
  // The track already has this grade, so pasting it back changes nothing.
  expect(pasteTrackGrade(store, 'v1', copiedGrade()?.grade ?? null)).toBe(false);
  expect(pasteTrackGrade(store, 'v2', copiedGrade()?.grade ?? null)).toBe(true);
  commitGradeCurve(store, 'v2', 'master', [
    { x: 0, y: 0.2 },
    { x: 1, y: 1 },
  ]);
  edit.undo();
  // The copied grade had just two fields. The pasted one is complete, with neutral values for the
  // rest, and still switched off.
  expect(grade('v2')).toEqual({ ...neutralGrade(), exposure: 0.5, enabled: false });
  // Copying a track without a grade is allowed, and pasting that removes the grade of the target.
  copyGrade(undefined, 'Video 3');
  expect(pasteTrackGrade(store, 'v2', copiedGrade()?.grade ?? null)).toBe(true);
  expect(grade('v2')).toBeUndefined();
});
