/*
 * Shows the name of the track, a switch for its whole effect chain and a line on how far the
 * rendering is. show() keeps the track it was given, and #toggle works on that one, so the switch
 * acts on what is on display. After a change the new face comes with the next show().
 */
import type { Track } from '#shared/types/project';
import { complete, refuse, status } from '../../faywick/fw';
import { smallKey } from '../../faywick/smallKey';
import { IconSwitch } from '../../parts/iconSwitch';
import { make, setText } from '../../parts/make';
import { fxStems } from '../../state/fxStems';
import { setTrackFxChainOn } from '../../state/ops/sound/fxCommands';
import type { ProjectStore } from '../../state/projectStore';
import { fxStateLine } from './fxWords';

const CHAIN = {
  on: {
    icon: 'fx-chain-on',
    isOn: true,
    name: 'Effects: On',
    desc:
      'The track is heard through its effects. Press to hear it without them, to compare. The effects are ' +
      'kept.',
  },
  off: {
    icon: 'fx-chain-off',
    isOn: false,
    name: 'Effects: Off',
    desc: 'The track is heard as it is. Press to hear it through its effects again.',
  },
} as const;

/** Whose effects they are, and whether they are heard. */
export class FxHead {
  readonly el: HTMLElement;
  readonly #store: ProjectStore;
  readonly #name = make('div', 'fx-name');
  readonly #state = make('p', 'fx-note');
  /**
   * Starts with the On face as a placeholder until show() sets the real one.
   */
  readonly #chain = new IconSwitch(CHAIN.on, (key) => this.#toggle(key));
  #track: Track | null = null;

  constructor(store: ProjectStore) {
    this.#store = store;
    const closeDesc = 'Close the effects panel. The effects stay on the track.';
    const close = smallKey('grade-close', 'Close', closeDesc, () => store.changeView({ panel: null }));
    const keys = make('div', 'fw-irow', this.#chain.el, close);
    this.el = make('div', 'fx-head', this.#name, keys, this.#state);
  }

  show(track: Track): void {
    this.#track = track;
    setText(this.#name, track.name);
    // Without an fx record the switch shows On, although pressing it is then refused by #toggle.
    this.#chain.show(track.fx?.on === false ? CHAIN.off : CHAIN.on);
    // When fxStems() gives nothing, the track is treated as one that has no render.
    const stem = fxStems()?.statusOf(track) ?? { kind: 'none' };
    const line = fxStateLine(track, stem);
    setText(this.#state, line);
    // Depends on the wording in fxStateLine: the failed case there starts with exactly these
    // words. Rewording one without the other loses the red-flag class.
    this.#state.classList.toggle('is-bad', line.startsWith('Could not render'));
  }

  #toggle(key: HTMLElement): void {
    const track = this.#track;
    // Covers both a press before the first show() and a track to which no effect was ever added.
    if (!track?.fx) {
      refuse(key, 'Effects: this track has no effects to switch. Press Add Effect first.');
      return;
    }
    // Worked out before the command runs, so the words below tell the new state whatever happens
    // to the track object.
    const turnsOn = !track.fx.on;
    if (!setTrackFxChainOn(this.#store, track.id, turnsOn)) return;
    complete(key, 'fw-drop');
    status(`${track.name}: ${turnsOn ? 'effects on.' : 'effects off, heard as it is.'}`);
  }
}
