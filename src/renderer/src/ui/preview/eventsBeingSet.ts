import { appearedSec } from '#shared/compose/clipPicture';
import { eventEndSec } from '#shared/project/clips';
import type { Clip, Project } from '#shared/types/project';
import type { PlaybackClock } from '../../playback/playbackClock';
import { currentEvent } from '../../state/ops/clips/eventValues';
import type { ProjectStore } from '../../state/projectStore';

/**
 * While an event is being set, its clip shows what it is set to: at the playhead the change may hardly have begun, and
 * hands would move a picture that stands still. So does a light or a moving picture that is set while it comes on
 * screen, where there may be next to nothing of it. It lasts until the playhead moves on, the clip is let go or an
 * edit is undone.
 */
export class EventsBeingSet {
  readonly #store: ProjectStore;
  readonly #clock: PlaybackClock;
  #playheadSec = 0;
  /** Undo and redo bring another one, in which nothing is being set. */
  #project: Project | null = null;
  /** As the playhead found it. */
  #editCount = 0;
  /** The values of the events at the playhead, as it or the selection of their clips found them. */
  readonly #found = new Map<string, string>();
  readonly #set = new Set<string>();

  constructor(store: ProjectStore, clock: PlaybackClock) {
    this.#store = store;
    this.#clock = clock;
  }

  /** The time whose place and look the clip has at the playhead. */
  readonly lookSecOf = (clip: Clip): number => {
    const ownSec = this.ownSecOf(clip);
    return this.#clock.isPlaying ? ownSec : Math.max(ownSec, this.#eventSetSec(clip));
  };

  /**
   * The time at which a drawn clip moves and fades by itself: by the end of an event that is being set its light may
   * have faded out.
   */
  readonly ownSecOf = (clip: Clip): number => {
    const { playheadSec, editCount, project } = this.#store;
    if (playheadSec !== this.#playheadSec || project !== this.#project) {
      this.#playheadSec = playheadSec;
      this.#project = project;
      this.#editCount = editCount;
      this.#found.clear();
      this.#set.clear();
    }
    return this.#clock.isPlaying ? playheadSec : Math.max(playheadSec, this.#entranceSetSec(clip));
  };

  /** When the event at the playhead has come to what it was set to. */
  #eventSetSec(clip: Clip): number {
    const event = currentEvent(clip, this.#playheadSec - clip.timelineStartSec, this.#store.markEps());
    if (!event) return 0;
    const { id, atSec: _at, durSec: _dur, ...values } = event;
    const text = JSON.stringify(values);
    const found = this.#found.get(id);
    if (found === undefined || !this.#store.selectedClipIds.includes(clip.id)) {
      this.#found.set(id, text);
      this.#set.delete(id);
    } else if (found !== text) {
      this.#set.add(id);
    }
    return this.#set.has(id) ? clip.timelineStartSec + eventEndSec(event) : 0;
  }

  #entranceSetSec(clip: Clip): number {
    const { editCount, selectedClipIds } = this.#store;
    if (editCount === this.#editCount || !selectedClipIds.includes(clip.id)) return 0;
    return appearedSec(clip, this.#store.getAsset(clip.assetId));
  }
}
