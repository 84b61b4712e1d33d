/*
 * Joins the head, the chain and the list of installed plug-ins into one panel for the open track.
 * It takes the track from panelRouting each time instead of keeping it. Changes in renders, editor
 * windows and the plug-in list call show() again, but only while the panel is on display.
 */
import './fx.css';
import type { Track } from '#shared/types/project';
import { registerUi } from '../../faywick/uiRegistry';
import { make } from '../../parts/make';
import { onFxEditorsChanged } from '../../state/fxEditors';
import { fxStems } from '../../state/fxStems';
import { fxTrackOpen, pickedFxSlot } from '../../state/panelRouting';
import { onPluginListChanged } from '../../state/pluginList';
import type { ProjectStore } from '../../state/projectStore';
import type { OpenedPanel } from '../inspector/panel';
import { FxChain } from './fxChain';
import { FxHead } from './fxHead';
import { FxPluginsColumn } from './fxPluginsColumn';

/** The plug-ins that an audio track is heard through. */
export class FxPanel implements OpenedPanel {
  readonly title = 'Track Effects';
  readonly el: HTMLElement;
  readonly #store: ProjectStore;
  readonly #head: FxHead;
  readonly #chain: FxChain;
  readonly #plugins = new FxPluginsColumn();
  /**
   * Set by show() when there is a track and cleared by hide(); the listeners below look at it.
   */
  #isShown = false;

  constructor(store: ProjectStore) {
    this.#store = store;
    this.#head = new FxHead(store);
    this.#chain = new FxChain(store);
    this.el = make('div', 'fx-panel', this.#head.el, this.#chain.el, this.#plugins.el);
    registerUi('fxPanel', this.el);
    // The listeners are added once and stay on, so a hidden panel has to ignore them by itself.
    const redraw = () => {
      if (this.#isShown) this.show();
    };
    fxStems()?.onChange(redraw);
    onFxEditorsChanged(redraw);
    onPluginListChanged(redraw);
  }

  /**
   * Gathers the values that the drawing rests on: the track's id, name, effects and muting, and
   * the picked slot. Something new that show() takes from the track belongs in here too. Null when
   * no track is open.
   */
  draws(): unknown {
    const track = this.#track;
    return track && [track.id, track.name, track.fx, track.muted, pickedFxSlot(this.#store, track)?.id];
  }

  show(): void {
    const track = this.#track;
    // Without an open track the panel counts as not shown, so later events do not try to draw it.
    this.#isShown = track !== null;
    if (!track) return;
    this.#head.show(track);
    this.#chain.show(track);
    this.#plugins.show();
  }

  hide(): void {
    this.#isShown = false;
  }

  get #track(): Track | null {
    return fxTrackOpen(this.#store);
  }
}
