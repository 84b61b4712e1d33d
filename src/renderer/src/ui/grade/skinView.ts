/*
 * Switches the preview between the picture and a skin view of one track by means of a toggle key.
 * The choice is kept in the store's view as a track id, not here: `show` derives the key and the
 * text from it, and a press writes it back through `changeView`. A press acts on the track last
 * given to `show`, so until one is given it changes nothing in the store.
 */
import type { Track } from '#shared/types/project';
import { complete, fw, status } from '../../faywick/fw';
import { showSwitch } from '../../faywick/switchKey';
import { make } from '../../parts/make';
import type { ProjectStore } from '../../state/projectStore';
import type { GradePart } from './gradePart';
import { TextWell } from './textWell';

/** Shows in the preview what skin protection takes for skin. */
export class GradeSkinView implements GradePart {
  readonly el: HTMLElement;
  readonly #store: ProjectStore;
  readonly #key: HTMLElement | undefined;
  readonly #well = new TextWell('Skin');
  #track: Track | null = null;

  constructor(store: ProjectStore) {
    this.#store = store;
    this.#key = fw()?.iconKey({
      icon: 'skin-show',
      name: 'Show Skin',
      size: 'sm',
      toggle: true,
      desc: 'See what counts as skin: the preview shows skin in its colour as shot and the rest dim grey. Press again to see the picture.',
      onToggle: (isOn) => this.#toggle(isOn),
    });
    this.el = make('div', 'grade-line', this.#key ?? '', this.#well.el);
  }

  show(track: Track | null): void {
    this.#track = track;
    // The id has to match: while track A is shown as skin, showing track B here reads as off.
    const isOn = track !== null && this.#store.view.skinTrackId === track.id;
    if (this.#key) showSwitch(this.#key, isOn);
    this.#well.show(isOn ? 'Shown: skin in colour, rest grey' : 'Picture shown');
  }

  #toggle(isOn: boolean): void {
    const track = this.#track;
    if (!track) return;
    this.#store.changeView({ skinTrackId: isOn ? track.id : null });
    complete(this.#well.line, 'fw-flash');
    status(
      isOn
        ? `${track.name}: showing what counts as skin. Press Show Skin again to see the picture.`
        : `${track.name}: picture shown again.`,
    );
  }
}
