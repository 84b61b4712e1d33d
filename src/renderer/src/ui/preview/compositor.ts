import { pictureLayersAt } from '#shared/compose/pictureLayers';
import { isDrawnPicture } from '../../drawn/drawnClip';
import { make } from '../make';
import { sweepGradeFilters } from './gradeFilterDefs';
import { DrawnPictures } from './layers/drawnPictures';
import { FilePictures } from './layers/filePictures';
import type { Display, Moment } from './layers/moment';

/** The stack of pictures in the frame, below everything else that lies on it. */
export class PreviewCompositor {
  readonly #files: FilePictures;
  readonly #drawn: DrawnPictures;

  constructor(frame: HTMLElement) {
    const root = make('div', 'preview-layers');
    frame.prepend(root);
    this.#files = new FilePictures(root);
    this.#drawn = new DrawnPictures(root);
  }

  render(moment: Moment, display: Display): void {
    const { index, sec } = moment;
    const stack = pictureLayersAt(index.project, sec, index, moment.lookSecOf).map((picture, at) => ({
      picture,
      level: at + 1,
    }));
    const isDrawn = ({ picture }: (typeof stack)[number]) => isDrawnPicture(picture);
    this.#files.render(
      stack.filter((one) => !isDrawn(one)),
      moment,
      display,
    );
    this.#drawn.render(stack.filter(isDrawn), moment, display);
    sweepGradeFilters();
  }
}
