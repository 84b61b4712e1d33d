/*
 * Builds the inspector's motion controls: a switch for each effect, a key that removes them all,
 * and rulers for the one effect being adjusted. `show` draws them from the clip it is given, while
 * edits go to the clips that `motionClips` finds in the selection at that moment. Switches, the
 * clear key and their refusals go through `#edit`; the rulers have their own way to
 * `setMotionAmount`. `#adjusted` links the halves: switching an effect on or picking it makes it
 * the one the rulers set, and `#drawAdjust` replaces it once it is no longer on.
 */
import './motion.css';
import { traitsOf } from '#shared/compose/clipKinds';
import { cleanMotion } from '#shared/drawn/cleanMotion';
import {
  MOTION_GROUPS,
  MOTION_KINDS,
  type MotionDoc,
  type MotionKind,
  type MotionSetting,
} from '#shared/types/motion';
import type { Clip } from '#shared/types/project';
import { complete, fw, refuse, status } from '../../faywick/fw';
import { smallKey } from '../../faywick/smallKey';
import { showSwitch } from '../../faywick/switchKey';
import { registerUi } from '../../faywick/uiRegistry';
import { make, setText } from '../../parts/make';
import { settingColumn, settingLabel, settingNote } from '../../parts/panel/settingColumn';
import { SettingRulers } from '../../parts/panel/settingRulers';
import { undoHint } from '../../state/keyText';
import { commitClipEdit } from '../../state/ops/drawn/clipEdits';
import { motionClips, removeAllMotion, setMotionAmount, switchMotion } from '../../state/ops/drawn/motion';
import type { ProjectStore } from '../../state/projectStore';
import type { ClipPanel, ShownClip } from '../inspector/panel';
import { MotionAdjustPick } from './motionAdjustPick';
import { GROUP_NAMES, MOTION_DEFS, MOTION_ROWS } from './motionDefs';

const NONE_ON =
  'Press an effect to bring the picture to life. They stack: try Float with Shine and Glow, or Slam In then Pulse. ' +
  'The picture moves inside its own place in the frame; Position and Scale still set where that is.';

/** The motion effects of the selected still pictures, and the two amounts of one of them. */
export class MotionPanel implements ClipPanel {
  readonly stands = 'beforeFacts';
  readonly columns: readonly HTMLElement[];
  readonly #store: ProjectStore;
  /**
   * Filled by `#makeSwitch` while the constructor lays out the columns, and read by `show`. A kind
   * has no key here if there was no `fw()` to make one.
   */
  readonly #keys = new Map<MotionKind, HTMLElement>();
  readonly #pick: MotionAdjustPick;
  readonly #rulers: SettingRulers<keyof MotionSetting>;
  readonly #state = settingNote();
  /**
   * The clips an edit goes to, as of the last `show`. Empty while no clip is shown.
   */
  #clips: readonly Clip[] = [];
  /**
   * A choice of the panel, not part of the project, so it stays from one clip to the next as long
   * as the effect is on there, too.
   */
  #adjusted: MotionKind | null = null;

  constructor(store: ProjectStore) {
    this.#store = store;
    this.#pick = new MotionAdjustPick((kind) => {
      this.#adjusted = kind;
      // A pick changes no clip, so the panel redraws this part itself.
      this.#drawAdjust(docOf(this.#clips[0]));
      complete(this.#pick.el, 'fw-drop');
    });
    this.#rulers = new SettingRulers(store, MOTION_ROWS, (what, value) =>
      this.#adjusted ? setMotionAmount(this.#adjusted, what, value) : null,
    );
    // `Object.entries` types its keys as plain strings; the cast gives back the group names that
    // GROUP_NAMES is looked up by.
    const groups = Object.entries(MOTION_GROUPS) as [keyof typeof MOTION_GROUPS, readonly MotionKind[]][];
    const switches = settingColumn(
      'Motion',
      ...groups.map(([group, kinds]) =>
        make(
          'div',
          'motion-group',
          settingLabel(GROUP_NAMES[group]),
          make('div', 'fw-irow', ...kinds.map((kind) => this.#makeSwitch(kind))),
        ),
      ),
      make('div', 'motion-group motion-clear', this.#makeClearKey()),
    );
    const rulers = MOTION_ROWS.map(({ def }) => this.#rulers.row(def.key));
    this.columns = [switches, settingColumn('Adjust', this.#pick.el, ...rulers, this.#state)];
    registerUi('inspectorMotion', switches);
  }

  serves({ asset, isOnVideoTrack }: ShownClip): boolean {
    return isOnVideoTrack && traitsOf(asset).canMove;
  }

  show(clip: Clip | null): void {
    const { project, selectedClipIds } = this.#store;
    this.#clips = clip ? motionClips(project, selectedClipIds) : [];
    if (!clip) {
      // With no clip the rulers are let go and the rest is left as it was drawn.
      this.#rulers.drop();
      return;
    }
    const doc = docOf(clip);
    // An effect is on when it has a setting at all. One with an amount of 0 still counts, and its
    // switch stays pressed.
    for (const [kind, key] of this.#keys) showSwitch(key, doc[kind] !== undefined);
    this.#drawAdjust(doc);
  }

  #drawAdjust(doc: MotionDoc): void {
    const kinds = MOTION_KINDS.filter((kind) => doc[kind]);
    // If Float and Glow are on and the adjusted Glow is switched off, Float is what remains and
    // takes over. With several left it is the last in the order of MOTION_KINDS; with none it is
    // null, and the rulers are hidden.
    if (!this.#adjusted || !doc[this.#adjusted]) this.#adjusted = kinds.at(-1) ?? null;
    const adjusted = this.#adjusted;
    const setting = adjusted && doc[adjusted];
    this.#pick.show(kinds, adjusted);
    for (const { def } of MOTION_ROWS) this.#rulers.row(def.key).hidden = !setting;
    if (!adjusted || !setting) {
      setText(this.#state, NONE_ON);
      return;
    }
    this.#rulers.show(this.#clips, (what) => setting[what]);
    const count = this.#clips.length;
    // Three selected pictures add " (3 pictures change together)"; a single one adds nothing.
    const together = count > 1 ? ` (${count} pictures change together)` : '';
    const { desc } = MOTION_DEFS[adjusted];
    setText(
      this.#state,
      `${desc}${together} While it moves, its chroma key and its track's grade are left off.`,
    );
  }

  /**
   * Gives an empty string when no key can be made, which fills the place in the row without an
   * element.
   */
  #makeSwitch(kind: MotionKind): HTMLElement | '' {
    const { icon, name, desc } = MOTION_DEFS[kind];
    const key = fw()?.iconKey({
      icon,
      name,
      size: 'sm',
      toggle: true,
      descOn: `${desc} Press to turn it off.`,
      descOff: `${desc} Press to add it; effects stack.`,
      onToggle: (isOn, pressed) => this.#switch(kind, isOn, pressed),
    });
    if (!key) return '';
    this.#keys.set(kind, key);
    return key;
  }

  #switch(kind: MotionKind, isOn: boolean, key: HTMLElement): void {
    const { name, desc } = MOTION_DEFS[kind];
    // Set before the edit, so that a redraw caused by the commit already finds the new effect as
    // the adjusted one. After a refused edit the next `#drawAdjust` drops it again, as the clip
    // does not have it.
    if (isOn) this.#adjusted = kind;
    if (!this.#edit('switch', switchMotion(kind, isOn))) {
      // The key has already flipped by itself when it reports, so a refused edit has to turn it
      // back.
      showSwitch(key, !isOn);
      refuse(key, `${name} could not be changed: select a still picture on a video track.`);
      return;
    }
    complete(key, 'fw-flash');
    status(isOn ? `${name} on. ${desc} ${undoHint()}` : `${name} off. ${undoHint('brings it back')}`);
  }

  #makeClearKey(): HTMLElement | '' {
    const name = 'Remove All Motion';
    const desc =
      'Turns every motion effect off on the selected pictures, so they sit still again. ' +
      undoHint('brings them back');
    const onPress = (key: HTMLElement) => {
      if (!this.#edit('clear', removeAllMotion)) {
        refuse(key, 'There is no motion effect on this picture to remove.');
        return;
      }
      complete(key, 'fw-flash');
      status(`Every motion effect removed: the picture sits still. ${undoHint('brings them back')}`);
    };
    return smallKey('motion-clear', name, desc, onPress, 'danger');
  }

  /**
   * Passes on whether the commit took effect; both callers rely on it to choose between confirming
   * and refusing.
   */
  #edit(what: string, edit: typeof removeAllMotion): boolean {
    const clipIds = this.#clips.map(({ id }) => id);
    return commitClipEdit(this.#store, clipIds, what, edit);
  }
}

/**
 * A missing clip and a clip without motion both give an empty document, so callers can look up a
 * kind without checking first.
 */
function docOf(clip: Clip | undefined): MotionDoc {
  return cleanMotion(clip?.motion) ?? {};
}
