import { eventEndSec } from '#shared/project/clips';
import type { Clip } from '#shared/types/project';
import type { PlaybackClock } from '../../playback/playbackClock';
import { currentEvent } from '../../state/ops/eventOps';
import type { ProjectStore } from '../../state/projectStore';

/**
 * While an event is being set, its clip shows what it is set to: at the playhead the change may hardly have begun, and
 * hands would move a picture that stands still. It lasts until the playhead moves on.
 */
export class EventsBeingSet {
  readonly #store: ProjectStore;
  readonly #clock: PlaybackClock;
  #playheadSec = 0;
  /** The values of the events at the playhead, as it found them. */
  readonly #found = new Map<string, string>();
  readonly #set = new Set<string>();

  constructor(store: ProjectStore, clock: PlaybackClock) {
    this.#store = store;
    this.#clock = clock;
  }

  /** The time whose look the clip has at the playhead. */
  readonly lookSecOf = (clip: Clip): number => {
    const { playheadSec } = this.#store;
    if (playheadSec !== this.#playheadSec) {
      this.#playheadSec = playheadSec;
      this.#found.clear();
      this.#set.clear();
    }
    if (this.#clock.isPlaying) return playheadSec;
    const event = currentEvent(clip, playheadSec - clip.timelineStartSec, this.#store.markEps());
    if (!event) return playheadSec;
    const { id, atSec: _at, durSec: _dur, ...values } = event;
    const text = JSON.stringify(values);
    const found = this.#found.get(id);
    if (found === undefined) this.#found.set(id, text);
    else if (found !== text) this.#set.add(id);
    return this.#set.has(id)
      ? Math.max(playheadSec, clip.timelineStartSec + eventEndSec(event))
      : playheadSec;
  };
}
