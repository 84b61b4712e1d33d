/*
 * Toggles an anchor on the target clip at the playhead and reports the outcome. The toggle answers
 * with either a refusal or what was done and on which side; the action turns that into feedback on
 * the anchor control and, unless refused, a status line.
 */
import { clipContains } from '#shared/project/clips';
import { ports } from '../../ports';
import type { ProjectStore } from '../../projectStore';
import { pickEventClipAtPlayhead } from '../events/commands';
import { type AnchorSide, type AnchorToggle, NO_CLIP_TO_ANCHOR, toggleAnchor } from './anchors';

export function toggleAnchorAtPlayhead(store: ProjectStore): AnchorToggle {
  pickEventClipAtPlayhead(store);
  const sec = store.snapToFrame(store.playheadSec);
  const clip = store.eventTargetClip();
  // Stands as the answer when the check below returns early; otherwise the edit callback
  // overwrites it before it is returned.
  let result: AnchorToggle = { refused: NO_CLIP_TO_ANCHOR };
  if (!clip || !clipContains(clip, sec)) return result;
  store.edit(() => {
    result = toggleAnchor(store.project, clip.id, sec, store.markEps());
    // A refusal changed nothing, so it reports false and makes no undo step.
    return 'done' in result;
  });
  return result;
}

const NEXT_STEP: Record<AnchorSide, string> = {
  in: 'Drag it onto a clip with an end anchor: the anchored frames snap together and the drop cross fades on them.',
  out: "Now find the matching frame near the next clip's start and anchor it, then drag that clip over this one.",
};

export function toggleAnchorAction(store: ProjectStore): void {
  const { feedback } = ports;
  const control = feedback.uiEl('anchor');
  const result = toggleAnchorAtPlayhead(store);
  if ('refused' in result) {
    feedback.refuse(control, `Anchor: ${result.refused}`);
    return;
  }
  const anchor = `the clip's ${result.side === 'in' ? 'start' : 'end'} anchor`;
  if (result.done === 'removed') {
    feedback.complete(control, null, 'settle');
    feedback.status(`Removed ${anchor}.`);
    return;
  }
  feedback.complete(control, 'fw-pop', 'settle');
  // An end anchor that was moved reads "Moved the clip's end anchor here." plus the `out` hint.
  feedback.status(`${result.done === 'set' ? 'Set' : 'Moved'} ${anchor} here. ${NEXT_STEP[result.side]}`);
}
