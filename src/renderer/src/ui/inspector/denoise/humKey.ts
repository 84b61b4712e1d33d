/*
 * Builds the toggle for taking steady hum out of a clip's sound and keeps it in step with the clip
 * on show. HumKey.show() brings both the clip whose setting the key displays and the ids that a
 * press will change, so a press acts on what was shown last. Switching on is refused while that
 * clip is in voice mode; other presses go to switchHum, which decides whether anything is
 * reported.
 */
import type { Clip } from '#shared/types/project';
import { complete, fw, refuse, status } from '../../../faywick/fw';
import { showSwitch } from '../../../faywick/switchKey';
import { switchHum } from '../../../state/ops/sound/noiseCommands';
import type { ProjectStore } from '../../../state/projectStore';

/** Takes steady tones out as well. */
export class HumKey {
  readonly el: HTMLElement | null;
  readonly #store: ProjectStore;
  #clip: Clip | null = null;
  #clipIds: readonly string[] = [];

  constructor(store: ProjectStore) {
    this.#store = store;
    this.el =
      fw()?.iconKey({
        icon: 'noise-hum',
        name: 'Remove Hum',
        size: 'sm',
        toggle: true,
        desc:
          'Find the steady tones in the noise (a fan, a motor, mains hum) and cut each one out with a narrow notch, ' +
          'under the words as well as between them. The voice next to them is kept. Steady and Learned only.',
        onToggle: (on, key) => this.#toggle(on, key),
      }) ?? null;
  }

  show(clip: Clip, clipIds: readonly string[]): void {
    this.#clip = clip;
    this.#clipIds = clipIds;
    if (this.el) showSwitch(this.el, clip.denoise?.hum === true);
  }

  #toggle(on: boolean, key: HTMLElement): void {
    // Only switching on is refused. Switching off still goes through in voice mode, so a setting
    // made under another mode can be cleared there.
    if (on && this.#clip?.denoise?.mode === 'voice') {
      showSwitch(key, false);
      refuse(key, 'Remove Hum: works with Steady and Learned. Pick one of them first.');
    } else if (switchHum(this.#store, this.#clipIds, on)) {
      complete(key, 'fw-pop');
      status(
        on
          ? 'Remove Hum on: the steady tones in the noise are found and notched out when the cleaned sound is made. ' +
              'The status line names them.'
          : 'Remove Hum off.',
      );
    }
  }
}
