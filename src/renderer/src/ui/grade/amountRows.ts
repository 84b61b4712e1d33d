import { gradeAmountOf } from '#shared/grade/gradeAmounts';
import type { Project, Track } from '#shared/types/project';
import { make } from '../../parts/make';
import { commitGradeAmount, previewGradeAmount } from '../../state/gradeCommands';
import { trackGrade } from '../../state/ops/gradeOps';
import type { ProjectStore } from '../../state/projectStore';
import { GradeRow } from '../inspector/gradeRow';
import { type AmountKey, amountRowSpec } from './amounts';
import type { GradePart } from './gradePart';

/** Some amounts of the shown track's grade, a ruler for each. */
export class AmountRows implements GradePart {
  readonly el: HTMLElement;
  readonly #store: ProjectStore;
  readonly #rows: readonly { readonly key: AmountKey; readonly row: GradeRow<AmountKey> }[];
  #trackId: string | null = null;
  #project: Project | null = null;

  constructor(store: ProjectStore, keys: readonly AmountKey[]) {
    this.#store = store;
    const handlers = {
      preview: (key: AmountKey, value: number) => {
        if (this.#trackId) previewGradeAmount(store, this.#trackId, key, value);
      },
      commit: (key: AmountKey, value: number) =>
        this.#trackId !== null && commitGradeAmount(store, this.#trackId, key, value),
    };
    this.#rows = keys.map((key) => ({ key, row: new GradeRow(amountRowSpec(key), handlers) }));
    this.el = make('div', 'grade-rows', ...this.#rows.map(({ row }) => row.el));
  }

  show(track: Track | null): void {
    const { project } = this.#store;
    // What a hand was about to set was for another track, or for the project before an undo.
    if (track?.id !== this.#trackId || project !== this.#project)
      for (const { row } of this.#rows) row.drop();
    this.#trackId = track?.id ?? null;
    this.#project = project;
    if (!track) return;
    const grade = trackGrade(track);
    for (const { key, row } of this.#rows) {
      row.show(key === 'look' ? (grade.look?.intensity ?? 100) : gradeAmountOf(grade, key));
    }
  }
}
