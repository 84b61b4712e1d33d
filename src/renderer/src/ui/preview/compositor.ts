import { pictureLayersAt } from '#shared/compose/pictureLayers';
import { tintMatrixAt } from '#shared/tint/tintTimeline';
import type { Project } from '#shared/types/project';
import { isDrawnPicture } from '../../drawn/drawnClip';
import { make } from '../make';
import { sweepGradeFilters } from './gradeFilterDefs';
import { DrawnPictures } from './layers/drawnPictures';
import { FilePictures } from './layers/filePictures';
import type { Display, Moment } from './layers/moment';
import { tintCssFilter } from './tintFilterDef';

/** The stack of pictures in the frame, below everything else that lies on it. */
export class PreviewCompositor {
  readonly #root = make('div', 'preview-layers');
  readonly #files: FilePictures;
  readonly #drawn: DrawnPictures;

  constructor(frame: HTMLElement) {
    frame.prepend(this.#root);
    this.#files = new FilePictures(this.#root);
    this.#drawn = new DrawnPictures(this.#root);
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
    this.#tint(index.project, sec);
  }

  /** The canvas's own colour is tinted, too. */
  #tint(project: Project, sec: number): void {
    const { style } = this.#root;
    style.filter = tintCssFilter(tintMatrixAt(project, sec));
    style.backgroundColor = project.canvas.backgroundColor;
  }
}
