/*
 * Draws the moment's pictures by sorting them into two renderers, one for drawn clips and one for
 * files, which share a root element. The tint and the background colour are set on that root, so
 * they apply to the whole stack at once.
 */
import { pictureLayersAt } from '#shared/compose/pictureLayers';
import { tintMatrixAt } from '#shared/tint/tintTimeline';
import type { Project } from '#shared/types/project';
import { drawingOf } from '../../drawn/drawnClip';
import { make } from '../../parts/make';
import { sweepGradeFilters } from './gradeFilterDefs';
import { DrawnPictures } from './layers/drawnPictures';
import { FilePictures } from './layers/filePictures';
import type { Display, Moment, StackedDrawing, StackedPicture } from './layers/moment';
import { tintCssFilter } from './tintFilterDef';

/** The stack of pictures in the frame, below everything else that lies on it. */
export class PreviewCompositor {
  readonly #root = make('div', 'preview-layers');
  readonly #files: FilePictures;
  readonly #drawn: DrawnPictures;

  constructor(frame: HTMLElement) {
    frame.prepend(this.#root);
    this.#drawn = new DrawnPictures(this.#root);
    // The file pictures decide when the drawn ones let go, through this callback; the drawn
    // pictures must exist by the time it is called.
    this.#files = new FilePictures(this.#root, () => this.#drawn.letGo());
  }

  render(moment: Moment, display: Display): void {
    const { index, sec } = moment;
    const files: StackedPicture[] = [];
    const drawings: StackedDrawing[] = [];
    const pictures = pictureLayersAt(index.project, sec, index, moment.lookSecOf);
    for (const [at, picture] of pictures.entries()) {
      const drawing = drawingOf(picture, moment.ownSecOf(picture.clip));
      // Levels count across both lists, from 1, so the stacking survives the split: a photo, a
      // title and a video give files at 1 and 3 and a drawing at 2.
      if (drawing) drawings.push({ picture, level: at + 1, drawing });
      else files.push({ picture, level: at + 1 });
    }
    // Called even with an empty list, so that each renderer learns that its pictures are gone.
    this.#drawn.render(drawings, moment, display);
    this.#files.render(files, moment, display);
    // What still stands in for the next picture keeps its grade.
    if (!this.#files.needsStandIns) sweepGradeFilters();
    this.#tint(index.project, sec);
  }

  /** The canvas's own colour is tinted, too. */
  #tint(project: Project, sec: number): void {
    const { style } = this.#root;
    style.filter = tintCssFilter(tintMatrixAt(project, sec));
    style.backgroundColor = project.canvas.backgroundColor;
  }
}
