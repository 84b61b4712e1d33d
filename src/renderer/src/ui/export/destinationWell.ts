/*
 * Shows where the next video goes, with keys to pick that place and to show the last written video
 * in its folder. The well holds no path of its own: its owner hands the destination to refresh()
 * and answers the written path through a callback that is asked anew each time. Reveal keys may
 * stand in several places, so the well remembers those it makes and one refresh() hides or shows
 * them together.
 */
import { fileNameOf, folderOf } from '#shared/paths';
import { complete, fw, refuse } from '../../faywick/fw';
import { bezel, make } from '../../parts/make';
import { ports } from '../../state/ports';

/** Names the video that the next export writes, with the keys that pick it and show the last one. */
export class ExportDestinationWell {
  readonly el: HTMLElement;
  readonly #written: () => string | null;
  readonly #name = make('div', 'export-destination__name');
  readonly #folder = make('div', 'export-note export-destination__folder');
  readonly #revealKeys: HTMLElement[] = [];

  constructor(onChoose: () => void, written: () => string | null) {
    this.#written = written;
    const chooseKey = fw()?.iconKey({
      icon: 'export-destination',
      name: 'Choose File',
      size: 'sm',
      onPress: onChoose,
      desc: 'Pick the folder and name of the video to write.',
    });
    this.el = make(
      'div',
      'export-group',
      bezel('', make('div', 'fw-well export-destination', this.#name, this.#folder)),
      make('div', 'fw-irow', chooseKey ?? '', this.makeRevealKey() ?? ''),
    );
  }

  refresh(destination: string | null): void {
    this.#name.textContent = destination === null ? 'Not chosen yet' : fileNameOf(destination);
    this.#name.classList.toggle('is-empty', destination === null);
    this.#folder.textContent = destination === null ? 'Export asks where to save.' : folderOf(destination);
    // makeRevealKey() leaves a new key visible, so a refresh has to follow before its visibility
    // is right.
    for (const key of this.#revealKeys) key.hidden = this.#written() === null;
  }

  flash(): void {
    complete(this.#name, 'fw-flash');
  }

  makeRevealKey(): HTMLElement | undefined {
    const key = fw()?.iconKey({
      icon: 'export-reveal',
      name: 'Show in Folder',
      size: 'sm',
      desc: 'Open the folder with the written video selected.',
      onPress: (pressed) => this.#reveal(pressed),
    });
    if (key) this.#revealKeys.push(key);
    return key;
  }

  #reveal(key: HTMLElement): void {
    const path = this.#written();
    // Visibility dates from the last refresh, so the path is checked again at the press.
    if (path === null) {
      refuse(key, 'Show in Folder: nothing has been written yet. Press Export first.');
      return;
    }
    // The pop below doesn't wait for the folder: a failure comes later, as a refusal on the same
    // key.
    ports.main.revealFile(path).catch((error: Error) => refuse(key, `Show in Folder: ${error.message}`));
    complete(key, 'fw-pop');
  }
}
