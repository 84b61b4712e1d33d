/** The share of a file that is taken for nothing but noise: its quietest, or what sways least. */
export const QUIET_SHARE = 0.1;

/** Even noise strays by so many levels: its lowest moments alone would pass for less than it is. */
const RANGE = 2;

/** Sums up frames by a whole level, such as that in dB, so that a file's lowest are found without keeping them all. */
export class LevelGroups<Group extends { readonly count: number }> {
  /** The frames in all groups. */
  total = 0;
  readonly #make: () => Group;
  readonly #groups = new Map<number, Group>();

  constructor(make: () => Group) {
    this.#make = make;
  }

  /** Where a frame of this level is to be added. */
  groupFor(level: number): Group {
    this.total += 1;
    const whole = Math.floor(level);
    const group = this.#groups.get(whole) ?? this.#make();
    this.#groups.set(whole, group);
    return group;
  }

  /** The groups that hold this share of all frames, with those hardly higher. */
  lowest(share: number): Group[] {
    const wanted = Math.ceil(this.total * share);
    const found: Group[] = [];
    let count = 0;
    let highest = -Infinity;
    for (const [level, group] of [...this.#groups].sort(([a], [b]) => a - b)) {
      if (count < wanted) highest = level + RANGE;
      else if (level > highest) break;
      count += group.count;
      found.push(group);
    }
    return found;
  }
}
