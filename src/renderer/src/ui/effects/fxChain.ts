/*
 * Draws a track's effect chain as a list of rows and runs the keys that edit, switch, move, reset
 * and remove the picked effect. A key press goes through #act, which looks up the open track and
 * picked slot at that moment and passes them to the action, or refuses when there is none. The
 * actions change the project through the fxCommands functions and do not redraw the list
 * themselves. Drawing is left to show(), which reuses rows by slot id so that an unchanged list is
 * not rebuilt.
 */
import type { FxSlot } from '#shared/types/fx';
import type { Track } from '#shared/types/project';
import { complete, refuse, status } from '../../faywick/fw';
import { smallKey } from '../../faywick/smallKey';
import { IconSwitch, type SwitchFace } from '../../parts/iconSwitch';
import { bezel, make } from '../../parts/make';
import { closeFxEditor, isFxEditorOpen, openFxEditor } from '../../state/fxEditors';
import { undoHint } from '../../state/keyText';
import { moveTrackFx, removeTrackFx, resetTrackFx, setTrackFxOn } from '../../state/ops/sound/fxCommands';
import { fxTrackOpen, pickedFxSlot, pickFxSlot } from '../../state/panelRouting';
import { pluginScan } from '../../state/pluginList';
import type { ProjectStore } from '../../state/projectStore';
import { showAddEffect } from './addEffect';
import { FxRow } from './fxRow';
import { isMissing, slotNote } from './fxWords';

/** What a key does to the picked effect. */
type SlotAction = (track: Track, slot: FxSlot, key: HTMLElement) => void;

/** The effects in the order in which the sound goes through them, and the keys that change them. */
export class FxChain {
  readonly el: HTMLElement;
  readonly #store: ProjectStore;
  readonly #list = make('div', 'fw-well fx-list');
  /**
   * Rows by slot id. Keeping them between calls of show() means an effect that moves keeps its
   * element and its click listener.
   */
  readonly #rows = new Map<string, FxRow>();
  /**
   * Id and index of the picked effect when the list was last scrolled to it, or empty when none
   * was picked.
   */
  #pickedPlace = '';
  readonly #empty = make('p', 'fx-note', 'No effects yet. Press Add Effect.');
  readonly #switch: IconSwitch;

  constructor(store: ProjectStore) {
    this.#store = store;
    // The key's name doubles as the start of the refusal that #act gives when nothing is picked.
    const slotKey = (icon: string, name: string, desc: string, act: SlotAction, finish?: 'danger') =>
      smallKey(icon, name, desc, (pressed) => this.#act(name, pressed, act), finish);
    const edit = slotKey(
      'fx-edit',
      'Edit Effect',
      "Open the picked effect's own controls in a window. Changes are heard a moment after each knob settles. " +
        'Double-click an effect does the same.',
      (...args) => this.#edit(...args),
    );
    this.#switch = new IconSwitch(switchFace(null), (pressed) =>
      this.#act('Effect', pressed, (...args) => this.#toggle(...args)),
    );
    const keys = make(
      'div',
      'fw-irow',
      smallKey(
        'fx-add',
        'Add Effect',
        "Pick an installed VST3 effect to add at the end of this track's chain.",
        (pressed) => {
          // The track is looked up on the press, because this object outlives the track it first
          // showed.
          const track = this.#track;
          if (track) void showAddEffect(store, track.id, pressed);
        },
      ),
      edit,
      this.#switch.el,
      slotKey('fx-up', 'Earlier', 'Move the picked effect up: the sound goes through it sooner.', (...args) =>
        this.#move(-1, ...args),
      ),
      slotKey(
        'fx-down',
        'Later',
        'Move the picked effect down: the sound goes through it later.',
        (...args) => this.#move(1, ...args),
      ),
      slotKey(
        'fx-defaults',
        'Defaults',
        "Put the picked effect back to the plug-in's own settings.",
        (...args) => this.#reset(...args),
      ),
      slotKey(
        'fx-remove',
        'Remove Effect',
        `Take the picked effect off this track. ${undoHint('puts it back')}`,
        (track, slot) => this.#remove(track, slot),
        'danger',
      ),
    );
    // The clicks that make up a double-click come first and pick the row, so by now Edit Effect
    // already points at it. Going through the key's own click keeps both ways in on one path.
    this.#list.addEventListener('dblclick', ({ target }) => {
      const isOnRow = target instanceof Element && target.closest('.fx-row') !== null;
      if (isOnRow && edit instanceof HTMLElement) edit.click();
    });
    this.el = make(
      'section',
      'fx-chain',
      make('div', 'fw-label', 'Effects, in order'),
      bezel('', this.#list),
      keys,
    );
  }

  show(track: Track): void {
    const { fx } = track;
    const picked = this.#picked;
    this.#switch.show(switchFace(picked));
    // Only an explicit false dims the list; a track without fx is not marked as off.
    this.#list.classList.toggle('is-off', fx?.on === false);
    const slots = fx?.slots ?? [];
    const rows = slots.map((slot, index) => {
      // An effect seen before gets its old row back, which is what lets the comparison by element
      // further down find an unchanged list. The click handler holds the slot id, not the place,
      // so it stays right after a move.
      const row = this.#rows.get(slot.id) ?? new FxRow((pressed) => this.#pick(slot.id, pressed));
      this.#rows.set(slot.id, row);
      const missing = isMissing(slot.plugin, pluginScan());
      const note = slotNote(slot, isFxEditorOpen(slot.id), missing);
      row.show(slot, index + 1, note, { isPicked: slot.id === picked?.id, isMissing: missing });
      return row.el;
    });
    // Drops the rows of slots that are gone. Deleting from a Map while walking its keys is allowed
    // and skips nothing.
    for (const id of this.#rows.keys()) if (!slots.some((slot) => slot.id === id)) this.#rows.delete(id);
    const content = rows.length > 0 ? rows : [this.#empty];
    const shown = [...this.#list.children];
    // A row that stays in its place keeps the keyboard.
    if (shown.length !== content.length || content.some((el, index) => el !== shown[index])) {
      this.#list.replaceChildren(...content);
    }
    // What was added or moved may lie out of sight.
    const place = picked ? `${picked.id} ${slots.indexOf(picked)}` : '';
    if (place === this.#pickedPlace) return;
    this.#pickedPlace = place;
    if (picked) this.#rows.get(picked.id)?.el.scrollIntoView({ block: 'nearest' });
  }

  get #track(): Track | null {
    return fxTrackOpen(this.#store);
  }

  /**
   * Null both when no track is open and when the open track has nothing picked.
   */
  get #picked(): FxSlot | null {
    return this.#track && pickedFxSlot(this.#store, this.#track);
  }

  #pick(slotId: string, row: HTMLElement): void {
    // A second click on the picked row does nothing, which also keeps a double-click from playing
    // the feedback twice.
    if (this.#picked?.id === slotId) return;
    pickFxSlot(this.#store, slotId);
    complete(row, 'fw-pop');
  }

  /**
   * The common way in for the keys that need a picked effect, so the actions below can count on a
   * track and a slot.
   */
  #act(what: string, key: HTMLElement, act: SlotAction): void {
    const track = this.#track;
    const slot = this.#picked;
    if (track && slot) act(track, slot, key);
    else refuse(key, `${what}: this track has no effects. Press Add Effect first.`);
  }

  #edit(track: Track, slot: FxSlot, key: HTMLElement): void {
    void openFxEditor(this.#store, track.id, slot, key);
  }

  #toggle(track: Track, { id, plugin, on }: FxSlot, key: HTMLElement): void {
    // A falsy answer from the command ends it here, with no feedback for a change that was not
    // made.
    if (!setTrackFxOn(this.#store, track.id, id, !on)) return;
    complete(key, 'fw-drop');
    // Here `on` is the state before the press, so true means that the effect has just been
    // switched off.
    status(on ? `${plugin.name}: off, the sound passes by it.` : `${plugin.name}: on.`);
  }

  #move(direction: -1 | 1, track: Track, { id, plugin }: FxSlot, key: HTMLElement): void {
    // It stays picked where it was only because it was the first.
    pickFxSlot(this.#store, id);
    const [way, end] = direction < 0 ? ['earlier', 'first'] : ['later', 'last'];
    // The command answers falsy at the end of the chain. In a chain of three, moving the third one
    // later is refused as "already last".
    if (moveTrackFx(this.#store, track.id, id, direction)) {
      complete(this.#list, 'fw-drop');
      status(`${plugin.name} moved ${way} in ${track.name}'s chain.`);
    } else {
      refuse(key, `${plugin.name} is already ${end} in the chain.`);
    }
  }

  #reset(track: Track, { id, plugin: { name } }: FxSlot, key: HTMLElement): void {
    if (resetTrackFx(this.#store, track.id, id)) {
      complete(key, 'fw-pop');
      status(`${name}: back to the plug-in's own settings.`);
    } else {
      refuse(key, `Defaults: ${name} already has the plug-in's own settings.`);
    }
  }

  #remove(track: Track, { id, plugin }: FxSlot): void {
    // The editor window and the pick both refer to this slot, so they are let go before the slot
    // leaves the chain.
    closeFxEditor(id);
    pickFxSlot(this.#store, null);
    if (!removeTrackFx(this.#store, track.id, id)) return;
    // The feedback plays on the list, as the removed effect's row has no place in it any more.
    complete(this.#list, 'fw-drop');
    status(`${plugin.name} removed from ${track.name}. ${undoHint('puts it back')}`);
  }
}

/**
 * Gives the switch its face for the picked effect, with a neutral one for null, as used in the
 * constructor before any track is shown.
 */
function switchFace(slot: FxSlot | null): SwitchFace {
  if (!slot)
    return { icon: 'fx-slot-on', isOn: false, name: 'Effect: None Picked', desc: 'Add an effect first.' };
  const { name } = slot.plugin;
  return slot.on
    ? {
        icon: 'fx-slot-on',
        isOn: true,
        name: `${name}: On`,
        desc: 'Press to pass the sound by this effect (bypass). Its settings are kept.',
      }
    : {
        icon: 'fx-slot-off',
        isOn: false,
        name: `${name}: Off`,
        desc: 'The sound passes by this effect. Press to put it back in.',
      };
}
