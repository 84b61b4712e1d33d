/*
 * Lets the user pick how noise is told from the voice, and writes the pick to the clips that were
 * shown last. NoiseModeControl.show() supplies the current mode and the clip ids; the callback
 * given to SegSlot reads those ids at the moment of a pick. A press on the mode already in force
 * changes no setting but asks the cleaning to try again.
 */
import type { IconOption } from '#faywick/iconDropdown';
import type { DenoiseMode } from '#shared/types/denoise';
import { complete, status } from '../../../faywick/fw';
import { SegSlot } from '../../../parts/segSlot';
import { cleanAudio } from '../../../state/cleanAudio';
import { undoHint } from '../../../state/keyText';
import { switchNoiseMode } from '../../../state/ops/sound/noiseCommands';
import type { ProjectStore } from '../../../state/projectStore';

const MODES: readonly IconOption<DenoiseMode>[] = [
  {
    value: 'steady',
    icon: 'noise-mode-steady',
    name: 'Steady',
    desc: 'For even noise: hiss, a fan, air con, room tone. Follows the noise by itself. The one to try first.',
  },
  {
    value: 'learned',
    icon: 'noise-mode-learned',
    name: 'Learned',
    desc:
      'Learns the noise from a stretch with no talking (Learn Noise), then takes out exactly that. Best when there ' +
      'is a quiet moment to learn from.',
  },
  {
    value: 'voice',
    icon: 'noise-mode-voice',
    name: 'Voice',
    desc:
      'A speech model keeps the voice and takes out the rest, even noise that comes and goes (typing, traffic). ' +
      'Speech only: music gets chopped. Needs an RNNoise model file.',
  },
];

const SAID: Readonly<Record<DenoiseMode, string>> = {
  steady: 'Steady: takes out even noise (hiss, fans, air con, room tone), following it as it changes.',
  learned: "Learned: takes out the noise in the clip's noise print. Press Learn Noise if there is none yet.",
  voice:
    'Voice: keeps speech and takes out the rest, even noise that changes (keys, traffic). Speech only: it damages ' +
    'music.',
};

/** How the noise is told from the rest. */
export class NoiseModeControl {
  readonly el: HTMLElement;
  readonly #choice: SegSlot<DenoiseMode>;
  #clipIds: readonly string[] = [];

  constructor(store: ProjectStore) {
    // The callback reads this.el, which is set only after SegSlot is built, so it must not run
    // before the constructor has finished.
    this.#choice = new SegSlot('Noise Type', MODES, (mode) => {
      // A false result means that no feedback is due, so neither the effect nor the status line
      // follows.
      if (!switchNoiseMode(store, this.#clipIds, mode)) return;
      complete(this.el, 'fw-drop');
      status(`${SAID[mode]} ${undoHint()}`);
    });
    this.el = this.#choice.el;
    // A press on the mode that is picked already asks again for what has failed. The choice itself ignores it.
    this.el.addEventListener(
      'click',
      ({ target }) => {
        // Capturing runs this before the click handlers of the buttons inside, so aria-pressed
        // still tells what was picked before the press. While bubbling, a mode picked just now
        // could already read as pressed and set off a needless retry.
        const isPicked = target instanceof Element && target.closest('button[aria-pressed="true"]');
        if (isPicked) cleanAudio()?.retry();
      },
      { capture: true },
    );
  }

  show(mode: DenoiseMode, clipIds: readonly string[]): void {
    this.#clipIds = clipIds;
    this.#choice.show(mode);
  }
}
