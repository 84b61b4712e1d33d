import type { ColorGrade } from '#shared/types/grade';
import type { Project } from '#shared/types/project';
import { landed } from '../support/gestures';
import { runForAll, TimelinePage } from '../timeline/timelinePage';

/** The running program for all tests of a file, high enough for the whole grade panel and the tracks under it. */
export function gradePageForAll(): GradePage {
  return runForAll(new GradePage({ width: 1680, height: 1700 }));
}

export class GradePage extends TimelinePage {
  /** Opens an edit with the grade of its Video 1. */
  async open(project: Project): Promise<void> {
    await this.load(project);
    await this.run(`document.querySelector('#app').style.gridTemplateRows = '1000px 62px 1fr'`);
    await this.openGrade('Video 1');
  }

  /** By the key in the track's header. */
  async openGrade(track: string): Promise<void> {
    await this.page.click(`[aria-label="${track}"] [aria-label^="Color Grade"]`);
    await landed(this.page);
  }

  /** A key of the panel whose name begins like this. */
  async press(name: string): Promise<void> {
    await landed(this.page);
    await this.page.click(`.grade-panel button[aria-label^="${name}"]`);
  }

  grade(trackId = 'v1'): Promise<ColorGrade | undefined> {
    return this.run(`store.getTrack('${trackId}').grade`);
  }
}
