/** Even noise sways by this much: its quietest moments alone would pass for less than it is. */
const SWAY_DB = 2;

/** Sums up frames by their level in whole dB, so that a file's quietest are found without keeping them all. */
export class LevelGroups<Group extends { readonly count: number }> {
  readonly #make: () => Group;
  readonly #groups = new Map<number, Group>();
  #total = 0;

  constructor(make: () => Group) {
    this.#make = make;
  }

  /** Where a frame of this level is to be added. */
  groupFor(levelDb: number): Group {
    this.#total += 1;
    const level = Math.floor(levelDb);
    const group = this.#groups.get(level) ?? this.#make();
    this.#groups.set(level, group);
    return group;
  }

  /** The groups that hold this share of all frames, with those hardly louder. */
  quietest(share: number): Group[] {
    const wanted = Math.ceil(this.#total * share);
    const found: Group[] = [];
    let count = 0;
    let highest = -Infinity;
    for (const [level, group] of [...this.#groups].sort(([a], [b]) => a - b)) {
      if (count < wanted) highest = level + SWAY_DB;
      else if (level > highest) break;
      count += group.count;
      found.push(group);
    }
    return found;
  }
}
