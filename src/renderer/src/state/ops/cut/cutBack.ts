// Cutting at the playhead, and cutting away everything back to the cut before it.

import { halfFrame } from '#shared/project/time';
import { clipEndSec } from '#shared/speed/clipTime';
import type { Project } from '#shared/types/project';
import { plural } from '#shared/words';
import type { EditContext, EditedTimeline, PlaybackControls } from '../../editContext';
import { keyText } from '../../keyText';
import { ports } from '../../ports';
import type { CutMode, ProjectStore } from '../../projectStore';
import { expandLinked } from '../../selection';
import { cutFinder, frameOfCut } from '../clips/cutPoints';
import { canCut } from '../clips/split';
import { editTime } from '../time/editTime';
import { GAP_STAYS } from './deleteCommands';
import { deleteTimeRange, type RangeDeleteResult } from './deleteRange';
import { whyWhole } from './seamlessCut';

/**
 * Cuts at the playhead, or deletes from the playhead back to the nearest earlier clip edge and
 * reports the outcome. For the deletion, the mode picks the tracks, the edges on them give the
 * stretch, and deleteTimeRange takes it out within editTime. A plain string as the result means
 * that nothing went and says why; the action puts it into a refusal. Otherwise the playhead goes
 * to the start of the stretch and the view follows.
 */
export interface CutBackResult extends RangeDeleteResult {
  /** The cut that the playhead went back to. */
  fromSec: number;
}

export function runCut({ store, timeline }: EditContext, mode: CutMode): void {
  const sec = store.snapToFrame(store.playheadSec);
  const { fps } = store.project.canvas;
  // Looked up before the cut is tried: if nothing gets cut although this clip has room for it on
  // both sides, whyWhole can give the reason. Without such a clip the command ends silently.
  const whole = store.cutTargets(mode, sec).find((clip) => canCut(clip, sec, fps));
  const cut = store.cutAtPlayhead(mode);
  if (cut === 0) {
    if (whole) ports.feedback.refuse(null, `Cut: ${whyWhole(whole)}`);
    return;
  }
  timeline.flashAt(sec);
  ports.feedback.complete(null, null, 'settle');
  ports.feedback.status(`Cut ${plural(cut, 'clip')} at the playhead.`);
}

/** The latest clip edge before a time, on the given tracks or on all, locked ones included. */
function priorCutOnTracks(
  project: Project,
  sec: number,
  eps: number,
  trackIds: ReadonlySet<string> | null,
): number | null {
  const clips = project.clips.filter(({ trackId }) => trackIds?.has(trackId) ?? true);
  const edges = clips.flatMap((clip) => [clip.timelineStartSec, clipEndSec(clip)]);
  // With a time of 5 s and an eps of 0.02, edges at 2, 4.99 and 5 give 2, since 4.99 is not below
  // 4.98. Without any earlier edge the maximum is negative infinity, which becomes null.
  const prior = Math.max(...edges.filter((edge) => edge < sec - eps));
  return Number.isFinite(prior) ? prior : null;
}

/** Answers what went, or why nothing did. */
export function cutBackToPriorCut(store: ProjectStore, mode: CutMode): CutBackResult | string {
  const { project } = store;
  const playheadSec = store.snapToFrame(store.playheadSec);
  // Null stands for all tracks, while an empty set means that the selected mode found no target,
  // so the two must not be mixed up.
  const trackIds = mode === 'all' ? null : tracksOfCut(store, playheadSec);
  if (trackIds?.size === 0) return 'no clip is selected or under the playhead.';
  const toSec = cutFinder(project, trackIds ?? undefined)(playheadSec);
  const fromSec = priorCutOnTracks(project, toSec, halfFrame(project.canvas.fps), trackIds);
  if (fromSec === null) return 'there is no cut before the playhead.';
  const result = editTime(
    store,
    () => deleteTimeRange(project, fromSec, toSec, trackIds),
    ({ widthSec }) => {
      // The playhead moves only if time was taken out; the answer tells editTime whether there was
      // an edit at all.
      if (widthSec > 0) store.playheadSec = frameOfCut(fromSec, project.canvas.fps);
      return widthSec > 0;
    },
  );
  // Edges on locked tracks count as prior cuts, but deleteTimeRange spares those tracks, so a
  // stretch can be found that holds nothing to delete.
  if (result.widthSec === 0) {
    return 'nothing on an unlocked track lies between the prior cut and the playhead.';
  }
  return { ...result, fromSec };
}

function tracksOfCut(store: ProjectStore, sec: number): Set<string> {
  const targetIds = store.cutTargets('selected', sec).map(({ id }) => id);
  const targets = new Set(expandLinked(store.project, targetIds));
  return new Set(store.project.clips.filter(({ id }) => targets.has(id)).map(({ trackId }) => trackId));
}

export function cutBackAction(
  store: ProjectStore,
  timeline: EditedTimeline,
  clock: PlaybackControls,
  mode: CutMode,
): void {
  // Playback stops first, since the playhead is read afterwards and decides where the stretch
  // ends.
  clock.pause();
  const { feedback } = ports;
  const feature = mode === 'selected' ? 'Cut and delete back' : 'Cut all and delete back';
  const result = cutBackToPriorCut(store, mode);
  if (typeof result === 'string') {
    feedback.refuse(null, `${feature}: ${result}`);
    return;
  }
  timeline.showPlayhead();
  timeline.flashAt(result.fromSec);
  feedback.complete(null, null, 'settle');
  const width = result.widthSec.toFixed(2);
  const closed = result.gapStays ? `. ${GAP_STAYS}` : ' and closed the gap.';
  feedback.status(`${feature}: removed ${width} s${closed} ${keyText('edit.undo')} undoes it.`);
}
