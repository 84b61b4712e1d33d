/*
 * Edits the key of the selected clips: on and off, by colour or by brightness, its amounts, and
 * its removal. `show` takes the first clip for display and gathers the ids of the selected clips
 * that can be keyed; the handlers then pass those ids to the key commands, so they work on what
 * was shown last. A command that reports no change ends its handler without a word. The matte view
 * is different: it belongs to the store's view and concerns one clip, not the selection.
 */
import './key.css';
import type { IconOption } from '#faywick/iconDropdown';
import { traitsOf } from '#shared/compose/clipKinds';
import { motionOf } from '#shared/compose/clipPicture';
import { activeKey } from '#shared/key/activeKey';
import { keyAmountOf, keyModeOf } from '#shared/key/keyAmounts';
import {
  type ChromaKey,
  defaultChromaKey,
  KEY_AMOUNTS,
  KEY_EDGE_AMOUNTS,
  type KeyAmount,
  type KeyMode,
} from '#shared/types/key';
import type { Clip } from '#shared/types/project';
import { complete, fw, refuse, status } from '../../faywick/fw';
import { smallKey } from '../../faywick/smallKey';
import { showSwitch } from '../../faywick/switchKey';
import { IconSwitch, type SwitchFace } from '../../parts/iconSwitch';
import { make, setText } from '../../parts/make';
import { RulerRows } from '../../parts/panel/rulerRows';
import { settingNote } from '../../parts/panel/settingColumn';
import { SegSlot } from '../../parts/segSlot';
import { undoHint } from '../../state/keyText';
import {
  commitKeyAmount,
  deleteKey,
  previewKeyAmount,
  switchKey,
  switchKeyMode,
} from '../../state/ops/picture/keyCommands';
import { keyableClips } from '../../state/ops/picture/keyOps';
import type { ProjectStore } from '../../state/projectStore';
import type { ClipPanel, ShownClip } from '../inspector/panel';
import { KeyPick } from './keyPick';
import { keyRowSpec } from './keyRows';
import { keyState } from './keyWords';

const MODES: readonly IconOption<KeyMode>[] = [
  {
    value: 'chroma',
    icon: 'key-mode-chroma',
    name: 'Chroma',
    desc: 'Key a colour: a green or blue screen. Brightness does not matter, so uneven light and dark hair are fine.',
  },
  {
    value: 'luma',
    icon: 'key-mode-luma',
    name: 'Luma',
    desc: 'Key by brightness: the black (or white) around a character. Core Protect keeps small black spots inside the character. Black clothes go, too.',
  },
];

/**
 * Said after a change of mode, with a hint on undo behind it.
 */
const SAID: Readonly<Record<KeyMode, string>> = {
  luma: 'Luma key: black goes, but for small spots inside the character. Pick the black for the best result.',
  chroma: 'Chroma key: keys the screen colour. Pick the screen.',
};

/** Makes a part of the selected clips' pictures see-through, and shows the first one's settings. */
export class KeyPanel implements ClipPanel {
  readonly stands = 'last';
  readonly columns: readonly HTMLElement[];
  readonly #store: ProjectStore;
  /**
   * Wears the face for "no key" until the first `show` gives it the clip's own.
   */
  readonly #switch = new IconSwitch(switchFace(undefined), (key) => this.#toggle(key));
  /**
   * Undefined when `fw()` gives nothing to build it with. The row then holds an empty text in its
   * place, and `show` passes over it.
   */
  readonly #matteKey: HTMLElement | undefined;
  readonly #mode: SegSlot<KeyMode>;
  readonly #pick: KeyPick;
  readonly #rows: RulerRows<KeyAmount>;
  readonly #state = settingNote('', 'key__state');
  /**
   * The clip whose settings are displayed. It decides what a press means, while `#clipIds` says
   * which clips are changed.
   */
  #clip: Clip | null = null;
  #clipIds: readonly string[] = [];

  constructor(store: ProjectStore) {
    this.#store = store;
    this.#matteKey = fw()?.iconKey({
      icon: 'key-matte',
      name: 'Show Matte',
      size: 'sm',
      toggle: true,
      desc: 'See the key as black and white: white is kept, black is keyed out, grey is see-through. Holes in the subject and leftover screen are easy to spot. Press again to see the picture.',
      onToggle: (on, key) => this.#showMatte(on, key),
    });
    const removeDesc = 'Take the chroma key off this clip: it shows as shot again.';
    const remove = smallKey('reset', 'Remove Key', removeDesc, (key) => this.#remove(key));
    this.#mode = new SegSlot('Key By', MODES, (mode) => {
      if (!switchKeyMode(store, this.#clipIds, mode)) return;
      complete(this.#mode.el, 'fw-drop');
      status(`${SAID[mode]} ${undoHint()}`);
    });
    this.#pick = new KeyPick(store);
    // One set of rows serves both columns, so a single `show` or `drop` reaches the rulers of the
    // key and of its edge alike.
    this.#rows = new RulerRows(store, [...KEY_AMOUNTS, ...KEY_EDGE_AMOUNTS].map(keyRowSpec), {
      // The ids are read at the time of the call, not when the rows are built, as they change with
      // the selection.
      preview: (amount, value) => previewKeyAmount(store, this.#clipIds, amount, value),
      commit: (amount, value) => commitKeyAmount(store, this.#clipIds, amount, value),
    });
    const rows = (amounts: readonly KeyAmount[]) => amounts.map((amount) => this.#rows.row(amount));
    const keys = make('div', 'fw-irow', this.#switch.el, this.#matteKey ?? '', remove);
    this.columns = [
      make(
        'div',
        'key',
        make('div', 'fw-label', 'Chroma Key'),
        make('div', 'key__row', keys, this.#mode.el),
        this.#pick.el,
        ...rows(KEY_AMOUNTS),
        this.#state,
      ),
      make('div', 'key', make('div', 'fw-label', 'Key Edge'), ...rows(KEY_EDGE_AMOUNTS)),
    ];
  }

  serves({ asset, isOnVideoTrack }: ShownClip): boolean {
    return isOnVideoTrack && traitsOf(asset).canKey;
  }

  /**
   * The matte is part of the view and not of the clip's record. Unless it is named here, a change
   * of it would not count as something drawn, and the Show Matte key could go stale.
   */
  alsoDraws(): unknown {
    return this.#store.view.matteClipId;
  }

  show(clip: Clip | null): void {
    const { project, selectedClipIds } = this.#store;
    this.#clip = clip;
    // Selected clips that can't be keyed are left out, so edits don't reach them. Without a clip
    // the list is empty.
    this.#clipIds = clip ? keyableClips(project, selectedClipIds).map(({ id }) => id) : [];
    const isOn = activeKey(clip?.key) !== null;
    // Stands before the early return because the picking has to hear of a missing clip, too.
    this.#pick.show(clip, this.#clipIds);
    if (!clip) {
      // Ends what the rulers have going on. The rest keeps its last state, as there is no clip to
      // describe.
      this.#rows.drop();
      return;
    }
    // A clip without a key shows the default amounts, marked as off further down. This only fills
    // the display; nothing is written to the clip.
    const key = clip.key ?? defaultChromaKey();
    this.#rows.show(this.#clipIds.join(), (amount) => keyAmountOf(key, amount));
    const mode = keyModeOf(key);
    this.#mode.show(mode);
    // Spill is offered for a colour key only. Hiding the row leaves its amount as it is.
    this.#rows.row('spill').hidden = mode === 'luma';
    for (const column of this.columns) column.classList.toggle('is-off', !isOn);
    // Compared by id: with the matte on for one clip and another one selected, the key is shown as
    // not pressed.
    if (this.#matteKey) showSwitch(this.#matteKey, this.#store.view.matteClipId === clip.id);
    setText(this.#state, keyState(clip.key, motionOf(clip, this.#store.getAsset(clip.assetId)) !== null));
    this.#switch.show(switchFace(clip.key));
  }

  /**
   * The first clip decides for all: if its key is off and the second one's is on, the press asks
   * for both to be on, not for each to flip.
   */
  #toggle(key: HTMLElement): void {
    const clip = this.#clip;
    if (!clip) return;
    // Tells a key that was merely off, which returns with its settings, from a first one, which
    // starts with the default colour and so gets the advice to pick the screen.
    const hadKey = clip.key !== undefined;
    const turnsOn = !activeKey(clip.key);
    if (!switchKey(this.#store, this.#clipIds, turnsOn)) return;
    complete(key, 'fw-pop');
    if (!turnsOn) status('Chroma key off: the clip shows as shot.');
    else if (hadKey) status('Chroma key on.');
    else {
      const { color } = defaultChromaKey();
      status(`Chroma key on (${color}). Press Pick Screen Color and click your screen for the best result.`);
    }
  }

  #showMatte(on: boolean, key: HTMLElement): void {
    const clip = this.#clip;
    if (!clip) return;
    // Only turning on is checked, so the matte can still be ended for a clip whose key has since
    // gone off. The switch is put back by hand, because the view stays as it was and would not
    // cause it to be redrawn.
    if (on && !activeKey(clip.key)) {
      showSwitch(key, false);
      refuse(key, 'Show Matte: this clip has no chroma key on. Press Chroma Key or Pick Screen Color first.');
      return;
    }
    // Holds a single id, so showing the matte of one clip ends that of another; null ends it
    // altogether.
    this.#store.changeView({ matteClipId: on ? clip.id : null });
    status(
      on
        ? 'Show Matte: white is kept, black is keyed out. Press again to see the picture.'
        : 'Picture shown again.',
    );
  }

  #remove(key: HTMLElement): void {
    // A key that is switched off still counts, since its record is there to remove. Only the first
    // clip is asked, even if others of the selection have a key.
    if (!this.#clip?.key) {
      refuse(key, 'Remove Key: this clip has no chroma key.');
      return;
    }
    if (!deleteKey(this.#store, this.#clipIds)) return;
    complete(this.columns[0], 'fw-drop');
    status(`Chroma key removed. ${undoHint('puts it back')}`);
  }
}

/**
 * No key and a key that is off look alike by icon and differ in name and hint: the first press
 * makes a key, the other brings back the kept one.
 */
function switchFace(key: ChromaKey | undefined): SwitchFace {
  if (!key) {
    return {
      icon: 'key-off',
      isOn: false,
      name: 'Chroma Key: None',
      desc: 'Press to key out a green screen (or press Pick Screen Color and click the screen; picking black keys the black around a character). The tracks below show through.',
    };
  }
  return key.enabled
    ? {
        icon: 'key-on',
        isOn: true,
        name: 'Chroma Key: On',
        desc: 'Press to see the clip as shot, to compare. The settings are kept.',
      }
    : {
        icon: 'key-off',
        isOn: false,
        name: 'Chroma Key: Off',
        desc: 'The clip shows as shot. Press to key it again.',
      };
}
