import { findTrack, removeTrackIfEmpty } from '#shared/project/tracks';
import type { Track, TrackKind } from '#shared/types/project';
import { addTrack } from '../../../state/ops/clips/tracks';
import { newTrackRowAtY, trackIndexAtY } from '../layout';
import type { TimelineContext } from './tool';

/** Makes a track for clips that are dragged onto the new-track row of their kind, and takes it back when they leave. */
export class NewTrackDrag {
  readonly #timeline: TimelineContext;
  readonly #kind: TrackKind;
  #createdId: string | null = null;

  constructor(timeline: TimelineContext, kind: TrackKind) {
    this.#timeline = timeline;
    this.#kind = kind;
  }

  /** The new track while the pointer is on the row or on that track; else null. */
  targetAt(y: number): Track | null {
    const { store, viewport } = this.#timeline;
    const { project } = store;
    const created = this.createdTrack();
    const isOnRow = newTrackRowAtY(y, project.tracks, viewport) === this.#kind;
    if (created) {
      return isOnRow || project.tracks[trackIndexAtY(y, project.tracks, viewport)] === created
        ? created
        : null;
    }
    if (!isOnRow) return null;
    const track = addTrack(project, this.#kind);
    this.#createdId = track.id;
    return track;
  }

  /** Removes the new track when no clip has come to lie on it. */
  settle(): void {
    if (this.#createdId === null) return;
    if (removeTrackIfEmpty(this.#timeline.store.project, this.#createdId)) this.#createdId = null;
  }

  createdTrack(): Track | undefined {
    return this.#createdId === null ? undefined : findTrack(this.#timeline.store.project, this.#createdId);
  }
}
