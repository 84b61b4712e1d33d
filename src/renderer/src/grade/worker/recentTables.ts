/** A baked table of colours. */
export type Table = Float32Array;

/** Tables by name, the one used last at the end. A ruler that is dragged back finds them ready. */
export class RecentTables {
  readonly #keep: number;
  readonly #tables = new Map<string, Table>();
  readonly #onDropped: (table: Table) => void;

  constructor(keep: number, onDropped: (table: Table) => void) {
    this.#keep = keep;
    this.#onDropped = onDropped;
  }

  /** `inUse` tables may be needed for each refresh: fewer are never kept. */
  get(name: string, inUse: number, bake: () => Table): Table {
    const table = this.#tables.get(name) ?? bake();
    this.#tables.delete(name);
    this.#tables.set(name, table);
    for (const [oldest, dropped] of this.#tables) {
      if (this.#tables.size <= Math.max(this.#keep, inUse)) break;
      this.#tables.delete(oldest);
      this.#onDropped(dropped);
    }
    return table;
  }
}
