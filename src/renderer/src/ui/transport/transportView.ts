/*
 * Shows the timecode and whether the edit plays, and offers keys to play, to step by frames and to
 * choose what happens at the end. Presses leave as actions through the runner; nothing here moves
 * the playhead or the clock itself. What is shown comes back by two routes: store notices and
 * clock state changes both lead to #render, while the choice for the end follows the store's
 * changes on its own. Without the kit only the timecode is there, as plain text.
 */
import './transport.css';
import type { IconOption } from '#faywick/iconDropdown';
import type { Faywick } from '#faywick/kit';
import type { ActionId } from '#shared/actions/actionIds';
import { keysFor } from '#shared/actions/hotkeys';
import { END_WRAP_SEC } from '#shared/compose/endWrap';
import { formatTimecode } from '#shared/words';
import { fw } from '../../faywick/fw';
import { showSwitch } from '../../faywick/switchKey';
import { registerUi } from '../../faywick/uiRegistry';
import type { ActionRunner } from '../../input/dispatcher';
import { make } from '../../parts/make';
import { SegSlot } from '../../parts/segSlot';
import type { PlaybackClock } from '../../playback/playbackClock';
import { ports } from '../../state/ports';
import type { ProjectStore } from '../../state/projectStore';
import type { WrapMode } from '../../state/view';

/**
 * The Record type demands an entry for each WrapMode, so a mode added to the type does not compile
 * until it has an action here.
 */
const WRAP_ACTION: Readonly<Record<WrapMode, ActionId>> = {
  normal: 'playback.wrapNormal',
  auto: 'playback.wrapAuto',
  end: 'playback.wrapEnd',
};

/**
 * Each value is also the key into WRAP_ACTION when its option is picked.
 */
const WRAP_OPTIONS: readonly IconOption<WrapMode>[] = [
  {
    value: 'normal',
    icon: 'wrap-normal',
    name: 'Normal',
    desc: 'Playing stops at the end. Play again starts from the start.',
  },
  {
    value: 'auto',
    icon: 'auto-wrap',
    name: 'Auto Wrap',
    desc:
      'Playing past the end starts again from the start, round and round until you pause. On when the app starts ' +
      'and when a project is opened.',
  },
  {
    value: 'end',
    icon: 'end-wrap',
    name: 'End Wrap',
    desc:
      `The first ${END_WRAP_SEC} s of sound play again right after the end (faint on the timeline), then playback ` +
      'stops, so you hear the end run into the start. Play again starts from the first time you can see on the ' +
      'timeline: stay there and try the join until it is right.',
  },
];

/** The deck's middle: play and step, the timecode, and what happens at the end. */
export class TransportView {
  readonly #store: ProjectStore;
  readonly #clock: PlaybackClock;
  readonly #timecode = make('div', 'fw-readout fw-readout--timecode');
  /**
   * Stays null without the kit, which is why #render checks it first.
   */
  readonly #playKey: HTMLElement | null = null;
  /**
   * The text last written, by which #showTime recognizes a repeat.
   */
  #shownText = '';

  constructor(root: HTMLElement, store: ProjectStore, clock: PlaybackClock, run: ActionRunner) {
    this.#store = store;
    this.#clock = clock;
    const well = make('div', 'fw-well transport__well', this.#timecode);
    registerUi('timecode', well);

    root.replaceChildren(well);
    const kit = fw();
    if (kit) {
      this.#playKey = playKey(kit, run);
      const keys = make(
        'div',
        'fw-irow',
        stepKey(kit, 'Previous Frame', 'frame-back', 'playhead.frameBack', run),
        this.#playKey,
        stepKey(kit, 'Next Frame', 'frame-forward', 'playhead.frameForward', run),
      );
      // The well is already in place, so the keys go before it and the choice after it: step back,
      // play, step forward, timecode, end mode.
      root.prepend(keys);
      root.append(wrapChoice(store, run));
    }
    store.subscribe(() => this.#render());
    clock.onStateChange(() => this.#render());
    // Draws the first state without waiting for a notice. Otherwise the timecode could stay blank
    // until something changes.
    this.#render();
  }

  /** Runs at every display refresh while the edit plays: it touches only what has changed. */
  #render(): void {
    const { isPlaying } = this.#clock;
    this.#showTime(formatTimecode(this.#store.playheadSec, this.#store.project.canvas.fps));
    this.#timecode.classList.toggle('is-live', isPlaying);
    if (this.#playKey) showSwitch(this.#playKey, isPlaying);
  }

  #showTime(text: string): void {
    // Two refreshes that give the same timecode leave the readout untouched.
    if (text === this.#shownText) return;
    this.#shownText = text;
    const kit = fw();
    if (kit) kit.writeFigures(this.#timecode, text);
    else this.#timecode.textContent = text;
  }
}

/**
 * The action alone tells the direction in the help text: anything but 'playhead.frameBack' is
 * described as a step forward.
 */
function stepKey(kit: Faywick, name: string, icon: string, action: ActionId, run: ActionRunner): HTMLElement {
  return kit.iconKey({
    name,
    icon,
    size: 'sm',
    desc: `Step ${action === 'playhead.frameBack' ? 'back' : 'forward'} one frame. Shift steps a second.`,
    keys: keysFor(action, ports.main.platform),
    onPress: () => run(action),
  });
}

/**
 * The key's state comes from the clock through #render. The handler ignores the value a toggle
 * would pass and just runs the action, so playback started elsewhere, by a shortcut for instance,
 * shows here too.
 */
function playKey(kit: Faywick, run: ActionRunner): HTMLElement {
  const key = kit.iconKey({
    name: 'Playback',
    icon: 'play',
    size: 'sm',
    toggle: true,
    descOn: 'Playing. Press to pause.',
    descOff: 'Paused. Press to play from the playhead.',
    keys: keysFor('playback.toggle', ports.main.platform),
    onToggle: () => run('playback.toggle'),
  });
  registerUi('play', key);
  return key;
}

/** Menus and opened projects change the mode too. */
function wrapChoice(store: ProjectStore, run: ActionRunner): HTMLElement {
  // A pick only runs the matching action. The mode that counts is read back from the store in
  // follow().
  const choice = new SegSlot<WrapMode>('At the End', WRAP_OPTIONS, (picked) => run(WRAP_ACTION[picked]));
  const follow = () => choice.show(store.view.wrapMode);
  store.subscribeToChanges(follow);
  // Shows the mode the store has now; the subscription takes care of later changes.
  follow();
  registerUi('wrapMode', choice.el);
  return choice.el;
}
