/*
 * Shows the settings of the selected highlight clips and writes back what is picked. On show, the
 * controls take the values of one clip at the playhead, and the ids of all selected highlights are
 * noted. A later pick of look, shape or colour goes to the clips noted then, so showing has to
 * come before picking. The rulers take another way: they get the store and a function that builds
 * their edit.
 */
import { traitsOf } from '#shared/compose/clipKinds';
import {
  HIGHLIGHT_AMOUNTS,
  HIGHLIGHT_BOX_AMOUNTS,
  HIGHLIGHT_COLORS,
  type HighlightAmount,
  type HighlightDoc,
  type HighlightLook,
  type HighlightShape,
} from '#shared/types/highlight';
import type { Clip } from '#shared/types/project';
import { complete, status } from '../../faywick/fw';
import { registerUi } from '../../faywick/uiRegistry';
import { make, setText } from '../../parts/make';
import { settingColumn, settingLabel, settingNote } from '../../parts/panel/settingColumn';
import { SettingRulers } from '../../parts/panel/settingRulers';
import { SegSlot } from '../../parts/segSlot';
import { SwatchRow } from '../../parts/swatchRow';
import { undoHint } from '../../state/keyText';
import { commitClipEdit } from '../../state/ops/drawn/clipEdits';
import { drawnClips, drawnEdit, editDrawnAt } from '../../state/ops/drawn/docs';
import type { ProjectStore } from '../../state/projectStore';
import type { ClipPanel, ShownClip } from '../inspector/panel';
import { HIGHLIGHT_ROWS } from './highlightAmounts';

const LOOK_WORDS: Readonly<Record<HighlightLook, string>> = {
  ring: 'Ring: the outline draws itself in, then a glint keeps circling it.',
  glow: 'Glow: a soft halo pops in round the target and breathes.',
  sweep: 'Sweep: a band of light crosses the target again and again.',
};

const HINT =
  'Drag the light in the preview to move it; drag the dashed edges to size it. Add an Event (E) later on and move ' +
  'it, size it or change Strength, Thickness or colour there: the light glides to it. Look, Shape and Speed stay ' +
  'for the whole clip.';

/** How the selected highlights shine and what they point at. */
export class HighlightPanel implements ClipPanel {
  readonly stands = 'first';
  readonly columns: readonly HTMLElement[];
  readonly #store: ProjectStore;
  readonly #looks: SegSlot<HighlightLook>;
  readonly #shapes: SegSlot<HighlightShape>;
  readonly #colors: SwatchRow;
  readonly #rulers: SettingRulers<HighlightAmount>;
  readonly #state = settingNote();
  /**
   * The clips that the next pick changes, as show() last found them. Empty before the first call
   * and while no clip is shown.
   */
  #clipIds: readonly string[] = [];

  constructor(store: ProjectStore) {
    this.#store = store;
    this.#looks = new SegSlot<HighlightLook>(
      'Look',
      [
        {
          value: 'ring',
          icon: 'hl-look-ring',
          name: 'Ring',
          desc: 'A glowing outline draws itself round the target, then a bright glint keeps circling it.',
        },
        {
          value: 'glow',
          icon: 'hl-look-glow',
          name: 'Glow',
          desc: 'A soft halo grows in round the target and gently pulses brighter and dimmer.',
        },
        {
          value: 'sweep',
          icon: 'hl-look-sweep',
          name: 'Sweep',
          desc: 'A slanted band of light sweeps across the target, again and again, like a shine on glass.',
        },
      ],
      (look) => this.#pick({ look }, LOOK_WORDS[look]),
    );
    this.#shapes = new SegSlot<HighlightShape>(
      'Shape',
      [
        {
          value: 'oval',
          icon: 'hl-shape-oval',
          name: 'Oval',
          desc: 'Light round an oval: faces, buttons, round things.',
        },
        {
          value: 'box',
          icon: 'hl-shape-box',
          name: 'Box',
          desc: 'Light round a box with round corners: text, windows, panels.',
        },
      ],
      (shape) => this.#pick({ shape }, `${shape === 'oval' ? 'Oval' : 'Box'} target.`),
    );
    this.#colors = new SwatchRow({
      name: 'Light',
      what: 'the light',
      colors: HIGHLIGHT_COLORS,
      // The row may report a pick without a colour, which changes nothing. The words come only
      // after an edit that was made.
      onPick: (color) => {
        if (color && this.#set({ color })) say(`Light colour ${color}.`);
      },
    });
    // The ruler's key names the field to change: a value of 12 from the thickness ruler becomes {
    // thickness: 12 }.
    this.#rulers = new SettingRulers(store, HIGHLIGHT_ROWS, (key, value) =>
      drawnEdit('highlight', { [key]: value }),
    );
    // Rows are taken from the rulers, so those have to be built before the columns. The two lists
    // of keys decide which column a row stands in.
    const rows = (keys: readonly HighlightAmount[]) => keys.map((key) => this.#rulers.row(key));
    this.columns = [
      settingColumn(
        'Highlight',
        make('div', 'setting-line', this.#looks.el, this.#shapes.el),
        settingLabel('Light'),
        this.#colors.el,
        ...rows(HIGHLIGHT_AMOUNTS),
        this.#state,
      ),
      settingColumn('Target', ...rows(HIGHLIGHT_BOX_AMOUNTS), settingNote(HINT)),
    ];
    // The list built just above has two columns, so the first is there, though its array type does
    // not say so.
    registerUi('inspectorHighlight', this.columns[0] as HTMLElement);
  }

  /**
   * Being drawn as a highlight is not enough: the clip must also be on a video track.
   */
  serves({ asset, isOnVideoTrack }: ShownClip): boolean {
    return isOnVideoTrack && traitsOf(asset).drawnFrom === 'highlight';
  }

  /**
   * The given clip supplies the values, while changes go to all selected highlights. With null the
   * ids are emptied and the rulers dropped; look, shape and colour keep what they last showed, but
   * a pick there has no clips to go to.
   */
  show(clip: Clip | null): void {
    const { project, selectedClipIds, playheadSec } = this.#store;
    const clips = clip ? drawnClips(project, selectedClipIds, 'highlight') : [];
    this.#clipIds = clips.map(({ id }) => id);
    const doc = clip && editDrawnAt(project, clip, 'highlight', playheadSec, this.#store.markEps());
    if (!doc) {
      this.#rulers.drop();
      return;
    }
    this.#looks.show(doc.look);
    this.#shapes.show(doc.shape);
    this.#colors.show(doc.color);
    this.#rulers.show(clips, (key) => doc[key]);
    // At strength 0 the usual words would describe a light that nobody sees, so the note tells why
    // the picture shows none.
    const lit = doc.strength <= 0 ? 'Strength is 0: nothing is drawn.' : LOOK_WORDS[doc.look];
    // This part and the next are either empty or begin with a space, so they join in any
    // combination. Three rings, the shown one with a transition, read "Ring: ... Its transitions
    // fade it too. (3 highlights change together)".
    const fades = clip.transitionIn || clip.transitionOut ? ' Its transitions fade it too.' : '';
    const together = clips.length > 1 ? ` (${clips.length} highlights change together)` : '';
    setText(this.#state, lit + fades + together);
  }

  /** Look and shape are those of the whole clip. */
  #pick(change: Partial<HighlightDoc>, words: string): void {
    // When no edit was made, neither the animation nor the message with its undo hint appears.
    if (!this.#set(change)) return;
    complete(this.columns[0], 'fw-drop');
    say(words);
  }

  /**
   * Sends one change to all noted clips in a single call. The answer tells the caller whether
   * there is something to report.
   */
  #set(change: Partial<HighlightDoc>): boolean {
    return commitClipEdit(this.#store, this.#clipIds, 'pick', drawnEdit('highlight', change));
  }
}

/**
 * The undo hint follows after a space, so the words passed in have to be whole sentences with
 * their full stop.
 */
function say(words: string): void {
  status(`${words} ${undoHint()}`);
}
