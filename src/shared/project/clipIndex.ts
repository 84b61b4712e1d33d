import { clipEndSec } from '#shared/speed/clipTime';
import { type CrossfadeZone, clipWindow, crossfadeZones } from '#shared/transitions/clipWindow';
import type { Clip, MediaAsset, Project, Track } from '#shared/types/project';
import { type ClipWindow, JOIN_EPS } from '#shared/types/timing';

interface Placed {
  clip: Clip;
  /** Its place in the project's own list: of several touching clips the first one counts. */
  order: number;
  startSec: number;
  endSec: number;
}

/**
 * What follows from where the clips lie, worked out once for many questions. It tells of the project as it
 * was when the index was made, so every edit needs a new one.
 */
export class ClipIndex {
  readonly project: Project;
  readonly #tracks = new Map<string, Track>();
  readonly #assets = new Map<string, MediaAsset>();
  readonly #rows = new Map<string, Row>();
  readonly #endsSec = new Map<Clip, number>();
  readonly #windows = new Map<Clip, ClipWindow>();
  readonly #zones = new Map<Clip, CrossfadeZone[]>();
  /** Made when somebody asks: with thousands of clips it takes longer than all the rest. */
  #byId: Map<string, Clip> | null = null;

  constructor(project: Project) {
    this.project = project;
    for (const track of project.tracks) this.#tracks.set(track.id, track);
    for (const asset of project.assets) this.#assets.set(asset.id, asset);
    for (const [order, clip] of project.clips.entries()) {
      const placed = { clip, order, startSec: clip.timelineStartSec, endSec: clipEndSec(clip) };
      const row = this.#rows.get(clip.trackId);
      if (row) row.placed.push(placed);
      else this.#rows.set(clip.trackId, new Row(placed));
    }
  }

  clip(clipId: string): Clip | undefined {
    this.#byId ??= new Map(this.project.clips.map((clip) => [clip.id, clip]));
    return this.#byId.get(clipId);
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

  endSec(clip: Clip): number {
    // Only events make this more work than looking it up.
    return clip.events.length > 0
      ? remembered(this.#endsSec, clip, () => clipEndSec(clip))
      : clipEndSec(clip);
  }

  touchingBefore(clip: Clip): Clip | undefined {
    return firstAt(this.#rows.get(clip.trackId)?.byEnd, 'endSec', clip.timelineStartSec, clip);
  }

  touchingAfter(clip: Clip): Clip | undefined {
    return firstAt(this.#rows.get(clip.trackId)?.byStart, 'startSec', this.endSec(clip), clip);
  }

  window(clip: Clip): ClipWindow {
    return remembered(this.#windows, clip, () => clipWindow(this.project, clip, this));
  }

  crossfadeZones(clip: Clip): readonly CrossfadeZone[] {
    return remembered(this.#zones, clip, () => crossfadeZones(this.project, clip, this));
  }
}

/** The clips of one track, put in order when somebody asks: after most edits nobody does for most tracks. */
class Row {
  readonly placed: Placed[];
  #byStart: readonly Placed[] | null = null;
  #byEnd: readonly Placed[] | null = null;
  #clips: readonly Clip[] | null = null;

  constructor(first: Placed) {
    this.placed = [first];
  }

  get byStart(): readonly Placed[] {
    this.#byStart ??= [...this.placed].sort((a, b) => a.startSec - b.startSec);
    return this.#byStart;
  }

  get byEnd(): readonly Placed[] {
    this.#byEnd ??= [...this.byStart].sort((a, b) => a.endSec - b.endSec);
    return this.#byEnd;
  }

  get clips(): readonly Clip[] {
    this.#clips ??= this.byStart.map(({ clip }) => clip);
    return this.#clips;
  }
}

/** Of the clips with an edge at that time, the first in the project's list. */
function firstAt(
  sorted: readonly Placed[] | undefined,
  edge: 'startSec' | 'endSec',
  sec: number,
  except: Clip,
): Clip | undefined {
  if (!sorted) return undefined;
  let low = 0;
  let high = sorted.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((sorted[middle] as Placed)[edge] <= sec - JOIN_EPS) low = middle + 1;
    else high = middle;
  }
  let first: Placed | undefined;
  for (let at = low; at < sorted.length; at++) {
    const placed = sorted[at] as Placed;
    if (placed[edge] - sec >= JOIN_EPS) break;
    if (placed.clip.id !== except.id && (!first || placed.order < first.order)) first = placed;
  }
  return first?.clip;
}

function remembered<Key, Value>(known: Map<Key, Value>, key: Key, workOut: () => Value): Value {
  let value = known.get(key);
  if (value === undefined) {
    value = workOut();
    known.set(key, value);
  }
  return value;
}
