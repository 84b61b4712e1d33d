// Pictures that move by themselves. The browser would play them by its own clock, so they are shown frame by frame.

import { toMediaUrl } from '#desktop/page/mediaUrl';
import { traitsOf } from '#shared/compose/clipKinds';
import { type Animation, frameOf } from '#shared/media/animation';
import type { MediaAsset } from '#shared/types/project';
import { onFileChanged } from '../state/fileChanges';
import { LoadingCache } from '../state/loadingCache';
import { ports } from '../state/ports';

export interface AnimationFile extends Animation {
  readonly content: ArrayBuffer;
}

/** Of a file that can't be read its element tells. */
const files = new LoadingCache<AnimationFile | null>(() => {});

onFileChanged((path) => files.renew(path));

/** Null for what stands still or is a film, and while a file has not been read yet. */
export function animationOf(asset: MediaAsset): AnimationFile | null {
  if (asset.kind !== 'image' || traitsOf(asset).isRemade) return null;
  return files.get(asset.path, () => load(asset.path));
}

export const onAnimationLoaded = (listener: () => void) => files.onLoaded(listener);

async function load(path: string): Promise<AnimationFile | null> {
  const animation = await ports.main.getAnimation(path);
  if (!animation) return null;
  const response = await fetch(toMediaUrl(path));
  return { ...animation, content: await response.arrayBuffer() };
}

/** Its canvas tells of every new frame by a "load" event, as an image element does, and of its number in "data-frame". */
export class AnimationPlayer {
  readonly canvas = document.createElement('canvas');
  readonly #file: AnimationFile;
  readonly #decoder: ImageDecoder;
  #wanted = -1;
  #drawn = -1;
  #isDrawing = false;
  #isOver = false;

  constructor(file: AnimationFile) {
    this.#file = file;
    this.#decoder = new ImageDecoder({ data: file.content, type: file.format });
    this.canvas.width = 0;
  }

  /** Of many seconds asked for while a frame is drawn the last one counts. */
  show(sec: number): void {
    this.#wanted = frameOf(this.#file, sec);
    if (!this.#isDrawing) void this.#draw();
  }

  dispose(): void {
    this.#isOver = true;
    this.#decoder.close();
  }

  async #draw(): Promise<void> {
    this.#isDrawing = true;
    while (this.#drawn !== this.#wanted) {
      const frameIndex = this.#wanted;
      const event = await this.#decoder.decode({ frameIndex }).then(
        ({ image }) => this.#paint(image),
        () => 'error',
      );
      if (this.#isOver) return;
      this.#drawn = frameIndex;
      this.canvas.dataset.frame = String(frameIndex);
      this.canvas.dispatchEvent(new Event(event));
    }
    this.#isDrawing = false;
  }

  #paint(frame: VideoFrame): 'load' {
    const { canvas } = this;
    const { displayWidth, displayHeight } = frame;
    if (canvas.width !== displayWidth) canvas.width = displayWidth;
    if (canvas.height !== displayHeight) canvas.height = displayHeight;
    const ctx = canvas.getContext('2d');
    ctx?.clearRect(0, 0, displayWidth, displayHeight);
    ctx?.drawImage(frame, 0, 0);
    frame.close();
    return 'load';
  }
}
