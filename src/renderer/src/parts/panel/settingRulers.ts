/*
 * Ties a set of rulers to the clips on show: a drag previews its edit on them, and a commit makes
 * it stay. Both use the ids that the latest `show` kept, so that has to come first.
 */
import type { Clip } from '#shared/types/project';
import { type ClipEdit, commitClipEdit, previewClipEdit } from '../../state/ops/drawn/clipEdits';
import type { ProjectStore } from '../../state/projectStore';
import type { RulerRowSpec } from './rulerRow';
import { RulerRows } from './rulerRows';

/** Rulers that set all shown clips at once, each drag in one undo step. */
export class SettingRulers<Key extends string> {
  readonly #rows: RulerRows<Key>;
  #clipIds: readonly string[] = [];

  /** A value for which `editFor` answers null is not taken. */
  constructor(
    store: ProjectStore,
    specs: readonly RulerRowSpec<Key>[],
    editFor: (key: Key, value: number) => ClipEdit | null,
  ) {
    this.#rows = new RulerRows(store, specs, {
      preview: (key, value) => {
        const edit = editFor(key, value);
        if (edit) previewClipEdit(store, this.#clipIds, key, edit);
      },
      commit: (key, value) => {
        const edit = editFor(key, value);
        // A value that is not taken answers false here, and the store is left alone.
        return edit !== null && commitClipEdit(store, this.#clipIds, key, edit);
      },
    });
  }

  row(key: Key): HTMLElement {
    return this.#rows.row(key);
  }

  show(clips: readonly Clip[], valueFor: (key: Key) => number): void {
    this.#clipIds = clips.map(({ id }) => id);
    // The ids as one text, such as "a,b" for clips a and b: other clips, or another order, give
    // another text.
    this.#rows.show(this.#clipIds.join(), valueFor);
  }

  drop(): void {
    this.#rows.drop();
  }
}
