import { activeGrade } from '../grade/activeGrade';
import { clipEndSec } from '../speed/clipTime';
import { type CrossfadeZone, clipWindow, crossfadeZones } from '../transitions/clipWindow';
import type { ColorGrade } from '../types/grade';
import type { Clip, MediaAsset, Project, Track } from '../types/project';
import { type ClipWindow, JOIN_EPS } from '../types/timing';
import { findClips } from './clips';
import { SpanList } from './spanList';

/** A clip with where it lies. */
export interface PlacedClip {
  readonly clip: Clip;
  /** Its place in the project's own list: of several touching clips the first one counts. */
  readonly order: number;
  readonly startSec: number;
  readonly endSec: number;
}

/** An index from before some edits: these kept every clip, and moved none but from or to the changed tracks. */
interface IndexBefore {
  readonly index: ClipIndex;
  readonly changedTracks: ReadonlySet<string>;
}

/** Sooner found one by one than by a map of all clips. */
const FEW = 10;

/**
 * What follows from where the clips lie, worked out once for many questions. It tells of the project as it
 * was when the index was made, so every edit needs a new one.
 */
export class ClipIndex {
  readonly project: Project;
  readonly #tracks = new Map<string, Track>();
  readonly #assets = new Map<string, MediaAsset>();
  readonly #rows = new Map<string, Row>();
  /** By the stored record, which every change of a grade replaces: that alone makes no new index. */
  readonly #grades = new WeakMap<ColorGrade, ColorGrade | null>();
  readonly #endsSec = new Map<Clip, number>();
  readonly #windows = new Map<Clip, ClipWindow>();
  readonly #zones = new Map<Clip, CrossfadeZone[]>();
  /** Made when somebody asks: with thousands of clips it takes longer than all the rest. */
  #byId: Map<string, Clip> | null = null;

  /** After edits of a few tracks the others are taken over from `before`. */
  constructor(project: Project, before: IndexBefore | null = null) {
    this.project = project;
    for (const track of project.tracks) this.#tracks.set(track.id, track);
    for (const asset of project.assets) this.#assets.set(asset.id, asset);
    const unchanged = new Map(before ? before.index.#rows : []);
    for (const trackId of before?.changedTracks ?? []) unchanged.delete(trackId);
    for (const [order, clip] of project.clips.entries()) {
      if (unchanged.has(clip.trackId)) continue;
      const placed = { clip, order, startSec: clip.timelineStartSec, endSec: clipEndSec(clip) };
      const row = this.#rows.get(clip.trackId);
      if (row) row.placed.push(placed);
      else this.#rows.set(clip.trackId, new Row(placed));
    }
    for (const [trackId, row] of unchanged) this.#rows.set(trackId, row);
    if (before) this.#byId = before.index.#byId;
  }

  /** Where the last clip ends. */
  lastEndSec(): number {
    return Math.max(0, ...[...this.#rows.values()].map(({ lastEndSec }) => lastEndSec));
  }

  clip(clipId: string): Clip | undefined {
    this.#byId ??= new Map(this.project.clips.map((clip) => [clip.id, clip]));
    return this.#byId.get(clipId);
  }

  /** In the order of the ids, without those that name no clip. */
  clips(clipIds: readonly string[]): Clip[] {
    if (!this.#byId && clipIds.length <= FEW) return findClips(this.project, clipIds);
    return clipIds.flatMap((id) => this.clip(id) ?? []);
  }

  track(trackId: string): Track | undefined {
    return this.#tracks.get(trackId);
  }

  asset(assetId: string): MediaAsset | undefined {
    return this.#assets.get(assetId);
  }

  /** Sorted by start. */
  clipsOnTrack(trackId: string): readonly Clip[] {
    return this.#rows.get(trackId)?.clips ?? [];
  }

  /** The track's clips that touch this stretch of time, sorted by start. */
  clipsBetween(trackId: string, startSec: number, endSec: number): readonly PlacedClip[] {
    return this.#rows.get(trackId)?.between(startSec, endSec) ?? [];
  }

  /**
   * The clips of the track that are drawn or heard at some time of this stretch, sorted by start. A cross fade makes
   * a clip reach into the neighbour that it joins, never past it.
   */
  openBetween(trackId: string, fromSec: number, toSec: number): readonly PlacedClip[] {
    const near = new Set<PlacedClip>();
    for (const placed of this.clipsBetween(trackId, fromSec, toSec)) {
      for (const one of [this.#placedBefore(placed.clip), placed, this.#placedAfter(placed.clip)]) {
        if (one) near.add(one);
      }
    }
    return [...near].filter(({ clip }) => {
      const { startSec, endSec } = this.window(clip);
      return startSec <= toSec && endSec >= fromSec;
    });
  }

  /** The track's grade where it changes anything. */
  grade({ grade }: Track): ColorGrade | null {
    return grade ? remembered(this.#grades, grade, () => activeGrade(grade)) : null;
  }

  endSec(clip: Clip): number {
    // Only events make this more work than looking it up.
    return clip.events.length > 0
      ? remembered(this.#endsSec, clip, () => clipEndSec(clip))
      : clipEndSec(clip);
  }

  touchingBefore(clip: Clip): Clip | undefined {
    return this.#placedBefore(clip)?.clip;
  }

  touchingAfter(clip: Clip): Clip | undefined {
    return this.#placedAfter(clip)?.clip;
  }

  window(clip: Clip): ClipWindow {
    return remembered(this.#windows, clip, () => clipWindow(this.project, clip, this));
  }

  crossfadeZones(clip: Clip): readonly CrossfadeZone[] {
    return remembered(this.#zones, clip, () => crossfadeZones(this.project, clip, this));
  }

  #placedBefore(clip: Clip): PlacedClip | undefined {
    return firstAt(this.#rows.get(clip.trackId)?.byEnd, 'endSec', clip.timelineStartSec, clip);
  }

  #placedAfter(clip: Clip): PlacedClip | undefined {
    return firstAt(this.#rows.get(clip.trackId)?.byStart, 'startSec', this.endSec(clip), clip);
  }
}

/** The clips of one track, put in order when somebody asks: after most edits nobody does for most tracks. */
class Row {
  readonly placed: PlacedClip[];
  #byStart: readonly PlacedClip[] | null = null;
  #byEnd: readonly PlacedClip[] | null = null;
  #clips: readonly Clip[] | null = null;
  #spans: SpanList<PlacedClip> | null = null;
  #lastEndSec: number | null = null;

  constructor(first: PlacedClip) {
    this.placed = [first];
  }

  get byStart(): readonly PlacedClip[] {
    this.#byStart ??= [...this.placed].sort((a, b) => a.startSec - b.startSec);
    return this.#byStart;
  }

  get byEnd(): readonly PlacedClip[] {
    this.#byEnd ??= [...this.byStart].sort((a, b) => a.endSec - b.endSec);
    return this.#byEnd;
  }

  get clips(): readonly Clip[] {
    this.#clips ??= this.byStart.map(({ clip }) => clip);
    return this.#clips;
  }

  get lastEndSec(): number {
    this.#lastEndSec ??= this.placed.reduce((latest, { endSec }) => Math.max(latest, endSec), 0);
    return this.#lastEndSec;
  }

  between(startSec: number, endSec: number): PlacedClip[] {
    this.#spans ??= new SpanList(this.byStart);
    return this.#spans.between(startSec, endSec);
  }
}

/** Of the clips with an edge at that time, the first in the project's list. */
function firstAt(
  sorted: readonly PlacedClip[] | undefined,
  edge: 'startSec' | 'endSec',
  sec: number,
  except: Clip,
): PlacedClip | undefined {
  if (!sorted) return undefined;
  let low = 0;
  let high = sorted.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (sec - (sorted[middle] as PlacedClip)[edge] >= JOIN_EPS) low = middle + 1;
    else high = middle;
  }
  let first: PlacedClip | undefined;
  for (let at = low; at < sorted.length; at++) {
    const placed = sorted[at] as PlacedClip;
    if (placed[edge] - sec >= JOIN_EPS) break;
    if (placed.clip.id !== except.id && (!first || placed.order < first.order)) first = placed;
  }
  return first;
}

function remembered<Key extends object, Value>(
  known: Pick<WeakMap<Key, Value>, 'get' | 'set'>,
  key: Key,
  workOut: () => Value,
): Value {
  let value = known.get(key);
  if (value === undefined) {
    value = workOut();
    known.set(key, value);
  }
  return value;
}
