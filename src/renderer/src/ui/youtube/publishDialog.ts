/*
 * Leads the user from checking a video's details through the upload to its result, all in one
 * dialog. #stage holds where it stands: the form is open in 'review', locked in 'upload', and
 * #finish moves on to 'result' if the video is up or back to 'review' if not. Both keys change
 * their meaning with the stage, so their handlers ask it first. Two variables outlive a dialog:
 * closeOpen lets the next one close it, and draft carries unsent values over.
 */
import { fileNameOf } from '#shared/paths';
import {
  notUploaded,
  type PublishJob,
  type PublishOutcome,
  YOUTUBE_CATEGORY_PEOPLE_BLOGS,
} from '#shared/types/youtube';
import { outcomeWords, progressWords } from '#shared/youtube/publishReview';
import { clearStatus, complete, refuse, status } from '../../faywick/fw';
import { dialogKey, dialogText, openDialog } from '../../parts/dialogs/dialogShell';
import { swallow } from '../../parts/keyboard';
import { ask } from '../../project/ask';
import { askBeforeLeaving } from '../../project/unfinishedWork';
import { ports } from '../../state/ports';
import { ExportProgressView } from '../export/progressView';
import { PublishForm, type PublishMaterial, type PublishValues } from './publishForm';
import { accountForPublishing } from './signIn';

export interface PublishDialogInput extends PublishMaterial {
  /** The channel's title. */
  readonly channel: string;
  /**
   * Called at the end of each attempt, so it can come more than once when the user tries again
   * after a failure or a stop.
   */
  readonly onDone: (outcome: PublishOutcome) => void;
  /** What an earlier run has left undone: it goes on at once. */
  readonly unfinished?: PublishJob;
}

/**
 * Closes the dialog that is open now; undefined when there is none.
 */
let closeOpen: (() => void) | undefined;

/** What the user wrote for a video that was not uploaded, for the next time: the way may lead through the settings. */
let draft: { readonly textsBefore: string; readonly values: PublishValues } | null = null;

/** What was written anew beside the video meanwhile counts more than a draft. */
function textsBefore({ videoPath, files }: PublishDialogInput): string {
  // One string stands for the video and its files, so a plain comparison tells whether a draft
  // still fits. A changed path or file entry gives another string, and the draft is passed over.
  return JSON.stringify([videoPath, files]);
}

/** Lets the user check what goes to YouTube, sends it, and tells how that went. */
export function openPublishDialog(input: PublishDialogInput): void {
  // The old dialog has to close before the new one is made: its close() stores the draft that the
  // new constructor reads, and it also clears closeOpen, which is set again just below.
  closeOpen?.();
  const dialog = new PublishDialog(input);
  closeOpen = () => dialog.close();
}

class PublishDialog {
  readonly #input: PublishDialogInput;
  readonly #form: PublishForm;
  readonly #progress = new ExportProgressView();
  readonly #message = dialogText('', 'publish-message');
  readonly #mainKey: HTMLButtonElement;
  readonly #otherKey: HTMLButtonElement;
  readonly #closeDialog: () => void;
  #stage: 'review' | 'upload' | 'result' = 'review';
  #isStopped = false;
  #studioUrl: string | null = null;

  constructor(input: PublishDialogInput) {
    const { videoPath, channel } = input;
    this.#input = input;
    this.#form = new PublishForm(input);
    if (draft?.textsBefore === textsBefore(input)) this.#form.write(draft.values);
    this.#mainKey = dialogKey('Upload as Private', () => void this.#pressMain(), 'gateway');
    this.#otherKey = dialogKey('Cancel', () => this.#pressOther());
    this.#progress.el.hidden = true;
    this.#message.hidden = true;
    this.#closeDialog = openDialog({
      surface: 'publish',
      role: 'dialog',
      tone: 'plain',
      icon: 'yt-publish',
      widthPx: 680,
      title: 'Publish to YouTube',
      body: [
        dialogText(
          `${fileNameOf(videoPath)} to ${channel}, as Private. You make it public in YouTube Studio.`,
          'publish-what',
        ),
        this.#form.el,
        this.#progress.el,
        this.#message,
      ],
      keys: [this.#mainKey, this.#otherKey],
      defaultKey: this.#mainKey,
      onKey: (event) => {
        if (event.key !== 'Escape') return;
        swallow(event);
        // Escape is swallowed at every stage, but during an upload it does nothing more, so a
        // stray press cannot take the dialog away from a running upload.
        if (this.#stage !== 'upload') this.close();
      },
    });
    this.#form.focus();
    const { unfinished } = input;
    if (!unfinished) return;
    // Written after any draft, so the values of the unfinished job win. The job holds a path for
    // the captions where the form wants a yes or no, hence the comparison with null.
    this.#form.write({ ...unfinished, captions: unfinished.captionsPath !== null });
    // Takes the same way as a press on the key, with the same check for a title.
    void this.#pressMain();
  }

  /**
   * In 'review' the form's values are kept as a draft. From any other stage the draft is cleared,
   * so the next dialog starts from its own input.
   */
  close(): void {
    closeOpen = undefined;
    const isUnsent = this.#stage === 'review';
    draft = isUnsent ? { textsBefore: textsBefore(this.#input), values: this.#form.values() } : null;
    if (isUnsent) clearStatus();
    this.#closeDialog();
  }

  async #pressMain(): Promise<void> {
    if (this.#stage === 'result') {
      if (this.#studioUrl !== null) await openStudioPage(this.#studioUrl, this.#mainKey);
      return;
    }
    // Read once, before anything is awaited: the question on leaving, the upload and the closing
    // words all use the same values.
    const values = this.#form.values();
    if (values.title === '') {
      refuse(this.#mainKey, 'Publish: the video needs a title.');
      return;
    }
    // The question on leaving stands only while the upload runs. #upload turns a failed sign-in or
    // upload into an outcome and does not throw it, so stopAsking() is reached then too.
    const stopAsking = askBeforeLeaving(() => mayStop(values.title));
    const outcome = await this.#upload(values);
    stopAsking();
    this.#finish(outcome, values.title);
  }

  #pressOther(): void {
    if (this.#stage !== 'upload') {
      this.close();
      return;
    }
    // The flag is needed besides the cancel call: while the account is still being fetched, the
    // upload has not been asked for yet, and #upload checks the flag before it asks.
    this.#isStopped = true;
    this.#otherKey.textContent = 'Stopping...';
    // A lost main process ends the upload by itself.
    ports.main.youtubeCancel().catch(() => {});
  }

  async #upload(values: PublishValues): Promise<PublishOutcome> {
    const { videoPath, files } = this.#input;
    const { title, description, tags, madeForKids, thumbnailPath, captionsLanguage } = values;
    this.#stage = 'upload';
    this.#isStopped = false;
    clearStatus();
    // Has to come before the progress is unhidden, because it fixes the height the dialog has at
    // this moment.
    this.#holdHeight();
    this.#form.setEnabled(false);
    this.#progress.el.hidden = false;
    this.#progress.show(0, 'Starting the upload...');
    this.#mainKey.hidden = true;
    this.#showOtherKey('Stop');
    // Set up before the upload is asked for, so that its first progress is not missed. The finally
    // block ends it on each way out.
    const stopListening = ports.main.onYouTubeProgress((progress) =>
      this.#progress.show(progress.fraction, progressWords(progress)),
    );
    try {
      const account = await accountForPublishing(this.#mainKey);
      // Without an account, or with Stop pressed meanwhile, the attempt ends as canceled before
      // the upload is asked for.
      if (!account || this.#isStopped) return notUploaded('canceled');
      return await ports.main.youtubePublish({
        videoPath,
        title,
        description,
        tags,
        madeForKids,
        thumbnailPath,
        captionsLanguage,
        categoryId: YOUTUBE_CATEGORY_PEOPLE_BLOGS,
        captionsPath: values.captions ? files.captionsPath : null,
      });
    } catch (error) {
      return notUploaded('failed', (error as Error).message);
    } finally {
      stopListening();
    }
  }

  /** The form makes room for what is told under it, or the dialog would jump up under the pointer. */
  #holdHeight(): void {
    const dialog = this.#form.el.closest<HTMLElement>('.dialog');
    if (dialog) dialog.style.height = `${dialog.offsetHeight}px`;
  }

  /** A video that is up can only be looked at; anything else may be tried again. */
  #finish(outcome: PublishOutcome, title: string): void {
    const { status: end, message = 'unknown error', studioUrl } = outcome;
    // An address in YouTube Studio counts as up even if the outcome is 'failed' or 'canceled'.
    // With 'failed' and an address the stage becomes 'result': the form stays locked and the main
    // key opens the page, so the same video is not sent a second time.
    const isUp = studioUrl !== null || end === 'done';
    this.#stage = isUp ? 'result' : 'review';
    this.#studioUrl = studioUrl;
    this.#message.hidden = false;
    this.#message.textContent = outcomeWords(outcome, this.#input.channel);
    const words = { done: 'Uploaded.', canceled: 'Stopped.', failed: 'Failed.' };
    this.#progress.finish(words[end], end === 'done');
    this.#form.setEnabled(!isUp);
    this.#mainKey.textContent = isUp ? 'Open in YouTube Studio' : 'Upload as Private';
    // A finished upload without an address leaves nothing to open, so only Close remains.
    this.#mainKey.hidden = isUp && studioUrl === null;
    this.#showOtherKey(isUp ? 'Close' : 'Cancel');
    if (end === 'done') {
      complete(this.#mainKey.closest('.dialog'), 'fw-drop', 'confirm');
      status(`Uploaded to YouTube as Private: ${title}`);
    } else if (end === 'failed') refuse(this.#mainKey, `Publish failed: ${message}`);
    this.#input.onDone(outcome);
  }

  #showOtherKey(label: 'Stop' | 'Close' | 'Cancel'): void {
    this.#otherKey.textContent = label;
    this.#otherKey.classList.toggle('fw-key--danger', label === 'Stop');
  }
}

/** The upload ends with the window; the next start offers to go on. */
async function mayStop(title: string): Promise<boolean> {
  const answer = await ask({
    icon: 'yt-publish',
    question: `Stop the upload of\n${title}?`,
    info: 'It ends with the window. At the next start Sorvane offers to go on where it was.',
    destructiveLabel: 'Stop And Close',
    cancelLabel: 'Keep Uploading',
  });
  // Anything but the destructive answer counts as a no.
  return answer === 'destructive';
}

/** Refusals land on the control. */
export async function openStudioPage(url: string, key: HTMLElement | null): Promise<void> {
  // A failure is told on the key and goes no further, so callers can await this without a catch of
  // their own.
  await ports.main
    .youtubeOpen(url)
    .catch((error: Error) => refuse(key, `Open in YouTube Studio: ${error.message}`));
}
