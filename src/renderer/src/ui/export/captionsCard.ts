import { ensureTxtSuffix, srtNameFor } from '#shared/captions/fileNames';
import { fileNameOf } from '#shared/paths';
import { SRT_SUFFIX } from '#shared/types/captions';
import { complete, fw } from '../../faywick/fw';
import { saveEditSrt, saveEditText } from '../../project/saveCaptions';
import { resetOnLoad } from '../../state/loadResets';
import type { ProjectStore } from '../../state/projectStore';
import { showExportComplete } from '../dialogs/exportComplete';
import { outputStem } from './destination';
import type { ExportCard } from './exportCards';
import { ExportWell } from './exportWell';

/** The captions of the edit, as files of their own. */
export class ExportCaptionsCard implements ExportCard {
  readonly label = 'Captions';
  readonly #store: ProjectStore;
  readonly #well: ExportWell;
  #lastSaved: string | null = null;

  constructor(store: ProjectStore) {
    this.#store = store;
    const keys = [
      fw()?.iconKey({
        ...{ icon: 'captions-save', name: 'Save Captions As SRT', size: 'sm' },
        desc:
          "Write the edit's captions to an .srt file on their own, timed to the edit. The video is not exported. " +
          'Edit the file, then Import it and double-click it to put it back.',
        onPress: (key) => void this.#save(saveEditSrt(store, this.#srtPath(), key)),
      }),
      fw()?.iconKey({
        ...{ icon: 'captions-text', name: 'Save Captions As Text', size: 'sm' },
        desc:
          'Write just the words to a .txt file: no numbers, no times, one sentence per line, a blank line where you ' +
          'paused. For reading back on a teleprompter.',
        onPress: (key) => void this.#save(saveEditText(store, ensureTxtSuffix(this.#srtPath()), key)),
      }),
    ];
    this.#well = new ExportWell(keys.filter((key) => key !== undefined));
    resetOnLoad(() => {
      this.#lastSaved = null;
    });
  }

  get el(): HTMLElement {
    return this.#well.el;
  }

  refresh(): void {
    const { figure, unit, note } = this.#well;
    const count = this.#store.captions().length;
    figure.textContent = String(count);
    unit.textContent = count === 1 ? 'line' : 'lines';
    if (this.#lastSaved !== null) note.textContent = `Saved as ${fileNameOf(this.#lastSaved)}.`;
    else if (count > 0) note.textContent = 'Export also writes them beside the video.';
    else note.textContent = 'None yet: make them on a media file, or import an .srt.';
  }

  #srtPath(): string {
    return this.#lastSaved === null ? outputStem(this.#store) + SRT_SUFFIX : srtNameFor(this.#lastSaved);
  }

  async #save(saving: Promise<string | null>): Promise<void> {
    const { opened } = this.#store;
    const path = await saving;
    if (path === null) return;
    if (!opened.isClosed) this.#lastSaved = path;
    this.refresh();
    complete(this.#well.figure, 'fw-flash', 'confirm');
    showExportComplete([path]);
  }
}
