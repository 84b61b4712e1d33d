/*
 * Decodes a moving picture frame by frame onto a canvas. `show` turns the moment into a frame
 * number and starts a loop unless one is running; the loop decodes, paints and dispatches an event
 * until the frame drawn is the one wanted last. The listeners set up in the constructor pass that
 * event on to the layer.
 */
import type { PictureAt } from '#shared/compose/pictureLayers';
import { frameOf } from '#shared/media/animation';
import { playedSourceAt } from '#shared/speed/sampledSpeed';
import { type AnimationFile, animationOf } from '../../../../playback/animations';
import { reportUnplayable } from '../../../../playback/playableCopies';
import type { Display, PictureMoment } from '../moment';
import type { PictureSource, Shown, SourceEvents } from './pictureSource';

/**
 * A picture that moves by itself. Its canvas tells of every new frame by a "load" event, as an image element does, and
 * of its number in "data-frame".
 */
export class AnimationSource implements PictureSource {
  readonly media = document.createElement('canvas');
  readonly #file: AnimationFile;
  readonly #decoder: ImageDecoder;
  /**
   * Both numbers start at -1, so they differ as soon as a first frame is wanted.
   */
  #wanted = -1;
  #drawn = -1;
  #isDrawing = false;
  #isOver = false;

  constructor(file: AnimationFile, path: string, { onPicture, onFailure }: SourceEvents) {
    this.#file = file;
    this.#decoder = new ImageDecoder({ data: file.content, type: file.format });
    this.media.width = 0;
    this.media.addEventListener('load', onPicture);
    this.media.addEventListener('error', () => {
      reportUnplayable(path);
      onFailure();
    });
  }

  fits({ asset }: Shown): boolean {
    return animationOf(asset) === this.#file;
  }

  /** Of many moments asked for while a frame is drawn the last one counts. */
  show({ clip }: PictureAt, _display: Display, { sec }: PictureMoment): void {
    this.#wanted = frameOf(this.#file, playedSourceAt(clip, sec));
    if (!this.#isDrawing) void this.#draw();
  }

  dispose(): void {
    this.#isOver = true;
    this.#decoder.close();
  }

  async #draw(): Promise<void> {
    this.#isDrawing = true;
    // If 5 and then 6 are asked for while 4 is being decoded, 6 comes next and 5 is left out. A
    // frame that fails counts as drawn too, or the loop would try it again without end.
    while (this.#drawn !== this.#wanted) {
      const frameIndex = this.#wanted;
      const event = await this.#decoder.decode({ frameIndex }).then(
        ({ image }) => this.#paint(image),
        () => 'error',
      );
      // Closing the decoder makes a pending decode fail, which must not be reported as an
      // unplayable file.
      if (this.#isOver) return;
      this.#drawn = frameIndex;
      this.media.dataset.frame = String(frameIndex);
      this.media.dispatchEvent(new Event(event));
    }
    this.#isDrawing = false;
  }

  #paint(frame: VideoFrame): 'load' {
    const { media } = this;
    const { displayWidth, displayHeight } = frame;
    if (media.width !== displayWidth) media.width = displayWidth;
    if (media.height !== displayHeight) media.height = displayHeight;
    const ctx = media.getContext('2d');
    // In a canvas that keeps its size, the frame before would show through transparent parts.
    ctx?.clearRect(0, 0, displayWidth, displayHeight);
    ctx?.drawImage(frame, 0, 0);
    frame.close();
    return 'load';
  }
}
