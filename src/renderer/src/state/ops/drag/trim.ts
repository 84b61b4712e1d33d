import { type OwnTime, ownTimeOf } from '#shared/compose/ownTime';
import { assetOf, clipsOnTrack, findClip } from '#shared/project/clips';
import { frameSec } from '#shared/project/time';
import { clipEndSec, timelineTimeAt } from '#shared/speed/clipTime';
import { type Clip, type CutAway, type Project, TIME_EPS } from '#shared/types/project';
import { expandLinked } from '../../selection';
import { keepPlace } from '../clips/fields';
import { moveClipEnd, moveClipStart, startFor } from '../time/clipEdges';
import { playEvenly, type StillRun, stillRuns } from '../time/stillPieces';

// Trimming an edge of a clip, with the linked partners that share it. Every step works from the clips as they
// were when the trim began.

export type TrimEdge = 'start' | 'end';

export interface Trim {
  edge: TrimEdge;
  clips: readonly ClipBefore[];
  /** How far out the edge may go. */
  stop: TrimStop;
  /** How far in: the shortest clip is then one frame long. */
  innerSec: number;
}

export interface TrimStop {
  sec: number;
  /** What to tell when the edge is pulled past the stop; empty when nothing is there. */
  why: string;
  /** The file has no more to bring back. */
  isFile: boolean;
}

interface ClipBefore {
  id: string;
  startSec: number;
  inSec: number;
  outSec: number;
  eventsAt: ReadonlyMap<string, number>;
  /** The length of its file; null for a still picture, which never ends. */
  fileSec: number | null;
  /** Further in its own edge never goes: partners may have ended at slightly other times. */
  innerSec: number;
  /** Null unless the clip is a piece of a still. */
  piece: TrimmedPiece | null;
}

interface TrimmedPiece {
  readonly ownTime: OwnTime;
  /** The pieces that stretch with it, where its edge is the still's own. */
  readonly stretched: StillRun | undefined;
}

/** Null when the clip is gone. */
export function beginTrim(project: Project, clipId: string, edge: TrimEdge): Trim | null {
  const grabbed = findClip(project, clipId);
  if (!grabbed) return null;
  const frame = frameSec(project.canvas.fps);
  const edgeSec = (clip: Clip) => (edge === 'start' ? clip.timelineStartSec : clipEndSec(clip));
  const sharing = expandLinked(project, [clipId])
    .map((id) => findClip(project, id))
    .filter((clip) => clip !== undefined)
    .filter((clip) => Math.abs(edgeSec(clip) - edgeSec(grabbed)) < frame - TIME_EPS);
  return {
    edge,
    clips: sharing.map((clip) => ({
      id: clip.id,
      startSec: clip.timelineStartSec,
      inSec: clip.sourceInSec,
      outSec: clip.sourceOutSec,
      eventsAt: new Map(clip.events.map(({ id, atSec }) => [id, atSec])),
      fileSec: fileLength(project, clip),
      innerSec:
        edge === 'start'
          ? Math.max(clip.timelineStartSec, clipEndSec(clip) - frame)
          : Math.min(clipEndSec(clip), clip.timelineStartSec + frame),
      piece: clip.cutAway ? trimmedPiece(project, clip, clip.cutAway, edge) : null,
    })),
    stop: edge === 'start' ? startStop(project, sharing) : endStop(project, sharing),
    innerSec:
      edge === 'start'
        ? Math.min(...sharing.map((clip) => clipEndSec(clip) - frame))
        : Math.max(...sharing.map((clip) => clip.timelineStartSec + frame)),
  };
}

function trimmedPiece(project: Project, clip: Clip, cutAway: CutAway, edge: TrimEdge): TrimmedPiece {
  const isOwnEdge = cutAway[edge === 'start' ? 'beforeSec' : 'afterSec'] === 0;
  const run = stillRuns(project).find(({ clipIds }) => clipIds.includes(clip.id));
  return { ownTime: ownTimeOf(clip), stretched: isOwnEdge ? run : undefined };
}

/** A clip may go on after the end of a file that became shorter: it keeps what it has. */
function fileLength(project: Project, clip: Clip): number | null {
  const asset = assetOf(project, clip);
  if (!asset) return clip.sourceOutSec;
  return asset.kind === 'image' ? null : Math.max(asset.durationSec, clip.sourceOutSec);
}

function startStop(project: Project, clips: readonly Clip[]): TrimStop {
  let stop: TrimStop = { sec: 0, why: '', isFile: false };
  for (const clip of clips) {
    const row = clipsOnTrack(project, clip.trackId);
    const previous = row[row.indexOf(clip) - 1];
    const roomSec = previous ? clipEndSec(previous) : 0;
    if (roomSec >= stop.sec) {
      const why = previous
        ? 'Trim: the clip before it is in the way. Move or trim that one first.'
        : 'Trim: the clip already reaches the start of the timeline.';
      stop = { sec: roomSec, why, isFile: false };
    }
    if (fileLength(project, clip) === null) continue;
    const fileSec = startFor(clip, 0);
    if (fileSec >= stop.sec - TIME_EPS) {
      const why = 'Trim: nothing more to bring back, the clip already starts at the beginning of its file.';
      stop = { sec: Math.max(stop.sec, fileSec), why, isFile: true };
    }
  }
  return stop;
}

function endStop(project: Project, clips: readonly Clip[]): TrimStop {
  let stop: TrimStop = { sec: Number.POSITIVE_INFINITY, why: '', isFile: false };
  for (const clip of clips) {
    const row = clipsOnTrack(project, clip.trackId);
    const next = row[row.indexOf(clip) + 1];
    if (next && next.timelineStartSec < stop.sec) {
      const why = 'Trim: the clip after it is in the way. Move or trim that one first.';
      stop = { sec: next.timelineStartSec, why, isFile: false };
    }
    const fileSec = fileLength(project, clip);
    if (fileSec === null) continue;
    const fileEndSec = timelineTimeAt(clip, fileSec);
    if (fileEndSec <= stop.sec + TIME_EPS) {
      const why = 'Trim: nothing more to bring back, the clip already runs to the end of its file.';
      stop = { sec: Math.min(stop.sec, fileEndSec), why, isFile: true };
    }
  }
  return stop;
}

/** How far the wanted time lies past the outer stop; below 0 when it doesn't reach it. */
export function pastStop({ edge, stop }: Trim, wantedSec: number): number {
  return edge === 'start' ? stop.sec - wantedSec : wantedSec - stop.sec;
}

/** Puts the edge as near to the wanted time as its stops allow, and answers where it is now. */
export function trimTo(project: Project, trim: Trim, wantedSec: number): number {
  const { edge, stop, innerSec } = trim;
  // For a clip shorter than a frame the stops cross: the outer one holds, so that clips never overlap.
  const sec =
    edge === 'start'
      ? Math.max(stop.sec, Math.min(innerSec, wantedSec))
      : Math.min(stop.sec, Math.max(innerSec, wantedSec));
  for (const before of trim.clips) {
    const clip = findClip(project, before.id);
    if (!clip) continue;
    restore(clip, before);
    const isStart = edge === 'start';
    const toSec = isStart ? Math.min(sec, before.innerSec) : Math.max(sec, before.innerSec);
    // Worked out anew, it would differ in its last digits: a trim that goes back leaves nothing behind.
    if (Math.abs(toSec - (isStart ? clip.timelineStartSec : clipEndSec(clip))) > TIME_EPS) {
      if (isStart) moveClipStart(clip, toSec, before.fileSec === null);
      else moveClipEnd(clip, toSec);
      clip.sourceOutSec = Math.min(clip.sourceOutSec, before.fileSec ?? clip.sourceOutSec);
    }
    if (before.piece?.stretched) playEvenly(project, before.piece.stretched);
    else if (before.piece) keepPlace(clip, before.piece.ownTime);
  }
  return sec;
}

function restore(clip: Clip, before: ClipBefore): void {
  clip.timelineStartSec = before.startSec;
  clip.sourceInSec = before.inSec;
  clip.sourceOutSec = before.outSec;
  for (const event of clip.events) event.atSec = before.eventsAt.get(event.id) ?? event.atSec;
}
