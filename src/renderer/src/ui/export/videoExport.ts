import { buildExportPlan } from '#shared/export/exportPlan';
import type { ExportProgress, ExportResult } from '#shared/types/exportJob';
import type { Project } from '#shared/types/project';
import type { PublishTextResult } from '#shared/types/publish';
import type { PlaybackClock } from '../../playback/playbackClock';
import { exportMediaReady } from '../../project/missingMedia';
import { writePublishText } from '../../project/writePublishText';
import { copyOf } from '../../state/copyOf';
import { resetOnLoad } from '../../state/loadResets';
import { type Control, ports } from '../../state/ports';
import type { ProjectStore } from '../../state/projectStore';
import { burnCaptionsOn } from './captionBurn';
import { currentDestination, noteWritten, pickDestination } from './destination';
import { type AskedExport, cancelExportJob, runExportJob } from './exportJob';
import { exportLoudnessLufs } from './exportWords';

/** What the user has asked for, and reads before a refusal. */
export type Feature = 'Export' | 'Publish';

/** Where the user follows the export. */
export interface ExportScreen {
  /** Starts the export; refusals land on it. */
  readonly key: Control;
  readonly crf: number;
  /** The destination or the written video has changed. */
  refresh(): void;
  begin(path: string, lengthSec: number, forPublishing: boolean): void;
  progress(progress: ExportProgress, path: string): void;
  /** Says how far the window is with pictures of its own. */
  drawing(words: string): void;
  /** `texts` are being written beside the video; null when there is nothing to write them from. */
  end(result: ExportResult, forPublishing: boolean, texts: Promise<PublishTextResult | null> | null): void;
}

/** The edit as it was when the export was asked for: everything that is written comes from this copy. */
interface Edit {
  readonly project: Project;
  readonly lengthSec: number;
  /** A video without them is another one. */
  readonly hasBurnedCaptions: boolean;
  readonly settings: Omit<AskedExport, 'outputPath'>;
}

interface WrittenVideo {
  readonly path: string;
  /** The edit that it shows, as text. */
  readonly editText: string;
}

/** Writes the edit's video: for the user, or for whatever publishes it. */
export class VideoExport {
  readonly #store: ProjectStore;
  readonly #clock: PlaybackClock;
  readonly #screen: ExportScreen;
  #state: 'idle' | 'asking' | 'running' = 'idle';
  #written: WrittenVideo | null = null;
  /** The texts beside the last video: whoever publishes it waits for them. */
  #texts: Promise<unknown> | null = null;

  constructor(store: ProjectStore, clock: PlaybackClock, screen: ExportScreen) {
    this.#store = store;
    this.#clock = clock;
    this.#screen = screen;
    resetOnLoad(() => {
      this.#written = null;
    });
  }

  get isRunning(): boolean {
    return this.#state === 'running';
  }

  get writtenPath(): string | null {
    return this.#written?.path ?? null;
  }

  cancel(): void {
    cancelExportJob();
  }

  /** Asks where the video goes; true when that is settled. */
  async choose(): Promise<boolean> {
    if (this.isRunning) this.#refuse('Exporting. Press Cancel to stop it before choosing another file.');
    if (this.#state !== 'idle') return false;
    this.#state = 'asking';
    let path: string | null = null;
    try {
      path = await pickDestination(this.#store);
    } catch (error) {
      this.#refuse(`Export: ${(error as Error).message}`);
    }
    this.#state = 'idle';
    if (path === null) return false;
    this.#written = null;
    this.#screen.refresh();
    return true;
  }

  async start(): Promise<void> {
    if (this.#state !== 'idle') return;
    const edit = this.#takeEdit();
    if (await this.#canWrite(edit, 'Export')) await this.#write(edit, false);
  }

  /** A video of the edit as it is now: the last one written if it still shows that, else a new one. */
  async forPublishing(feature: Feature = 'Publish'): Promise<string | null> {
    if (this.isRunning) this.#refuse(`${feature}: an export is running. Wait for it, or cancel it.`);
    if (this.#state !== 'idle') return null;
    const edit = this.#takeEdit();
    const written = this.#written;
    if (written?.editText === JSON.stringify(edit) && (await isThere(written.path))) {
      await this.#texts;
      return written.path;
    }
    return (await this.#canWrite(edit, feature)) ? this.#write(edit, true) : null;
  }

  #takeEdit(): Edit {
    const project = copyOf(this.#store.project);
    return {
      project,
      lengthSec: buildExportPlan(project).durationSec,
      hasBurnedCaptions: burnCaptionsOn(),
      settings: { crf: this.#screen.crf, loudnessLufs: exportLoudnessLufs() },
    };
  }

  async #canWrite({ lengthSec }: Edit, feature: Feature): Promise<boolean> {
    if (lengthSec > 0) return exportMediaReady(this.#store, this.#screen.key);
    this.#refuse(`${feature}: the timeline is empty. Put a clip on it first.`);
    return false;
  }

  /** Answers the path of the video, or null when this project has none now. */
  async #write(edit: Edit, forPublishing: boolean): Promise<string | null> {
    const { opened } = this.#store;
    if (currentDestination() === null) await this.choose();
    const path = currentDestination();
    if (path === null || this.#state !== 'idle') return null;

    this.#clock.pause();
    this.#state = 'running';
    this.#written = null;
    this.#screen.begin(path, edit.lengthSec, forPublishing);
    const result = await runExportJob(
      edit.project,
      { ...edit.settings, outputPath: path },
      (progress) => this.#screen.progress(progress, path),
      (words) => this.#screen.drawing(words),
    );
    const { status, outputPath } = result;
    const isWritten = status === 'done';
    const nextPath = isWritten ? await ports.main.nextExportPath(outputPath).catch(() => outputPath) : '';
    this.#state = 'idle';
    // Another project that was opened meanwhile has nothing to do with this video.
    if (isWritten && !opened.isClosed) {
      noteWritten(outputPath, nextPath);
      this.#written = { path: outputPath, editText: JSON.stringify(edit) };
    }
    const hasWords = Boolean(result.captionsPath) || edit.project.markers.length > 0;
    const texts = isWritten && hasWords ? writePublishText(edit.project, outputPath) : null;
    this.#texts = texts;
    this.#screen.end(result, forPublishing, texts);
    if (forPublishing) await texts;
    return isWritten && !opened.isClosed ? outputPath : null;
  }

  #refuse(message: string): void {
    ports.feedback.refuse(this.#screen.key, message);
  }
}

async function isThere(path: string): Promise<boolean> {
  const missing = await ports.main.mediaMissing([path]).catch(() => [path]);
  return missing.length === 0;
}
