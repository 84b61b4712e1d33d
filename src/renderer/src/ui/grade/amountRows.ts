/*
 * Binds a set of rulers to the grade of one track. show() stores the track's id and fills the
 * rows, and the rulers' previews and commits then go to the grade commands under that id.
 */
import { gradeAmountOf } from '#shared/grade/gradeAmounts';
import type { Track } from '#shared/types/project';
import { make } from '../../parts/make';
import { RulerRows } from '../../parts/panel/rulerRows';
import { commitGradeAmount, previewGradeAmount } from '../../state/ops/picture/gradeCommands';
import { trackGrade } from '../../state/ops/picture/gradeOps';
import type { ProjectStore } from '../../state/projectStore';
import { type AmountKey, amountRowSpec } from './amounts';
import type { GradePart } from './gradePart';

/** Some amounts of the shown track's grade, a ruler for each. */
export class AmountRows implements GradePart {
  readonly el: HTMLElement;
  readonly #rows: RulerRows<AmountKey>;
  #trackId: string | null = null;

  constructor(store: ProjectStore, keys: readonly AmountKey[]) {
    this.#rows = new RulerRows(store, keys.map(amountRowSpec), {
      preview: (key, value) => {
        if (this.#trackId) previewGradeAmount(store, this.#trackId, key, value);
      },
      // Answers false with no track shown, otherwise what the command returns.
      commit: (key, value) => this.#trackId !== null && commitGradeAmount(store, this.#trackId, key, value),
    });
    this.el = make('div', 'grade-rows', ...keys.map((key) => this.#rows.row(key)));
  }

  show(track: Track | null): void {
    this.#trackId = track?.id ?? null;
    if (!track) {
      this.#rows.drop();
      return;
    }
    const grade = trackGrade(track);
    // The look's intensity is kept inside the look, not among the other amounts, so it is read
    // apart; without a look its ruler stands at 100.
    this.#rows.show(track.id, (key) =>
      key === 'look' ? (grade.look?.intensity ?? 100) : gradeAmountOf(grade, key),
    );
  }
}
