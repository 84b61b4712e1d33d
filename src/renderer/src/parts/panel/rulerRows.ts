import type { Project } from '#shared/types/project';
import type { ProjectStore } from '../../state/projectStore';
import { RulerRow, type RulerRowHandlers, type RulerRowSpec } from './rulerRow';

/** A ruler for each amount of one thing, such as a clip or a track. */
export class RulerRows<Key extends string> {
  readonly #store: ProjectStore;
  readonly #rows: ReadonlyMap<Key, RulerRow<Key>>;
  #owner = '';
  #project: Project | null = null;

  constructor(store: ProjectStore, specs: readonly RulerRowSpec<Key>[], handlers: RulerRowHandlers<Key>) {
    this.#store = store;
    this.#rows = new Map(specs.map((spec) => [spec.def.key, new RulerRow(spec, handlers)]));
  }

  row(key: Key): HTMLElement {
    return (this.#rows.get(key) as RulerRow<Key>).el;
  }

  /** A hand that was about to set another owner's amounts, or those of the project before an undo, loses its ruler. */
  show(owner: string, valueFor: (key: Key) => number): void {
    const { project } = this.#store;
    if (owner !== this.#owner || project !== this.#project) this.drop();
    this.#owner = owner;
    this.#project = project;
    for (const [key, row] of this.#rows) row.show(valueFor(key));
  }

  drop(): void {
    for (const row of this.#rows.values()) row.drop();
  }
}
