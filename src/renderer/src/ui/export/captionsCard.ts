/*
 * The export card that writes the edit's captions to files: as SRT, as plain text, or as
 * publishing texts written from them. Its keys start a save or #writePublish, and both end in
 * refresh(), which sets the count and the note. #lastSaved steers the note and the name offered
 * next, while #isWriting keeps refresh() from replacing the progress words.
 */
import { editLanguage } from '#shared/captions/editLanguage';
import { ensureTxtSuffix, srtNameFor, srtSuffix } from '#shared/captions/fileNames';
import { fileNameOf } from '#shared/paths';
import { describePublish } from '#shared/publish/describePublish';
import { complete, fw, refuse, status } from '../../faywick/fw';
import { showExportComplete } from '../../parts/dialogs/exportComplete';
import { setText } from '../../parts/make';
import { saveEditSrt, saveEditText } from '../../project/saveCaptions';
import { writePublishText } from '../../project/writePublishText';
import { copyOf } from '../../state/copyOf';
import { resetOnLoad } from '../../state/loadResets';
import type { ProjectStore } from '../../state/projectStore';
import { outputStem, relatedVideo } from './destination';
import type { ExportCard } from './exportCard';
import { ExportWell } from './exportWell';

/** The captions of the edit, as files of their own. */
export class ExportCaptionsCard implements ExportCard {
  readonly label = 'Captions';
  readonly #store: ProjectStore;
  readonly #well: ExportWell;
  /**
   * Path of the last file saved for this project, or null. The next save takes its name from it.
   */
  #lastSaved: string | null = null;
  #isWriting = false;

  constructor(store: ProjectStore) {
    this.#store = store;
    const keys = [
      fw()?.iconKey({
        icon: 'captions-save',
        name: 'Save Captions As SRT',
        size: 'sm',
        desc:
          "Write the edit's captions to an .srt file on their own, timed to the edit. The video is not exported. " +
          'Edit the file, then Import it and double-click it to put it back.',
        // The name is worked out on the press, so it follows the latest save and the project's
        // present language.
        onPress: (key) => void this.#save(saveEditSrt(store, this.#srtPath(), key)),
      }),
      fw()?.iconKey({
        icon: 'captions-text',
        name: 'Save Captions As Text',
        size: 'sm',
        desc:
          'Write just the words to a .txt file: no numbers, no times, one sentence per line, a blank line where you ' +
          'paused. For reading back on a teleprompter.',
        onPress: (key) => void this.#save(saveEditText(store, ensureTxtSuffix(this.#srtPath()), key)),
      }),
      fw()?.iconKey({
        icon: 'publish-text',
        name: 'Write Summaries, Titles And Tags',
        size: 'sm',
        desc:
          'Gemini reads the captions and writes, beside the video: a YouTube description (name-yt.txt), a Facebook ' +
          'post (name-fb.txt), possible titles (name-hooks.txt) and YouTube tags without # (name-tags.txt). Export ' +
          'does this too. Uses the Google API key in Settings.',
        onPress: (key) => void this.#writePublish(key),
      }),
    ];
    // fw() may give nothing, and then its keys are undefined; those are left out.
    this.#well = new ExportWell(keys.filter((key) => key !== undefined));
    // A path from the last project must not name the files of the next one.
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
    // The count above is still brought up to date during the writing, but the progress words stay
    // in the note.
    if (this.#isWriting) return;
    if (this.#lastSaved !== null) setText(note, `Saved as ${fileNameOf(this.#lastSaved)}.`);
    else if (count > 0) {
      setText(note, 'Export also writes them beside the video, with the summaries, titles and tags.');
    } else setText(note, 'None yet: make them on a media file, or import an .srt.');
  }

  /**
   * Before the first save the name comes from the export's destination, afterwards from the file
   * last saved. The text key uses this too and then changes the ending.
   */
  #srtPath(): string {
    const language = editLanguage(this.#store.project);
    return this.#lastSaved === null
      ? outputStem(this.#store) + srtSuffix(language)
      : srtNameFor(this.#lastSaved, language);
  }

  async #save(saving: Promise<string | null>): Promise<void> {
    // Held from before the wait: if the project is closed meanwhile, its path is not kept for the
    // one opened after it.
    const { opened } = this.#store;
    const path = await saving;
    // Null means that no file was written, so there is nothing to show.
    if (path === null) return;
    if (!opened.isClosed) this.#lastSaved = path;
    this.refresh();
    complete(this.#well.figure, 'fw-flash', 'confirm');
    showExportComplete([path]);
  }

  async #writePublish(key: HTMLElement): Promise<void> {
    // One run at a time: a second press while the texts are being written is ignored without a
    // word.
    if (this.#isWriting) return;
    const video = relatedVideo();
    // The texts are placed beside the video, so there has to be a path for it before they can be
    // written.
    if (video === null) {
      refuse(
        key,
        'Write Summaries: pick where the video goes first (the Export page), so the files can go beside it.',
      );
      return;
    }
    if (this.#store.captions().length === 0) {
      refuse(
        key,
        'Write Summaries: the edit has no captions to write from. Make them on a media file first.',
      );
      return;
    }
    this.#isWriting = true;
    setText(this.#well.note, 'Writing the summaries, titles and tags...');
    // Works on a copy, so edits made during the wait do not reach the texts half way.
    const result = await writePublishText(copyOf(this.#store.project), video);
    // Cleared before refresh(), which would otherwise leave the progress words standing.
    this.#isWriting = false;
    this.refresh();
    const words = describePublish(result).trim();
    // Both of these outcomes come with paths of files to show; any other, or no result, ends in a
    // refusal.
    if (result?.status === 'done' || result?.status === 'chapters') {
      complete(this.#well.figure, 'fw-flash', 'confirm');
      status(words);
      // When the outcome has no words of its own, the fixed sentence stands in for them.
      showExportComplete(result.paths);
    } else refuse(key, words || 'Write Summaries: nothing to write from.');
  }
}
