import { Thread } from '#desktop/page/threads/thread';
import type { StripBox } from '#shared/types/exportLayer';
import type { Project } from '#shared/types/project';
import type { FramePlan } from './clipFrames';
import type { DrawerJobs } from './drawer';

/** More threads would leave nothing of the machine to the window, and each holds a large photo of its own. */
const MAX_THREADS = 6;

interface Drawer {
  readonly thread: Thread<DrawerJobs>;
  /** The picture file that the thread was given last. */
  image: ImageBitmap | null;
}

/** Threads that draw the frames of an edit, all of them at once. They last until `end`. */
export class FrameDrawers {
  readonly #drawers: readonly Drawer[];

  constructor(project: Project) {
    const count = Math.max(1, Math.min(MAX_THREADS, navigator.hardwareConcurrency - 2));
    this.#drawers = Array.from({ length: count }, () => newDrawer(project));
  }

  async plan(clipId: string): Promise<FramePlan> {
    return await this.#freest().thread.ask('plan', clipId);
  }

  /** `image` is the picture file of a moving still. */
  async draw(clipId: string, frame: number, box: StripBox, image: ImageBitmap | null): Promise<Blob> {
    const drawer = this.#freest();
    if (image && drawer.image !== image) {
      drawer.thread.tell('takeImage', image);
      drawer.image = image;
    }
    return await drawer.thread.ask('draw', clipId, frame, box);
  }

  end(): void {
    for (const { thread } of this.#drawers) thread.end();
  }

  #freest(): Drawer {
    return this.#drawers.reduce((free, other) => (other.thread.waiting < free.thread.waiting ? other : free));
  }
}

function newDrawer(project: Project): Drawer {
  const thread = new Thread<DrawerJobs>(
    () => new Worker(new URL('./drawer.ts', import.meta.url), { type: 'module' }),
  );
  thread.tell('takeProject', project);
  return { thread, image: null };
}
