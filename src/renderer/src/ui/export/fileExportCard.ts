/*
 * Runs one card of the export page that writes a file or folder other than the video. The
 * FileExport supplies the words, the settings and the question where to save; the card supplies
 * the steps. A press checks that there is content, asks for the path, runs the job and answers
 * with its result. #state goes from idle through asking to running, perhaps cancelling, and back
 * to idle, and it decides what a press or a refresh may do.
 */
import { buildExportPlan } from '#shared/export/exportPlan';
import { fileNameOf } from '#shared/paths';
import type { ExportProgress, ExportResult } from '#shared/types/exportJob';
import type { ExportPlan } from '#shared/types/exportPlan';
import { complete, fw, refuse, status } from '../../faywick/fw';
import { countOnce } from '../../parts/countOnce';
import { showExportComplete } from '../../parts/dialogs/exportComplete';
import { setText } from '../../parts/make';
import { exportMediaReady } from '../../project/missingMedia';
import { copyOf } from '../../state/copyOf';
import { resetOnLoad } from '../../state/loadResets';
import type { ProjectStore } from '../../state/projectStore';
import type { ExportCard } from './exportCard';
import { type AskedExport, cancelExportJob, runExportJob } from './exportJob';
import { ExportWell } from './exportWell';
import { formatLength } from './exportWords';

/** What the timeline has to write of one kind. */
interface Content {
  readonly figure: string;
  readonly unit: string;
  readonly note: string;
}

/** A file or folder that is written from the edit beside its video. */
export interface FileExport {
  readonly label: string;
  readonly icon: string;
  readonly name: string;
  readonly desc: string;
  /** Begins every refusal. */
  readonly feature: string;
  /** Null when the timeline has nothing of this kind. */
  readonly contentOf: (plan: ExportPlan) => Content | null;
  readonly emptyNote: string;
  readonly emptyRefusal: string;
  /** Asks where it goes, beginning at the one written last; null when that was cancelled. */
  readonly pick: (store: ProjectStore, last: string | null) => Promise<string | null>;
  /**
   * Called once the path is known, right before the job starts, so it gives the settings of that
   * moment.
   */
  readonly settings: () => Omit<AskedExport, 'outputPath'>;
  readonly progressNote: (progress: ExportProgress, path: string) => string;
  readonly savedNote: (name: string) => string;
  readonly canceledNote: (name: string) => string;
  readonly doneStatus: (name: string) => string;
}

/** One well of the export page: what would be written, and the key that writes it or stops that. */
export class FileExportCard implements ExportCard {
  readonly label: string;
  readonly #store: ProjectStore;
  readonly #export: FileExport;
  readonly #well: ExportWell;
  readonly #key: HTMLElement | undefined;
  /**
   * While asking, a press does nothing. While running, it cancels. Both running and cancelling
   * keep refresh() away from the note.
   */
  #state: 'idle' | 'asking' | 'running' | 'cancelling' = 'idle';
  /**
   * Where the next pick begins, and the reason for the saved note. It is forgotten when another
   * project loads.
   */
  #last: string | null = null;

  constructor(store: ProjectStore, fileExport: FileExport) {
    const { label, icon, name, desc } = fileExport;
    this.#store = store;
    this.#export = fileExport;
    this.label = label;
    this.#key = fw()?.iconKey({ icon, name, desc, size: 'sm', onPress: () => void this.#press() });
    this.#well = new ExportWell(this.#key ? [countOnce(this.#key)] : []);
    resetOnLoad(() => {
      this.#last = null;
    });
  }

  get el(): HTMLElement {
    return this.#well.el;
  }

  refresh(plan: ExportPlan): void {
    // A change of the edit would otherwise replace the progress or the cancelling words.
    if (this.#isBusy()) return;
    const content = this.#export.contentOf(plan);
    this.#well.figure.textContent = content?.figure ?? '--';
    this.#well.unit.textContent = content?.unit ?? '';
    // Once something was written, the saved note stays through later edits, while figure and unit
    // go on following the plan.
    setText(
      this.#well.note,
      this.#last === null
        ? (content?.note ?? this.#export.emptyNote)
        : this.#export.savedNote(fileNameOf(this.#last)),
    );
  }

  async #press(): Promise<void> {
    if (this.#isBusy()) {
      this.#state = 'cancelling';
      setText(this.#well.note, 'Cancelling...');
      cancelExportJob();
    }
    // Ends the press that has just cancelled, and also one that comes while the path is still
    // being asked for.
    if (this.#state !== 'idle') return;
    // Taken at the press, so the content check and the job work from the same project, even though
    // the path is asked for in between.
    const project = copyOf(this.#store.project);
    if (!this.#export.contentOf(buildExportPlan(project))) {
      refuse(this.#key, this.#export.emptyRefusal);
      return;
    }

    // Held from before the first wait, because the store may have another project open by the time
    // the path is there.
    const { opened } = this.#store;
    const path = await this.#askWhere();
    // #askWhere() has already told the reason if there was one, and left the state idle, so the
    // card can be pressed again.
    if (path === null || opened.isClosed) return;
    this.#state = 'running';
    setText(this.#well.note, `Writing ${fileNameOf(path)}...`);
    const settings = { ...this.#export.settings(), outputPath: path };
    const result = await runExportJob(project, settings, (progress) => {
      // Progress that arrives after a cancel must not bring back the offer to press again.
      if (this.#state !== 'running') return;
      setText(this.#well.note, `${this.#export.progressNote(progress, path)} Press again to cancel.`);
    });
    // Has to come before refresh(), which does nothing while the card is busy.
    this.#state = 'idle';
    // A file that belongs to a project closed meanwhile isn't remembered, or the card would show
    // it as saved from the new one.
    if (result.status === 'done' && !opened.isClosed) this.#last = result.outputPath;
    // Uses the project as it is now, not the copy, since the edit may have gone on. #answer()
    // follows, so that its note for a cancelled export replaces the one set here.
    this.refresh(buildExportPlan(this.#store.project));
    this.#answer(result, path);
  }

  async #askWhere(): Promise<string | null> {
    this.#state = 'asking';
    try {
      // Looks at the media first, so nobody picks a file for an export that can't run.
      if (!(await exportMediaReady(this.#store, this.#key ?? null))) return null;
      return await this.#export.pick(this.#store, this.#last);
    } catch (error) {
      refuse(this.#key, `${this.#export.feature}: ${(error as Error).message}`);
      return null;
    } finally {
      // Runs on each way out, a refusal included. After a picked path, #press() sets the state to
      // running itself.
      this.#state = 'idle';
    }
  }

  /**
   * Done names the path that the result reports, cancelled the one that was asked for. A failure
   * is told on the key alone and leaves the note from refresh().
   */
  #answer({ status: end, outputPath, elapsedSec, message }: ExportResult, asked: string): void {
    if (end === 'failed') {
      refuse(this.#key, `${this.#export.feature} failed: ${message ?? 'unknown error'}`);
    } else if (end === 'canceled') {
      setText(this.#well.note, this.#export.canceledNote(fileNameOf(asked)));
    } else {
      complete(this.#well.figure, 'fw-flash', 'confirm');
      status(`${this.#export.doneStatus(fileNameOf(outputPath))} in ${formatLength(elapsedSec)}.`);
      showExportComplete([outputPath], message);
    }
  }

  /**
   * Asking isn't busy: no job exists yet that a press could cancel.
   */
  #isBusy(): boolean {
    return this.#state === 'running' || this.#state === 'cancelling';
  }
}
