/*
 * Builds the top of the Tint panel: a line that tells which look is being edited, and keys to
 * switch the tint, reset the look, remove the track and close the panel. The keys act on the store
 * by themselves. What they display comes from outside through `show`, which has to be called again
 * after a change for the line and the switch to follow.
 */
import type { TintEvent, TintTrack } from '#shared/types/tint';
import { formatTimecode, shortNumber } from '#shared/words';
import { refuse, status } from '../../faywick/fw';
import { smallKey } from '../../faywick/smallKey';
import { IconSwitch, type SwitchFace } from '../../parts/iconSwitch';
import { make, setText } from '../../parts/make';
import { settingNote } from '../../parts/panel/settingColumn';
import { undoHint } from '../../state/keyText';
import { resetTintAt } from '../../state/ops/picture/tintCommands';
import { removeTintTrackAction, toggleTintAction } from '../../state/ops/picture/tintTrackCommands';
import type { ProjectStore } from '../../state/projectStore';

/** Whether the tint shows, what is being edited, and the keys that act on all of it. */
export class TintHead {
  readonly el: HTMLElement;
  readonly #state = settingNote();
  readonly #switch: IconSwitch;
  /**
   * The event last shown, null for the base look. Only the wording after a reset depends on it.
   */
  #event: TintEvent | null = null;

  /** `onReset` answers a look that was put back. */
  constructor(store: ProjectStore, onReset: () => void) {
    // ON stands further down the module, which works because the constructor runs after the module
    // has loaded. The switch starts with this face until the first `show`.
    this.#switch = new IconSwitch(ON, (key) => toggleTintAction(store, key));
    const keys = [
      this.#switch.el,
      smallKey(
        'reset',
        'Reset Look',
        "Put the look being edited (this event's, or the base) back to normal: every amount 0.",
        (key) => {
          // A false answer means there was nothing to reset: the key refuses, and neither
          // `onReset` nor the status line runs.
          if (!resetTintAt(store)) {
            refuse(key, 'Reset Look: this look is normal already.');
            return;
          }
          onReset();
          // Read when the key is pressed, so it names the look shown at that time, not the one at
          // construction.
          status(
            this.#event ? 'This tint event now changes back to normal.' : 'The base tint is back to normal.',
          );
        },
      ),
      smallKey(
        'track-delete',
        'Remove Tint Track',
        `Take the Tint Track and all its events away. ${undoHint('brings it back')}`,
        (key) => removeTintTrackAction(store, key),
        'danger',
      ),
      smallKey('grade-close', 'Close', 'Close the Tint panel. The Tint Track stays.', () => {
        store.changeView({ panel: null });
      }),
    ];
    this.el = make(
      'div',
      'grade-head',
      make('div', 'grade-head__name', 'Tint Track'),
      make('div', 'fw-irow', ...keys),
      this.#state,
    );
  }

  show(track: TintTrack, event: TintEvent | null, fps: number): void {
    this.#event = event;
    setText(this.#state, stateLine(track, event, fps));
    this.#switch.show(track.enabled ? ON : OFF);
  }
}

const ON: SwitchFace = {
  icon: 'tint-on',
  isOn: true,
  name: 'Tint: On',
  desc: 'Press to see the picture untinted, to compare. Everything is kept.',
};

const OFF: SwitchFace = {
  icon: 'tint-off',
  isOn: false,
  name: 'Tint: Off',
  desc: 'The picture shows untinted. Press to turn the tint back on.',
};

function stateLine({ enabled, events }: TintTrack, event: TintEvent | null, fps: number): string {
  // Off comes first, so the line says so even when the playhead is on an event.
  if (!enabled) return 'Tint off: the picture shows untinted.';
  if (event) {
    return (
      `Editing the event at ${formatTimecode(event.atSec, fps)}: the picture changes to this look over ` +
      `${shortNumber(event.durSec)} s, then holds.`
    );
  }
  // No event is being edited here. If the track has events, the base holds only until the first
  // one; without events it tints the whole edit.
  return events.length > 0
    ? 'Editing the base look: the tint before the first event. Move the playhead onto an event to edit it.'
    : 'Editing the base look: it tints the whole edit. Add an event (or a preset) to change it over time.';
}
