// Two flags mark an area while watching; it can be played with some room around it, or deleted.

import { halfFrame, type TimeRange } from '#shared/project/time';
import { plural } from '#shared/words';
import type { DocumentStore } from '../../documentStore';
import type { EditedTimeline, PlaybackControls } from '../../editContext';
import { keyText } from '../../keyText';
import { ports } from '../../ports';
import type { ProjectStore } from '../../projectStore';
import { deleteFlaggedArea } from '../cut/deleteRange';

const LEAD_IN_SEC = 3;
const LEAD_OUT_SEC = 3;
const SHORT_LEAD_OUT_SEC = 1;

const FLAG_DOWN = 'Flag down. Shift+F at the other end flags the area; Esc removes it.';

/** The area between two flags that lie more than the tolerance apart. */
export function flagRange(times: readonly number[], toleranceSec: number): TimeRange | null {
  const [a, b] = times;
  if (times.length !== 2 || a === undefined || b === undefined) return null;
  if (Math.abs(a - b) <= toleranceSec) return null;
  return { startSec: Math.min(a, b), endSec: Math.max(a, b) };
}

export function flaggedArea({ view, project }: DocumentStore): TimeRange | null {
  return flagRange(view.flags, halfFrame(project.canvas.fps));
}

/** A third flag takes the place of the nearer one; where a flag already is, nothing changes. */
export function addFlag(flags: readonly number[], atSec: number, eps: number): number[] {
  const [first, second] = flags;
  if (first === undefined) return [atSec];
  if (flags.some((flag) => Math.abs(flag - atSec) <= eps)) return [...flags];
  if (second === undefined) return [first, atSec];
  return Math.abs(first - atSec) <= Math.abs(second - atSec) ? [atSec, second] : [first, atSec];
}

/** Without flags, the ghost counts as the first one. */
function flagsWithGhost(flags: readonly number[], ghostSec: number | null): readonly number[] {
  return flags.length === 0 && ghostSec !== null ? [ghostSec] : flags;
}

/** The lead-in stays within what is on screen, and the lead-out shortens near the right edge. */
export function flagPlayWindow(area: TimeRange, visible: TimeRange): { startSec: number; stopSec: number } {
  const startSec = Math.min(area.startSec, Math.max(area.startSec - LEAD_IN_SEC, visible.startSec));
  const stops = [LEAD_OUT_SEC, SHORT_LEAD_OUT_SEC].map((leadOutSec) => area.endSec + leadOutSec);
  const stopSec = stops.find((sec) => sec <= visible.endSec) ?? Math.max(area.endSec, visible.endSec);
  return { startSec: Math.max(0, startSec), stopSec };
}

export function dropFirstFlag(store: ProjectStore): void {
  store.changeView({ flags: [store.snapToFrame(store.playheadSec)] });
  ports.feedback.complete(null, null, 'settle');
  ports.feedback.status(FLAG_DOWN);
}

export function addAnotherFlag(store: ProjectStore, timeline: EditedTimeline): void {
  const { feedback } = ports;
  const { flags, ghost } = store.view;
  const before = flagsWithGhost(flags, ghost && store.snapToFrame(ghost.atSec));
  const playheadSec = store.snapToFrame(store.playheadSec);
  const next = addFlag(before, playheadSec, halfFrame(store.project.canvas.fps));
  if (next.length === before.length && next.every((sec, index) => sec === before[index])) {
    feedback.refuse(null, 'Flag: there is already a flag at the playhead. Move the playhead first.');
    return;
  }
  store.changeView({ flags: next });
  const area = flaggedArea(store);
  if (area) timeline.showRange(area.startSec, area.endSec);
  feedback.complete(null, null, 'settle');
  const width = area && (area.endSec - area.startSec).toFixed(2);
  feedback.status(
    width
      ? `Flagged ${width} s. Space plays it; ${keyText('edit.cutBack')} deletes it and closes the gap; Esc removes the flags.`
      : FLAG_DOWN,
  );
}

export function clearFlags(store: ProjectStore): void {
  if (store.view.flags.length === 0) return;
  store.changeView({ flags: [] });
  ports.feedback.complete();
  ports.feedback.status('Flags removed.');
}

export function deleteFlagged(store: ProjectStore, timeline: EditedTimeline, clock: PlaybackControls): void {
  const { feedback } = ports;
  const area = flaggedArea(store);
  if (!area) {
    feedback.refuse(null, 'Delete flagged area: drop two flags first (F, then Shift+F).');
    return;
  }
  clock.pause();
  const result = deleteFlaggedArea(store, area);
  if (!result) {
    feedback.refuse(null, 'Delete flagged area: nothing on an unlocked track is there or after it.');
    return;
  }
  store.changeView({ flags: [] });
  timeline.showPlayhead();
  timeline.flashAt(area.startSec);
  feedback.complete(null, null, 'settle');
  const pieces = plural(result.removed, 'piece');
  // What was flagged: the cuts that it was taken out between may lie a part of a frame away.
  const width = (area.endSec - area.startSec).toFixed(2);
  feedback.status(`Deleted ${width} s (${pieces}) and closed the gap.`);
}

/** Plays the flagged area, or the edit when there is none. Pauses what plays already. */
export function playFlagged(store: ProjectStore, timeline: EditedTimeline, clock: PlaybackControls): void {
  const area = flaggedArea(store);
  if (clock.isPlaying) clock.pause();
  else if (!area) clock.play();
  else {
    const { startSec, stopSec } = flagPlayWindow(area, timeline.visibleRange());
    clock.playRange(store.snapToFrame(startSec), stopSec);
  }
}
