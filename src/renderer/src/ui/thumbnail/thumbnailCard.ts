/*
 * Holds the captured frames, an optional hint and at most one current thumbnail, which is either
 * made by the image model through the main process or picked from disk. Both press() and
 * makeForPublish() end in run(), which does the job and shows its progress; they differ in how
 * they check the needs and choose the path. The current thumbnail lives in #last and changes only
 * through #show, which also refreshes the texts. A new frame or a loaded project empties it, and
 * #isRunning keeps a second job and changes to the frames out while one runs.
 */
import './thumbnail.css';
import { toMediaUrl } from '#desktop/page/mediaUrl';
import { toSrt } from '#shared/captions/writeSrt';
import { fileNameOf, folderOf } from '#shared/paths';
import { resolveThumbnailAspect, thumbnailPathFor } from '#shared/thumbnail/pictureFile';
import type { ThumbnailAspect, ThumbnailResult } from '#shared/types/thumbnail';
import { plural } from '#shared/words';
import { complete, fw, refuse, status } from '../../faywick/fw';
import { showDestructiveConfirm } from '../../parts/dialogs/confirm';
import { textField } from '../../parts/dialogs/dialogForm';
import { showExportComplete } from '../../parts/dialogs/exportComplete';
import { make, setText } from '../../parts/make';
import { appChoice } from '../../state/appSettingsStore';
import { resetOnLoad } from '../../state/loadResets';
import { ports } from '../../state/ports';
import type { ProjectStore } from '../../state/projectStore';
import { outputStem } from '../export/destination';
import type { ExportCard } from '../export/exportCard';
import { ExportWell } from '../export/exportWell';
import { formatLength } from '../export/exportWords';
import { keepKeysInField } from './fieldKeys';
import { openThumbnailConsole } from './thumbnailConsole';
import { buildThumbnailKeys } from './thumbnailKeys';
import { ThumbnailShots } from './thumbnailShots';

/** The picture that publishing sends along. */
export interface ThumbnailForPublish {
  /** Null lets YouTube pick a frame. */
  readonly path: string | null;
  /**
   * Says where the picture came from, or why there is none.
   */
  readonly note: string;
}

interface Thumbnail {
  readonly path: string;
  /** Picked by the user, not made here. */
  readonly isOwn: boolean;
}

/** Frames of the edit, and the thumbnail that is made from them or picked. */
export class ExportThumbnailCard implements ExportCard {
  readonly label = 'Thumbnail';
  readonly el: HTMLElement;
  readonly #store: ProjectStore;
  readonly #shots: ThumbnailShots;
  readonly #well = new ExportWell([]);
  readonly #direction = textField('Hook or direction', '', 'Hook or direction (optional)');
  readonly #picture = make('img', 'thumbnail-picture');
  /**
   * This runs before the constructor's body has set #store and #shots, so the builder may keep the
   * card for later presses but must not call it yet.
   */
  readonly #keys = buildThumbnailKeys(this);
  #last: Thumbnail | null = null;
  #isRunning = false;

  constructor(store: ProjectStore) {
    this.#store = store;
    this.#shots = new ThumbnailShots(store);
    this.#direction.spellcheck = true;
    keepKeysInField(this.#direction, () => this.#direction.blur());
    this.#picture.alt = 'Thumbnail';
    fw()?.attachTip(this.#picture, { name: 'Thumbnail', desc: 'Double-click to show it in its folder.' });
    this.#picture.addEventListener('dblclick', () => this.#reveal());
    // Without fw() there are no keys; the undefined ones are left out of the row.
    const keys = Object.values(this.#keys).filter((key) => key !== undefined);
    this.el = make(
      'div',
      'export-group',
      this.#well.el,
      this.#direction,
      make('div', 'fw-irow thumbnail-keys', ...keys),
      this.#picture,
    );
    resetOnLoad(() => this.#show(null));
    this.#show(null);
  }

  refresh(): void {
    const { figure, unit, note } = this.#well;
    const { length } = this.#shots.paths;
    figure.textContent = String(length);
    unit.textContent = length === 1 ? 'shot' : 'shots';
    if (this.#keys.clear) this.#keys.clear.hidden = length === 0;
    // While a job runs the note belongs to its seconds counter, so only the count and the Clear
    // key are brought up to date.
    if (!this.#isRunning) setText(note, this.#restingNote());
  }

  aspect(): ThumbnailAspect {
    return resolveThumbnailAspect(appChoice('thumbnailFormat'), this.#store.project.canvas);
  }

  async snapshot(): Promise<void> {
    // The running check comes first, so no frame is captured during a job. A falsy answer from add
    // leaves the current thumbnail in place.
    if (!this.#isRunning && (await this.#shots.add(this.#keys.snapshot))) this.#showShot();
  }

  async useOwn(): Promise<void> {
    if (this.#isRunning) return;
    // The project is remembered before the dialog opens. A job may start or the project may close
    // while it is open, so both are looked at again after the wait.
    const { opened } = this.#store;
    try {
      const [path] = await ports.main.pickImageFiles();
      if (path === undefined || this.#isRunning || opened.isClosed) return;
      this.#show({ path, isOwn: true });
      complete(this.#well.figure, 'fw-flash', 'confirm');
      status(`Thumbnail: ${fileNameOf(path)}. Publish to YouTube will use it.`);
    } catch (error) {
      refuse(this.#keys.own, `Use My Own Thumbnail: ${(error as Error).message}`);
    }
  }

  clear(): void {
    const { length } = this.#shots.paths;
    // The running job has its own copy of the paths, but the list stays as it is until the job
    // ends.
    if (this.#isRunning || length === 0) return;
    const screenshots = plural(length, 'screenshot');
    showDestructiveConfirm({
      icon: 'thumb-shots-clear',
      question: `Clear ${screenshots}\nfrom the thumbnail?`,
      info: 'They are taken off this list; the picture files stay on disk.',
      destructiveLabel: 'Clear',
      onConfirm: () => {
        this.#shots.clear();
        this.refresh();
        complete(this.#well.figure, 'fw-flash');
        status(`Cleared ${screenshots} from the thumbnail.`);
      },
    });
  }

  /** Makes a thumbnail, or stops the one that is being made. */
  async press(): Promise<void> {
    if (this.#isRunning) {
      setText(this.#well.note, 'Cancelling...');
      // A lost main process ends the job by itself.
      ports.main.thumbnailCancel().catch(() => {});
      return;
    }
    try {
      // The needs are checked before the save dialog, so nobody picks a file name for a job that
      // can't start.
      const problem = await this.#problem();
      if (problem !== null) {
        refuse(this.#keys.make, `Make Thumbnail: ${problem}`);
        return;
      }
      const { opened } = this.#store;
      const path = await ports.main.pickThumbnailPath(defaultThumbPath(this.#store, this.#madePath()));
      if (path === null || this.#isRunning || opened.isClosed) return;
      // The captions are read after the dialog, so they are those of the moment the job starts.
      const result = await this.run(path, toSrt(this.#store.captions()));
      // Only the key's own way ends in this dialog; publishing calls run() directly and goes on
      // without it.
      if (result.status === 'done') showExportComplete([result.outputPath], elsewhereNote(result, path));
    } catch (error) {
      refuse(this.#keys.make, `Make Thumbnail: ${(error as Error).message}`);
    }
  }

  async run(path: string, srtText: string): Promise<ThumbnailResult> {
    const { opened } = this.#store;
    const { note, figure } = this.#well;
    // Set before the first wait, so a press from now on cancels instead of starting another job.
    this.#isRunning = true;
    const stopTicking = everySecond((sec) => {
      setText(note, `Nano Banana is drawing... ${sec} s. Press again to cancel.`);
    });
    // A rejected call is turned into a failed result. The lines after it therefore run for a
    // rejection too, and the counter and #isRunning don't stay on.
    const result = await ports.main
      .thumbnailMake({
        srtText,
        shotPaths: [...this.#shots.paths],
        aspect: this.aspect(),
        notes: this.#direction.value,
        outputPath: path,
      })
      .catch(
        ({ message }: Error) => ({ status: 'failed', outputPath: path, elapsedSec: 0, message }) as const,
      );
    stopTicking();
    // This must come before #show and refresh below, which write the resting note only when
    // nothing runs.
    this.#isRunning = false;

    const { status: end, outputPath, message = 'unknown error' } = result;
    // Another project that was opened meanwhile has nothing to do with it.
    if (end === 'done' && !opened.isClosed) this.#show({ path: outputPath, isOwn: false });
    else this.refresh();
    if (end === 'done') {
      complete(figure, 'fw-flash', 'confirm');
      // A file name alone would mislead when the picture landed in another folder, so the whole
      // path is told then.
      const name = elsewhereNote(result, path) ? outputPath : fileNameOf(outputPath);
      status(`Thumbnail saved as ${name} in ${formatLength(result.elapsedSec)}.`);
    } else if (end === 'canceled') {
      // Written after the refresh above, which would replace it with the resting note.
      setText(note, `Cancelled. ${fileNameOf(path)} was not written.`);
    } else {
      refuse(this.#keys.make, `Make Thumbnail failed: ${message} (details in the Thumbnail Console)`);
      void openThumbnailConsole();
    }
    return result;
  }

  /** The thumbnail for a video that is about to be uploaded: the one at hand, or a new one. */
  async makeForPublish(videoPath: string): Promise<ThumbnailForPublish> {
    // A thumbnail at hand settles it before key, captions or frames are looked at, so a picture of
    // the user's own needs none of them.
    if (this.#last) {
      const { path, isOwn } = this.#last;
      const origin = isOwn ? 'your own picture' : 'made in the Thumbnail column';
      return { path, note: `${fileNameOf(path)} (${origin}).` };
    }
    if (this.#isRunning) {
      return { path: null, note: 'A thumbnail is being made: none this time; YouTube picks a frame.' };
    }
    const none = (why: string) => ({ path: null, note: `None: ${why}, so YouTube picks a frame.` });
    // A failed query counts as no key here: publishing gets a note instead of an error. In
    // #problem the same failure is passed on to press(), which shows it.
    const key = await ports.main.nanoBananaKeyState().catch(() => null);
    if (!key?.saved) return none('no Nano Banana key in Settings');
    const captions = this.#store.captions();
    if (captions.length === 0) return none('the edit has no captions to brief Nano Banana');
    if (this.#shots.paths.length === 0) {
      // With no frames picked, one is captured for the user; if that fails, the job isn't started.
      if (!(await this.#shots.addFromInside(this.#keys.snapshot))) return none('no frame could be captured');
      this.#showShot();
    }
    const { status: end, outputPath, message } = await this.run(thumbnailPathFor(videoPath), toSrt(captions));
    if (end === 'done') {
      return { path: outputPath, note: `${fileNameOf(outputPath)}, made by Nano Banana just now.` };
    }
    return none(`Make Thumbnail failed (${end === 'canceled' ? 'cancelled' : (message ?? 'unknown error')})`);
  }

  /** What a new thumbnail still lacks. */
  async #problem(): Promise<string | null> {
    if (!(await ports.main.nanoBananaKeyState()).saved) {
      return 'no Nano Banana API key yet. Paste one in Settings and press Save Key.';
    }
    if (this.#shots.paths.length === 0) return 'snapshot at least one frame first (the camera key).';
    return this.#store.captions().length === 0
      ? 'the edit has no captions. Make them on a media file, or import an .srt and double-click it.'
      : null;
  }

  #restingNote(): string {
    if (this.#last) {
      const name = fileNameOf(this.#last.path);
      return this.#last.isOwn ? `Your picture: ${name}. Publish uses it.` : `Saved as ${name}.`;
    }
    const { paths } = this.#shots;
    // The note names the first thing still lacking: frames, then captions. With both there it
    // lists the files, the caption count and the shape.
    if (paths.length === 0) return 'Move the playhead to a good frame and press the camera.';
    const lines = this.#store.captions().length;
    if (lines === 0) return 'No captions yet: make them on a media file or import an .srt.';
    const shape = this.aspect() === '9:16' ? 'tall 9:16' : 'wide 16:9';
    return `${paths.map(fileNameOf).join(', ')}. ${plural(lines, 'caption line')}, ${shape}.`;
  }

  /** The user's own picture is never offered as a name. */
  #madePath(): string | null {
    // The last made path is offered again in the save dialog; null leads to a name built from the
    // export's stem.
    return this.#last && !this.#last.isOwn ? this.#last.path : null;
  }

  /** The thumbnail at hand doesn't show the new frame: publishing makes another. */
  #showShot(): void {
    this.#show(null);
    complete(this.#well.figure, 'fw-flash');
  }

  #show(thumbnail: Thumbnail | null): void {
    this.#last = thumbnail;
    this.#picture.hidden = thumbnail === null;
    // A file that was made anew shows anew.
    if (thumbnail) this.#picture.src = `${toMediaUrl(thumbnail.path)}?v=${Date.now()}`;
    this.refresh();
  }

  #reveal(): void {
    if (!this.#last) return;
    ports.main
      .revealFile(this.#last.path)
      .catch((error: Error) => refuse(this.#picture, `Show in Folder: ${error.message}`));
  }
}

/** What the save dialog suggests; the main process moves it on to a free name. */
function defaultThumbPath(store: ProjectStore, last: string | null): string {
  return last ?? `${outputStem(store)}.thumbnail.png`;
}

/** Says where the picture is when it could not be written where it was wanted. */
function elsewhereNote({ outputPath }: ThumbnailResult, asked: string): string {
  // Only folders are compared, so a picture that got another name in the folder asked for yields
  // an empty note, which run() reads as "not elsewhere".
  return folderOf(outputPath) === folderOf(asked)
    ? ''
    : `It could not be written to ${folderOf(asked)}, so it is kept here.`;
}

/** Tells the seconds since now, until the answer is called. */
function everySecond(tell: (sec: number) => void): () => void {
  const startMs = performance.now();
  // Counted from the start time, not by adding up ticks, so late ticks don't make it lag; 2.7
  // seconds show as 2.
  const tick = () => tell(Math.floor((performance.now() - startMs) / 1000));
  // The first call comes at once with 0, as the interval fires only after a second.
  tick();
  const ticker = setInterval(tick, 1000);
  return () => clearInterval(ticker);
}
