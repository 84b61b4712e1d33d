/*
 * Takes a folder of pictures to a finished video and, if wanted, into the media bin. A picked or
 * remembered folder goes to `#take`, which has it scanned through `ports.main` and shows the
 * answer in the form; `#make` checks the input, renders and leaves a good result to `#finish`. The
 * steps share `#folder` and `#scan`, which must belong together, and `#isMaking`, which bars a
 * second render and turns leaving into a request to cancel.
 */
import { cleanVideoName, folderName, fpsProblem, nameProblem } from '#shared/imageSequence/sequenceRules';
import { fileNameOf } from '#shared/paths';
import type { SequenceResult, SequenceScan } from '#shared/types/sequence';
import { plural, shortNumber } from '#shared/words';
import { complete, fw, refuse, status } from '../../faywick/fw';
import { dialogKey, dialogText, openDialog } from '../../parts/dialogs/dialogShell';
import { swallow } from '../../parts/keyboard';
import { importPaths } from '../../project/importFiles';
import { ctrlKey } from '../../state/keyText';
import { ports } from '../../state/ports';
import type { ProjectStore } from '../../state/projectStore';
import { buildSequenceForm, type SequenceForm, scanProblem } from './sequenceForm';
import { loadSequenceMemory, saveSequenceMemory } from './sequenceMemory';

/**
 * One flag for the whole module: a second request while the dialog is open does nothing.
 */
let isOpen = false;

/** Asks for a folder of numbered pictures and has one video made of them. */
export function openSequenceDialog(store: ProjectStore): void {
  if (!isOpen) new SequenceDialog(store);
}

class SequenceDialog {
  readonly #store: ProjectStore;
  readonly #memory = loadSequenceMemory();
  readonly #form: SequenceForm;
  readonly #makeKey: HTMLButtonElement;
  readonly #close: () => void;
  #folder = '';
  /** The last name that was filled in from a folder. */
  #automaticName = '';
  /**
   * Null while there is no answer for the current folder. `scanProblem` counts that as a problem,
   * so nothing can be made before the scan is in.
   */
  #scan: SequenceScan | null = null;
  #isMaking = false;

  constructor(store: ProjectStore) {
    this.#store = store;
    this.#form = buildSequenceForm(this.#memory, () => void this.#browse());
    this.#makeKey = dialogKey('Make Video', () => void this.#make(), 'gateway');
    const closeKey = dialogKey('Close', () => this.#leave());
    fw()?.attachTip(this.#makeKey, {
      name: 'Make Video',
      desc: `Make the video from these pictures (${ctrlKey()}+Enter).`,
    });
    fw()?.attachTip(closeKey, {
      name: 'Close',
      desc: 'Close. While a video is being made, this cancels it (Esc).',
    });
    const closeDialog = openDialog({
      surface: 'sequence',
      role: 'dialog',
      tone: 'plain',
      icon: 'media-sequence',
      title: 'Import Image Sequence',
      body: [
        dialogText(
          'Makes one video from a folder of pictures: one picture per frame, in name order (shot2 comes before ' +
            'shot10).',
        ),
        ...this.#form.body,
      ],
      keys: [this.#makeKey, closeKey],
      defaultKey: this.#makeKey,
      onKey: (event) => this.#key(event),
      widthPx: 560,
    });
    isOpen = true;
    // Every way out goes through here. If the flag stayed set, the dialog could not be opened
    // again.
    this.#close = () => {
      isOpen = false;
      closeDialog();
    };
    // The remembered folder is scanned at once, so the same import can be repeated without
    // picking. An empty one only shows that no folder is picked.
    void this.#take(this.#memory.folder);
    this.#form.fps.select();
    // It would lie over the rows below.
    fw()?.hideTip();
  }

  /**
   * Other keys are kept from later listeners, but their default is not prevented, so the fields
   * can still be typed in.
   */
  #key(event: KeyboardEvent): void {
    const makes = event.key === 'Enter' && (event.ctrlKey || event.metaKey);
    if (!makes && event.key !== 'Escape') {
      event.stopImmediatePropagation();
      return;
    }
    swallow(event);
    if (makes) void this.#make();
    else this.#leave();
  }

  async #browse(): Promise<void> {
    try {
      const picked = await ports.main.sequencePickFolder(this.#folder || this.#memory.folder);
      // Null leaves the folder and its scan as they were. The await matters: without it an error
      // from the scan would miss the `catch` and never reach the form.
      if (picked !== null) await this.#take(picked);
    } catch (error) {
      this.#form.say((error as Error).message, true);
    }
  }

  async #take(folder: string): Promise<void> {
    this.#folder = folder;
    // The old scan goes before the new one is asked for; otherwise `#make` could accept the new
    // folder on the strength of the former one's pictures.
    this.#scan = null;
    this.#form.showFolder(folder);
    this.#form.showScan(null);
    if (folder === '') return;
    const { name } = this.#form;
    // A typed name is kept. If the first folder filled in `beach` and the field still says so, the
    // next folder replaces it; if it was changed to `holiday`, it stays.
    if (name.value.trim() === '' || name.value === this.#automaticName) {
      this.#automaticName = folderName(folder);
      name.value = this.#automaticName;
    }
    const scan = await ports.main.sequenceScan(folder);
    // A later pick may have overtaken a slow look at this one.
    if (this.#folder !== folder) return;
    this.#scan = scan;
    this.#form.showScan(scan);
  }

  async #make(): Promise<void> {
    const form = this.#form;
    if (this.#isMaking) {
      refuse(this.#makeKey, 'Already making the video. One moment, or Close to cancel.');
      return;
    }
    const fps = form.rate();
    // An empty string means no problem, so the first one found is told: rate, then folder, then
    // name.
    const problem = fpsProblem(fps) || this.#folderProblem() || nameProblem(form.name.value);
    if (problem) {
      this.#refuse(problem);
      return;
    }
    // Saved before the render, so the settings are remembered even if it fails or is cancelled.
    saveSequenceMemory({ fps, folder: this.#folder, addToProject: form.addsToProject });
    form.say('Making the video...');
    form.showProgress(0);
    // There is no await between the check of this flag and this line, so two quick presses cannot
    // both start a render.
    this.#isMaking = true;
    const result = await this.#render(fps, cleanVideoName(form.name.value));
    form.showProgress(null);
    // It is busy until the video is in the bin, and then it closes.
    if (result.ok) return this.#finish(result.path, result.frames, fps);
    // After a failure the dialog stays open, and the key has to work for another try.
    this.#isMaking = false;
    if (result.cancelled) {
      status('Image sequence cancelled.');
      this.#close();
    } else {
      this.#refuse(`Could not make the video. ${result.why}`);
    }
  }

  #folderProblem(): string {
    return this.#folder === '' ? 'Pick the folder of pictures first.' : scanProblem(this.#scan);
  }

  /**
   * Errors thrown by the render come back as a result with `ok: false`, so `#make` has one path
   * for failures. Progress is listened to only for the length of this render.
   */
  async #render(fps: number, name: string): Promise<SequenceResult> {
    const stopListening = ports.main.onSequenceProgress(({ frame, frames }) => {
      // Frame 30 of 120 fills the bar to 0.25. While the total is still 0 the bar stays empty
      // instead of dividing by it.
      this.#form.showProgress(frames > 0 ? frame / frames : 0);
      this.#form.say(`Making the video: frame ${frame} of ${frames}`);
    });
    try {
      return await ports.main.sequenceRender({ folder: this.#folder, fps, name });
    } catch (error) {
      return { ok: false, why: (error as Error).message };
    } finally {
      stopListening();
    }
  }

  async #finish(path: string, frames: number, fps: number): Promise<void> {
    // An import that yields no assets does not undo the video: the closing message then just
    // leaves out the media bin.
    const assets = this.#form.addsToProject ? await importPaths(this.#store, [path], false) : [];
    const added = assets.length > 0 ? ' Added to the media bin.' : '';
    complete(this.#makeKey.closest<HTMLElement>('.dialog'), 'fw-drop', 'confirm');
    status(
      `Made ${fileNameOf(path)} from ${plural(frames, 'picture')} at ${shortNumber(fps, 3)} fps.${added}`,
    );
    this.#close();
  }

  #refuse(problem: string): void {
    this.#form.say(problem, true);
    refuse(this.#makeKey, problem);
  }

  /**
   * During a render this only asks for the cancel. The dialog closes when the render comes back to
   * `#make` as cancelled.
   */
  #leave(): void {
    if (!this.#isMaking) {
      this.#close();
      return;
    }
    this.#form.say('Cancelling...');
    void ports.main.sequenceCancel();
  }
}
