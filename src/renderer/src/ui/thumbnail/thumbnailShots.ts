import { MAX_THUMBNAIL_SHOTS } from '#shared/types/thumbnail';
import { refuse, status } from '../../faywick/fw';
import { snapshotFrame, snapshotName } from '../../frames/frameSnapshot';
import { resetOnLoad } from '../../state/loadResets';
import { ports } from '../../state/ports';
import type { ProjectStore } from '../../state/projectStore';
import { formatLength } from '../export/exportWords';

/** A playhead that close to either end shows little of the edit. */
const EDGE_SEC = 0.05;

/** Frames of the edit that a thumbnail is made from, the main one first. */
export class ThumbnailShots {
  readonly #store: ProjectStore;
  #paths: readonly string[] = [];
  #isSnapping = false;

  constructor(store: ProjectStore) {
    this.#store = store;
    resetOnLoad(() => this.clear());
  }

  get paths(): readonly string[] {
    return this.#paths;
  }

  /** The files stay. */
  clear(): void {
    this.#paths = [];
  }

  /** Adds the frame of that moment; false when there is none to add. Refusals land on the key. */
  async add(key: HTMLElement | undefined, atSec = this.#store.playheadSec): Promise<boolean> {
    if (this.#isSnapping) return false;
    if (this.#paths.length >= MAX_THUMBNAIL_SHOTS) {
      refuse(key, `Snapshot Frame: ${MAX_THUMBNAIL_SHOTS} shots is the most. Clear them to start again.`);
      return false;
    }
    this.#isSnapping = true;
    try {
      return await this.#snap(key, atSec);
    } catch (error) {
      refuse(key, `Snapshot Frame failed: ${(error as Error).message}`);
      return false;
    } finally {
      this.#isSnapping = false;
    }
  }

  /** Adds a frame from within the edit if nobody has placed the playhead: the first and the last are often black. */
  addFromInside(key: HTMLElement | undefined): Promise<boolean> {
    const { playheadSec } = this.#store;
    const lengthSec = this.#store.timelineDurationSec();
    const isAtEdge = playheadSec <= EDGE_SEC || playheadSec >= lengthSec - EDGE_SEC;
    return this.add(key, isAtEdge ? this.#store.snapToFrame(lengthSec / 3) : playheadSec);
  }

  async #snap(key: HTMLElement | undefined, atSec: number): Promise<boolean> {
    const { opened, project } = this.#store;
    const shot = await snapshotFrame(this.#store, atSec);
    if (!shot.ok) {
      refuse(key, `Snapshot Frame: ${shot.why}`);
      return false;
    }
    const name = snapshotName(atSec, project.canvas.fps);
    const path = await ports.main.writeThumbnailShot(shot.pngBase64, name);
    if (opened.isClosed) return false;
    this.#paths = [...this.#paths, path];
    const count = `${this.#paths.length} of ${MAX_THUMBNAIL_SHOTS}`;
    status(`Added the frame at ${formatLength(atSec)} (${count}).`);
    return true;
  }
}
