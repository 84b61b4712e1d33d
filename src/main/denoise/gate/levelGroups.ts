import { SILENT_RMS } from './gateMath';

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

  /** Where a frame of this level is to be added; null for digital silence, which is no noise. */
  groupFor(rms: number): Group | null {
    if (rms < SILENT_RMS) return null;
    this.#total += 1;
    const level = Math.floor(20 * Math.log10(rms));
    const group = this.#groups.get(level) ?? this.#make();
    this.#groups.set(level, group);
    return group;
  }

  /** The groups that hold this share of all frames, and at least so many, with those hardly louder. */
  quietest(share: number, atLeast: number): Group[] {
    const wanted = Math.max(atLeast, Math.ceil(this.#total * share));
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
