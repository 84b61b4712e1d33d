/*
 * Shows a title from its picture file, or from a canvas laid over it while that file is due.
 * `show` chooses between the two each time. The canvas goes away only once no new picture is due
 * and the image element has finished loading, so the words don't vanish in between.
 */
import type { PictureAt } from '#shared/compose/pictureLayers';
import type { Canvas } from '#shared/types/project';
import type { TitleDoc } from '#shared/types/title';
import { loadFaces } from '../../../../drawn/words';
import { isPictureDue } from '../../../../state/madePictures';
import { drawTitle } from '../../../../titles/drawTitle';
import { fontFor, titleLayoutFor } from '../../../../titles/titleFont';
import type { Display, PictureMoment } from '../moment';
import { placeElement } from '../placeElement';
import { PhotoSource } from './photoSource';
import type { Shown, SourceEvents } from './pictureSource';

const MAX_SIDE_PX = 8192;

/**
 * A title. What is typed is there at the next display refresh: the words are drawn here until their picture is written
 * and has come.
 */
export class TitleSource extends PhotoSource {
  readonly #onPicture: () => void;
  readonly #draft = document.createElement('canvas');
  #isDue = false;
  #look = '';

  constructor(shown: Shown, events: SourceEvents) {
    // Handed to `super` before `this` may be used; that works because it runs only on later
    // events.
    const onPicture = () => {
      this.#endDraft();
      events.onPicture();
    };
    super(shown, { ...events, onPicture });
    this.#onPicture = onPicture;
    this.#draft.className = 'preview-media title-draft';
  }

  override show(picture: PictureAt, display: Display, moment: PictureMoment): void {
    const { asset, rect, rotationDeg } = picture;
    this.#isDue = isPictureDue(asset);
    if (asset.title && this.#isDue) {
      if (!this.#draft.isConnected) this.media.after(this.#draft);
      placeElement(this.#draft, rect, rotationDeg, display.scale);
      this.#draft.hidden = false;
      this.#drawWords(asset.title, moment.index.project.canvas, display);
      // The drawn words count as a picture, so the layer can come into sight without the file. The
      // draft stays, as `#isDue` is true here.
      this.#onPicture();
    } else {
      super.show(picture, display, moment);
      // Comes after `super.show`, which may set a new address and so make the image incomplete.
      // With the same address no "load" event would follow, and the draft has to end here.
      this.#endDraft();
    }
  }

  #endDraft(): void {
    if (!this.#isDue && this.media.complete) this.#draft.hidden = true;
  }

  #drawWords(title: TitleDoc, { width, height }: Canvas, display: Display): void {
    // Moving or turning a title changes only its placement, so the words are not drawn again for
    // it.
    const look = JSON.stringify([title, width, height, display]);
    if (look === this.#look) return;
    this.#look = look;
    const draw = () => {
      const layout = titleLayoutFor(title, width, height);
      const pxScale = Math.min(
        1,
        display.scale * display.pixelRatio,
        MAX_SIDE_PX / layout.width,
        MAX_SIDE_PX / layout.height,
      );
      this.#draft.width = Math.max(1, Math.round(layout.width * pxScale));
      this.#draft.height = Math.max(1, Math.round(layout.height * pxScale));
      const ctx = this.#draft.getContext('2d');
      ctx?.scale(pxScale, pxScale);
      if (ctx) drawTitle(ctx, title, layout);
    };
    draw();
    // The words are drawn at once with the fonts at hand, and again if new ones arrive, unless
    // another look has been asked for since.
    loadFaces(fontFor(title), title.text).then((isNew) => isNew && look === this.#look && draw());
  }
}
