import type { Clip, Project } from '#shared/types/project';
import { type ClipEdit, commitClipEdit, previewClipEdit } from '../../state/clipEdits';
import type { ProjectStore } from '../../state/projectStore';
import { GradeRow, type GradeRowSpec } from './gradeRow';

/** Rulers that set all shown clips at once, each drag in one undo step. */
export class SettingRulers<Key extends string> {
  readonly #store: ProjectStore;
  readonly #rows: ReadonlyMap<Key, GradeRow<Key>>;
  #clipIds: readonly string[] = [];
  #project: Project | null = null;

  /** Without an edit for a value it is not taken. */
  constructor(
    store: ProjectStore,
    specs: readonly GradeRowSpec<Key>[],
    editFor: (key: Key, value: number) => ClipEdit | null,
  ) {
    this.#store = store;
    const handlers = {
      preview: (key: Key, value: number) => {
        const edit = editFor(key, value);
        if (edit) previewClipEdit(store, this.#clipIds, key, edit);
      },
      commit: (key: Key, value: number) => {
        const edit = editFor(key, value);
        return edit !== null && commitClipEdit(store, this.#clipIds, key, edit);
      },
    };
    this.#rows = new Map(specs.map((spec) => [spec.def.key, new GradeRow(spec, handlers)]));
  }

  row(key: Key): HTMLElement {
    return (this.#rows.get(key) as GradeRow<Key>).el;
  }

  /** A hand that was about to set other clips, or the project before an undo, loses its ruler. */
  show(clips: readonly Clip[], valueFor: (key: Key) => number): void {
    const clipIds = clips.map(({ id }) => id);
    if (clipIds.join() !== this.#clipIds.join() || this.#store.project !== this.#project) this.drop();
    this.#clipIds = clipIds;
    this.#project = this.#store.project;
    for (const [key, row] of this.#rows) row.show(valueFor(key));
  }

  drop(): void {
    for (const row of this.#rows.values()) row.drop();
  }
}
