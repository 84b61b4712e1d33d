import { clipsOnTrack } from '#shared/project/clips';
import { countBelow } from '#shared/sorted';
import { clipEndSec } from '#shared/speed/clipTime';
import { type Clip, type Project, TIME_EPS } from '#shared/types/project';

/** The clips of a track in the order of an edit's beginning. */
export interface Row {
  readonly trackId: string;
  readonly isLocked: boolean;
  readonly clips: readonly Clip[];
  /** Where the clips lay when the edit began. */
  readonly startsSec: readonly number[];
  /** How much further each clip goes than the one before it. */
  readonly opened: Float64Array;
  /** How much further the edit wants each clip to go than the one before it. */
  readonly wanted: Float64Array;
  /** By other row: its first clip that has a partner at this place or after it. */
  readonly partners: Map<Row, Int32Array>;
}

export interface RowPlace {
  readonly row: Row;
  readonly at: number;
}

export function rowsOf(project: Project): Row[] {
  const rows = project.tracks.map(({ id, locked }) => {
    const clips = clipsOnTrack(project, id);
    return {
      trackId: id,
      isLocked: locked,
      clips,
      startsSec: clips.map(({ timelineStartSec }) => timelineStartSec),
      opened: new Float64Array(clips.length + 1),
      wanted: new Float64Array(clips.length + 1),
      partners: new Map<Row, Int32Array>(),
    };
  });
  findPartners(rows.filter(({ isLocked }) => !isLocked));
  return rows;
}

/** The place of the first clip that starts then or later. */
export function placeFrom({ startsSec }: Row, sec: number): number {
  return countBelow(startsSec, sec - TIME_EPS);
}

/** How much nearer a clip can come to the one before it. */
export function roomBefore({ row: { clips, opened }, at }: RowPlace): number {
  const [before, clip] = [clips[at - 1], clips[at]];
  if (!clip) return Number.POSITIVE_INFINITY;
  return clip.timelineStartSec + (opened[at] as number) - (before ? clipEndSec(before) : 0);
}

/**
 * What moves along with a row's clips from a place on: their partners in other rows with all that starts then or later
 * there, the partners of those, and so on. The first place is the given one.
 */
export function followingFrom(first: RowPlace, sec: number): RowPlace[] {
  const reached = [first];
  const isReached = (place: RowPlace) => reached.some(({ row, at }) => row === place.row && at <= place.at);
  for (const { row, at } of reached) {
    for (const [other, partnerPlaces] of row.partners) {
      const partnerAt = partnerPlaces[at] as number;
      if (other === first.row || partnerAt === other.clips.length) continue;
      const place = { row: other, at: Math.min(partnerAt, placeFrom(other, sec)) };
      if (!isReached(place)) reached.push(place);
    }
  }
  // A row may have been reached again from an earlier place.
  return reached.filter(({ row }, index) => reached.findLastIndex((place) => place.row === row) === index);
}

/** Of linked clips those that play together at some time. */
function findPartners(rows: readonly Row[]): void {
  for (const places of linkedPlaces(rows)) {
    for (const one of places) {
      for (const other of places) {
        const playTogether = one.startSec < other.endSec && other.startSec < one.endSec;
        if (one.row !== other.row && playTogether) notePartner(one, other);
      }
    }
  }
  for (const { partners } of rows) for (const places of partners.values()) lookAhead(places);
}

interface LinkedPlace extends RowPlace {
  readonly startSec: number;
  readonly endSec: number;
}

/** A list for each link group. */
function linkedPlaces(rows: readonly Row[]): Iterable<readonly LinkedPlace[]> {
  const groups = new Map<string, LinkedPlace[]>();
  for (const row of rows) {
    for (const [at, clip] of row.clips.entries()) {
      if (clip.linkGroupId === null) continue;
      const place = { row, at, startSec: clip.timelineStartSec, endSec: clipEndSec(clip) };
      const places = groups.get(clip.linkGroupId);
      if (places) places.push(place);
      else groups.set(clip.linkGroupId, [place]);
    }
  }
  return groups.values();
}

function notePartner({ row, at }: RowPlace, other: RowPlace): void {
  const none = other.row.clips.length;
  const places = row.partners.get(other.row) ?? new Int32Array(row.clips.length + 1).fill(none);
  row.partners.set(other.row, places);
  places[at] = Math.min(places[at] as number, other.at);
}

/** From the partner of each clip to the first one that it or any later clip has. */
function lookAhead(places: Int32Array): void {
  for (let at = places.length - 2; at >= 0; at -= 1) {
    places[at] = Math.min(places[at] as number, places[at + 1] as number);
  }
}
