// Switching and setting the motion effects of still pictures.

import { traitsOf } from '#shared/compose/clipKinds';
import { clampMotionAmount, cleanMotion } from '#shared/drawn/cleanMotion';
import {
  defaultMotionSetting,
  MOTION_GROUPS,
  type MotionDoc,
  type MotionKind,
  type MotionSetting,
} from '#shared/types/motion';
import type { Clip, Project } from '#shared/types/project';
import { pictureClips } from '../picture/placement';
import type { ClipEdit } from './clipEdits';

/** The clips among these that can move. */
export function motionClips(project: Project, clipIds: readonly string[]): Clip[] {
  const assets = new Map(project.assets.map((asset) => [asset.id, asset]));
  return pictureClips(project, clipIds).filter(({ assetId }) => traitsOf(assets.get(assetId)).canMove);
}

/** An effect that is on already keeps its setting. */
export function switchMotion(kind: MotionKind, isOn: boolean): ClipEdit {
  return motionEdit(({ [kind]: setting = defaultMotionSetting(kind), ...others }) =>
    isOn ? { ...others, [kind]: setting } : others,
  );
}

/** An effect that was off goes on. */
export function setMotionAmount(kind: MotionKind, what: keyof MotionSetting, value: number): ClipEdit {
  return motionEdit((doc) => ({
    ...doc,
    [kind]: { ...(doc[kind] ?? defaultMotionSetting(kind)), [what]: clampMotionAmount(what, value) },
  }));
}

export const removeAllMotion: ClipEdit = motionEdit(() => ({}));

function motionEdit(change: (doc: MotionDoc) => MotionDoc): ClipEdit {
  return (project, clipIds) => {
    const changed = motionClips(project, clipIds).filter((clip) => {
      const before = cleanMotion(clip.motion);
      const after = cleanMotion(change(before ?? {}));
      if (JSON.stringify(after) === JSON.stringify(before)) return false;
      delete clip.motion;
      if (after) clip.motion = after;
      // An entrance is wanted on the piece that it is given to, not where the whole picture began.
      if (MOTION_GROUPS.intro.some((kind) => after?.[kind] && !before?.[kind])) delete clip.cutAway;
      return true;
    });
    return changed.length > 0;
  };
}
