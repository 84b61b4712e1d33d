/*
 * Shows which motion effect the rulers adjust, as an icon and a name. With fewer than two effects
 * on, the icon is a plain picture; with more it is a dropdown whose choice goes to the `onPick`
 * given by the owner. The owner calls `show` on every redraw, and the dropdown is rebuilt only
 * when the set of effects has changed.
 */
import type { IconDropdown } from '#faywick/iconDropdown';
import type { MotionKind } from '#shared/types/motion';
import { fw } from '../../faywick/fw';
import { make, setText } from '../../parts/make';
import { MOTION_DEFS } from './motionDefs';

/** Names the effect that the rulers under it set; with several on, it offers them. */
export class MotionAdjustPick {
  readonly el: HTMLElement;
  readonly #slot = make('div', 'motion-pick__slot');
  readonly #name = make('span', 'motion-pick__name');
  readonly #onPick: (kind: MotionKind) => void;
  /**
   * The kinds last offered, joined by commas. A comparison of arrays would fail on each redraw, as
   * the caller filters a new one each time.
   */
  #offered = '';
  #dropdown: IconDropdown<MotionKind> | undefined;

  constructor(onPick: (kind: MotionKind) => void) {
    this.#onPick = onPick;
    this.el = make('div', 'motion-pick', this.#slot, this.#name);
  }

  show(kinds: readonly MotionKind[], adjusted: MotionKind | null): void {
    this.el.hidden = adjusted === null;
    if (!adjusted) return;
    if (kinds.join() !== this.#offered) this.#offer(kinds, adjusted);
    // A dropdown that was kept may still show the former effect, so it is set even when nothing
    // was rebuilt.
    this.#dropdown?.set(adjusted);
    setText(this.#name, MOTION_DEFS[adjusted].name);
  }

  #offer(kinds: readonly MotionKind[], adjusted: MotionKind): void {
    this.#offered = kinds.join();
    this.#dropdown?.close();
    // The list stands elsewhere on the page.
    this.#dropdown?.menu.remove();
    // Cleared before the branch below: with one effect left there is no new dropdown, and `show`
    // must not go on setting the one that was removed.
    this.#dropdown = undefined;
    if (kinds.length < 2) {
      this.#slot.innerHTML = fw()?.icon(MOTION_DEFS[adjusted].icon) ?? '';
      return;
    }
    this.#dropdown = fw()?.iconDropdown<MotionKind>({
      name: 'Adjust',
      desc: 'Which of the effects that are on the Amount and Speed rulers set.',
      value: adjusted,
      options: kinds.map((value) => ({ value, ...MOTION_DEFS[value] })),
      size: 'sm',
      completion: false,
      onPick: (kind) => this.#onPick(kind),
    });
    this.#slot.replaceChildren(this.#dropdown?.el ?? '');
  }
}
