/*
 * Lets the user choose how the selected clips begin and end: one row for the start and one for the
 * end, each with keys for the kind and for the length. A press goes through `#pick` to the store,
 * which sets that edge for the selection. What the keys show comes from `shared`, which compares
 * the edges of all selected clips, while the missing half of a press (the length for a new kind,
 * the kind for a new length) comes from the shown clip alone.
 */
import {
  type Clip,
  DEFAULT_TRANSITION_SEC,
  type Transition,
  type TransitionKind,
} from '#shared/types/project';
import { complete } from '../../faywick/fw';
import { registerUi } from '../../faywick/uiRegistry';
import { bezel, make } from '../../parts/make';
import { segKeys } from '../../parts/segKeys';
import { SegSlot, showPressed } from '../../parts/segSlot';
import { edgeTransition, setTransitionForSelected } from '../../state/ops/transitions/edges';
import type { ProjectStore } from '../../state/projectStore';
import type { ClipPanel } from './panel';
import { selectedItems } from './selectedItems';

const LENGTHS_SEC = [0.5, 1, 2];

/**
 * A cut is no transition at all: the document holds null for it, and the word exists only so that
 * a key can stand for it.
 */
type Kind = TransitionKind | 'cut';

interface Edge {
  readonly edge: 'in' | 'out';
  readonly name: string;
  readonly cut: string;
  readonly crossfade: string;
  readonly fadeBlack: string;
}

const START: Edge = {
  edge: 'in',
  name: 'Start',
  cut: "A straight cut at the clip's start.",
  crossfade: 'Blend in over the clip before it (or out of what is below).',
  fadeBlack: 'Come up out of black. The sound fades in too.',
};

const END: Edge = {
  edge: 'out',
  name: 'End',
  cut: "A straight cut at the clip's end.",
  crossfade: 'Blend into the clip after it (or away to what is below).',
  fadeBlack: 'Dim down to black. The sound fades out too.',
};

/** How the clip begins and ends. */
export class TransitionPanel implements ClipPanel {
  readonly stands = 'last';
  readonly columns: readonly HTMLElement[];
  readonly #rows: readonly EdgeRow[];

  constructor(store: ProjectStore) {
    this.#rows = [new EdgeRow(store, START), new EdgeRow(store, END)];
    const well = make('div', 'fw-well transitions__well', ...this.#rows.map(({ el }) => el));
    registerUi('inspectorTransition', well);
    this.columns = [make('div', 'transitions', make('div', 'fw-label', 'Transitions'), bezel('', well))];
  }

  /**
   * Any clip has a start and an end, so the columns are not hidden for any.
   */
  serves(): boolean {
    return true;
  }

  /** The transitions of all selected clips: the one at a clip's end may belong to the next clip. */
  alsoDraws(): unknown {
    return this.#rows.map((row) => row.shared());
  }

  show(clip: Clip | null): void {
    for (const row of this.#rows) row.show(clip);
  }
}

class EdgeRow {
  readonly el: HTMLElement;
  readonly #store: ProjectStore;
  readonly #edge: Edge;
  readonly #kinds: SegSlot<Kind>;
  readonly #lengths: HTMLElement;
  /**
   * Only the id is kept, so that a press looks the clip up in the present project instead of using
   * an outdated record.
   */
  #clipId: string | null = null;

  constructor(store: ProjectStore, edge: Edge) {
    this.#store = store;
    this.#edge = edge;
    const { name, cut, crossfade, fadeBlack } = edge;
    // A new kind keeps the length there is: a cross fade of 2 s becomes a fade to black of 2 s.
    // Coming from a cut there is none, so the default length is taken. Cut itself passes null,
    // which drops the length.
    this.#kinds = new SegSlot<Kind>(
      name,
      [
        { value: 'cut', icon: 'trans-cut', name: 'Cut', desc: cut },
        { value: 'crossfade', icon: 'trans-crossfade', name: 'Cross Fade', desc: crossfade },
        { value: 'fadeBlack', icon: 'trans-black', name: 'Fade To Black', desc: fadeBlack },
      ],
      (kind) =>
        this.#pick(
          kind === 'cut'
            ? null
            : { kind, durationSec: this.#current()?.durationSec ?? DEFAULT_TRANSITION_SEC },
        ),
    );
    // The values are text made by `String`, and `show` has to make its text the same way for the
    // right key to be pressed: 0.5 is "0.5" on both sides.
    const lengths = LENGTHS_SEC.map((sec) => ({
      value: String(sec),
      face: `${sec}s`,
      name: `${sec} s`,
      desc: `How long the ${name.toLowerCase()} transition takes. Never longer than the clips it joins.`,
    }));
    // On a straight cut a length alone would mean nothing, so picking one also makes a cross fade
    // of that length.
    this.#lengths = segKeys(`${name} Length`, 'transitions__lengths', lengths, (sec) =>
      this.#pick({ kind: this.#current()?.kind ?? 'crossfade', durationSec: Number(sec) }),
    );
    this.el = make(
      'div',
      'transitions__row',
      make('span', 'transitions__name', name),
      this.#kinds.el,
      this.#lengths,
    );
  }

  /**
   * The clip serves later presses only. Which keys are pressed depends on the whole selection,
   * also without a clip.
   */
  show(clip: Clip | null): void {
    this.#clipId = clip?.id ?? null;
    const { kind, lengthSec } = this.shared();
    this.#kinds.show(kind);
    showPressed(this.#lengths, lengthSec === null ? null : String(lengthSec));
  }

  /** What the edges of all selected clips have in common. */
  shared(): { kind: Kind | null; lengthSec: number | null } {
    const { project } = this.#store;
    const index = this.#store.index();
    const transitions = selectedItems(this.#store).map((clip) =>
      edgeTransition(project, clip, this.#edge.edge, index),
    );
    // One clip with a cut and one with a cross fade give two kinds, so the result is null and no
    // single kind is claimed. With nothing selected the set is empty and the kind falls back to a
    // cut.
    const kinds = new Set(transitions.map((transition) => transition?.kind ?? 'cut'));
    // Lengths are compared with a tolerance, since computed seconds may be off by a hair. A cut
    // has no length, so a single one among the clips leaves the length null, as does a length that
    // has no key, such as 0.7 s.
    const isLong = (sec: number) => (transition: Transition | null) =>
      transition !== null && Math.abs(sec - transition.durationSec) < 1e-6;
    const [kind = 'cut'] = kinds;
    return {
      kind: kinds.size > 1 ? null : kind,
      lengthSec: LENGTHS_SEC.find((sec) => transitions.length > 0 && transitions.every(isLong(sec))) ?? null,
    };
  }

  /** What the clip's edge has now, also when the document has changed since it was shown. */
  #current(): Transition | null {
    const { project } = this.#store;
    // With no clip shown, or one that is gone by now, nothing is found, and the callers fall back
    // to their defaults.
    const clip = project.clips.find(({ id }) => id === this.#clipId);
    return clip ? edgeTransition(project, clip, this.#edge.edge) : null;
  }

  /**
   * The keys answer only when the operation reports that it did something.
   */
  #pick(transition: Transition | null): void {
    if (setTransitionForSelected(this.#store, this.#edge.edge, transition)) {
      complete(this.#lengths, 'fw-drop');
    }
  }
}
