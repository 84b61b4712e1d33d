/*
 * Takes a picture of the window, then opens a dialog in which the user writes a note and sends it
 * through the main process. One dialog can be open at a time, guarded by a flag in this module
 * that closing resets. Every way out goes through the same close method, which keeps the note for
 * the next opening and has the main process discard what it holds.
 */
import { cleanNote, NO_ADDRESS, noteProblem } from '#shared/feedback/feedbackRules';
import type { FeedbackShot } from '#shared/types/feedback';
import { complete, fw, refuse, status } from '../../faywick/fw';
import { dialogKey, openDialog } from '../../parts/dialogs/dialogShell';
import { swallow } from '../../parts/keyboard';
import { ctrlKey } from '../../state/keyText';
import { ports } from '../../state/ports';
import { buildFeedbackForm, type FeedbackForm } from './feedbackForm';

let isOpen = false;
/** A note that was not sent is there again the next time. */
let unsentNote = '';

/** Lets the user write to the makers, with a picture of the window as it was before the dialog. */
export async function openFeedbackDialog(): Promise<void> {
  if (isOpen) return;
  // Set before the first await, so a second call made while the screenshot is being taken returns
  // at once.
  isOpen = true;
  status('Taking a screenshot for your feedback...');
  const shot = await ports.main
    .feedbackShot()
    .catch(({ message }: Error): FeedbackShot => ({ ok: false, why: `The screenshot failed: ${message}` }));
  // Asked before anybody has written a word.
  const hasAddress = await ports.main.feedbackHasAddress().catch(() => true);
  status('');
  new FeedbackDialog(buildFeedbackForm(shot), hasAddress);
}

class FeedbackDialog {
  readonly #form: FeedbackForm;
  readonly #sendKey: HTMLButtonElement;
  readonly #closeDialog: () => void;
  #isSending = false;
  #isClosed = false;

  constructor(form: FeedbackForm, hasAddress: boolean) {
    this.#form = form;
    this.#sendKey = dialogKey('Send', () => void this.#send(), 'gateway');
    const closeKey = dialogKey('Close', () => this.#close());
    fw()?.attachTip(this.#sendKey, {
      name: 'Send',
      desc: `Send your note anonymously (${ctrlKey()}+Enter).`,
    });
    fw()?.attachTip(closeKey, {
      name: 'Close',
      desc: 'Close without sending. The screenshot is thrown away (Esc).',
    });
    this.#closeDialog = openDialog({
      surface: 'feedback',
      role: 'dialog',
      tone: 'plain',
      icon: 'app-feedback',
      title: 'Send Feedback',
      widthPx: 760,
      body: [form.el],
      keys: [this.#sendKey, closeKey],
      defaultKey: this.#sendKey,
      onKey: (event) => this.#key(event),
    });
    form.note.value = unsentNote;
    form.note.focus();
    if (hasAddress) return;
    form.say(`Nothing can be sent: ${NO_ADDRESS}.`, true);
    // The note and the Send key are both switched off, so the focus moves to Close, which still
    // works.
    for (const control of [form.note, this.#sendKey]) control.disabled = true;
    closeKey.focus();
  }

  #key(event: KeyboardEvent): void {
    const sends = event.key === 'Enter' && (event.ctrlKey || event.metaKey);
    // Ordinary typing is kept from listeners further on, but its default action stays, so letters
    // still reach the note.
    if (!sends && event.key !== 'Escape') {
      event.stopImmediatePropagation();
      return;
    }
    swallow(event);
    // Goes through the key itself, so a disabled Send key also stops the shortcut.
    if (sends) this.#sendKey.click();
    else this.#close();
  }

  async #send(): Promise<void> {
    if (this.#isSending) {
      refuse(this.#sendKey, 'Already sending. One moment.');
      return;
    }
    const { note, say, withShot } = this.#form;
    const problem = noteProblem(note.value);
    if (problem) {
      this.#refuse(problem);
      note.focus();
      return;
    }
    this.#isSending = true;
    say('Sending...');
    // A rejected call is turned into the same shape as a refused one, so both are handled by one
    // branch below.
    const result = await ports.main
      .feedbackSend(cleanNote(note.value), withShot())
      .catch(({ message }: Error) => ({ ok: false as const, why: message }));
    this.#isSending = false;
    // Done before the closed check: closing while sending has saved the note, and a note that did
    // arrive must not come back.
    if (result.ok) unsentNote = '';
    if (this.#isClosed) return;
    if (!result.ok) {
      this.#refuse(`Could not send: ${result.why}. Your note is still here; try again.`);
      return;
    }
    // Emptied first, because closing copies whatever the field holds into the unsent note.
    note.value = '';
    complete(this.#sendKey.closest('.dialog'), 'fw-drop', 'confirm');
    status('Feedback sent. Thank you!');
    this.#close();
  }

  #refuse(problem: string): void {
    this.#form.say(problem, true);
    refuse(this.#sendKey, problem);
  }

  #close(): void {
    // The Close key, Esc and a finished sending can all lead here, but the clean-up runs once for
    // each dialog.
    if (this.#isClosed) return;
    this.#isClosed = true;
    isOpen = false;
    unsentNote = this.#form.note.value;
    this.#closeDialog();
    // A lost main process holds nothing any more.
    ports.main.feedbackDiscard().catch(() => {});
  }
}
