import { clipEndSec } from '#shared/speed/clipTime';
import { type Clip, type Project, TIME_EPS } from '#shared/types/project';
import { partLinks } from '../clips/links';
import { followingFrom, placeFrom, type Row, type RowPlace, roomBefore, rowsOf } from './rows';
import { type Stretch, TimeChange } from './timeChange';
import { moveTimedThings } from './timedThings';

/** A stretch of one track that an edit has made longer or shorter. */
export interface TrackStretch extends Omit<Stretch, 'trackIds'> {
  readonly trackId: string;
  /** The clip that fills it. It lies where the edit has put it, and never follows itself, however short it was. */
  readonly clip?: Clip | undefined;
}

/** A changed stretch with the place of the first clip after it. */
interface Step extends RowPlace {
  readonly stretch: TrackStretch;
  /** How much longer it gets there, together with the stretches before this one that lead to the same place. */
  readonly wantedSec: number;
}

/** Times closer than this are the same but for rounding. */
const SAME_SEC = 1e-9;

/**
 * Made before an edit that changes how long stretches of single tracks are. What follows them then keeps its distance
 * and takes its linked partners along, with all that follows those. All of it moves by one amount: as far as the
 * longest stretch needs, or back as far as every track has room for.
 */
export class Followers {
  readonly #project: Project;
  readonly #rows: readonly Row[];
  readonly #stretches: Stretch[] = [];

  constructor(project: Project) {
    this.#project = project;
    this.#rows = rowsOf(project);
  }

  /** Called after the edit. */
  follow(changed: readonly TrackStretch[]): TimeChange {
    const steps = this.#stepsOf(changed);
    // Room is made first: only then is it known how much can be taken back.
    for (const step of steps) {
      if (step.stretch.bySec > SAME_SEC) this.#move(step, step.stretch, Math.max(0, lackingSec(step)));
    }
    for (const step of steps) if (step.stretch.clip) this.#makeRoomBefore(step);
    const closing = steps.filter(({ stretch }) => stretch.bySec < -SAME_SEC);
    const closedSec = closing.map((step) => this.#move(step, step.stretch, Math.min(0, lackingSec(step))));
    this.#moveClips();

    const gapStays = closing.some(isFollowed) && closedSec.every((sec) => sec === 0);
    const time = new TimeChange(sideBySide(this.#stretches), gapStays);
    if (time.stretches.some(({ trackIds }) => !trackIds)) {
      moveTimedThings(this.#project, (sec) => time.timeAfter(sec));
    }
    return time;
  }

  #stepsOf(changed: readonly TrackStretch[]): Step[] {
    const places = new Map<Clip, number>();
    for (const { clips } of this.#rows) for (const [at, clip] of clips.entries()) places.set(clip, at);
    return changed.flatMap((stretch) => {
      const { clip, trackId, endSec } = stretch;
      const row = this.#rows.find((one) => one.trackId === trackId);
      if (!row || row.isLocked) return [];
      const at = clip ? (places.get(clip) as number) + 1 : placeFrom(row, endSec);
      const wantedSec = (row.wanted[at] as number) + stretch.bySec;
      row.wanted[at] = wantedSec;
      return { stretch, row, at, wantedSec };
    });
  }

  /** Where a partner starts earlier than before, to go on playing beside the clip that was edited. */
  #makeRoomBefore({ row, at, stretch: { startSec, clip } }: Step): void {
    const own = { row, at: at - 1 };
    const overlapSec = -roomBefore(own);
    if (overlapSec > SAME_SEC) this.#move(own, { startSec, endSec: startSec, clip }, overlapSec);
  }

  /** Moves the clips from a place on with all that follows them, and answers how far. */
  #move(place: RowPlace, stretch: Omit<TrackStretch, 'bySec' | 'trackId'>, bestSec: number): number {
    const { startSec, endSec, inside, clip } = stretch;
    if (!inside && (bestSec === 0 || !isFollowed(place))) return 0;
    const following = followingFrom(place, endSec);
    const roomSec = Math.max(0, Math.min(...following.map(roomBefore)));
    const bySec = Math.max(bestSec, -roomSec);
    if (Math.abs(bySec) <= SAME_SEC && !inside) return 0;
    for (const { row, at } of following) row.opened[at] = (row.opened[at] as number) + bySec;

    const fromSec = inside ? startSec : endSec + Math.min(0, bySec);
    const trackIds = this.#isAllThatPlays(following, fromSec, clip)
      ? undefined
      : new Set(following.map(({ row }) => row.trackId));
    this.#stretches.push({ startSec: fromSec, endSec, bySec, inside, trackIds });
    return bySec;
  }

  /** Whether nothing else plays from that time on but the edited clip with its partners. */
  #isAllThatPlays(following: readonly RowPlace[], fromSec: number, edited: Clip | undefined): boolean {
    return this.#rows.every((row) => {
      const place = following.find((one) => one.row === row);
      const last = row.clips[(place?.at ?? row.clips.length) - 1];
      if (!last || clipEndSec(last) <= fromSec + TIME_EPS) return true;
      return last === edited || (last.linkGroupId !== null && last.linkGroupId === edited?.linkGroupId);
    });
  }

  #moveClips(): void {
    const moved = new Map<Clip, number>();
    for (const { isLocked, clips, opened } of this.#rows) {
      if (isLocked) continue;
      let movedSec = 0;
      for (const [at, clip] of clips.entries()) {
        movedSec += opened[at] as number;
        moved.set(clip, movedSec);
        clip.timelineStartSec = Math.max(0, clip.timelineStartSec + movedSec);
      }
    }
    partLinks([...moved.keys()], (clip) => moved.get(clip) as number);
  }
}

function isFollowed({ row, at }: RowPlace): boolean {
  return at < row.clips.length;
}

/** By how much what follows still has to move. */
function lackingSec({ row, at, wantedSec }: Step): number {
  return wantedSec - (row.opened[at] as number);
}

/** Time that several tracks took out of the whole edit is taken out once: what overlaps moves ahead. */
function sideBySide(stretches: readonly Stretch[]): Stretch[] {
  let freeToSec = Number.POSITIVE_INFINITY;
  return stretches
    .toSorted((a, b) => b.endSec - a.endSec)
    .map((stretch) => {
      const { startSec, endSec, bySec, inside, trackIds } = stretch;
      if (trackIds) return stretch;
      const aheadSec = inside || bySec > 0 ? 0 : Math.max(0, endSec - freeToSec);
      freeToSec = Math.min(freeToSec, startSec - aheadSec);
      if (aheadSec === 0) return stretch;
      return { ...stretch, startSec: startSec - aheadSec, endSec: endSec - aheadSec };
    });
}
