/*
 * Builds the body of the feedback dialog and hands back the few parts its owner needs: the
 * element, the note field, a way to show a message and a question about the screenshot. The choice
 * between screenshot and note only lives in a local variable that the returned functions share.
 */
import './feedback.css';
import { FEEDBACK_MAX_NOTE, type FeedbackShot } from '#shared/types/feedback';
import { textArea } from '../../parts/dialogs/dialogForm';
import { make } from '../../parts/make';
import { SegSlot } from '../../parts/segSlot';

const WITH_SHOT = [
  {
    value: 'shot',
    icon: 'fb-shot',
    name: 'Send Screenshot',
    desc: 'Send this screenshot of the Sorvane window with your note.',
  },
  {
    value: 'note',
    icon: 'fb-noshot',
    name: 'Note Only',
    desc: 'Leave the screenshot out. Only your note is sent.',
  },
] as const;

/**
 * Taken from the builder's return value, so the type follows when the returned object changes.
 */
export type FeedbackForm = ReturnType<typeof buildFeedbackForm>;

/** The picture of the window on the left, the user's words on the right. */
export function buildFeedbackForm(shot: FeedbackShot) {
  // Without a screenshot no choice is built below, so this stays false.
  let sendsShot = shot.ok;
  const note = textArea('Your note', 8);
  Object.assign(note, {
    placeholder: 'What happened, or what would you like?',
    maxLength: FEEDBACK_MAX_NOTE,
    spellcheck: true,
  });
  const message = make('div', 'feedback-message');
  const say = (text: string, isProblem = false) => {
    message.textContent = text;
    message.classList.toggle('is-problem', isProblem);
  };
  const well = make('div', 'fw-well feedback-shot');
  const left = make('div', 'feedback-column', well);
  if (shot.ok) {
    const picture = make('img');
    Object.assign(picture, { src: shot.dataUrl, alt: 'Screenshot of Sorvane', draggable: false });
    const choice = new SegSlot('Screenshot', WITH_SHOT, (picked) => {
      sendsShot = picked === 'shot';
      picture.classList.toggle('is-left-out', !sendsShot);
    });
    // Matches the starting value above, which is true in this branch.
    choice.show('shot');
    well.append(picture);
    left.append(choice.el);
  } else {
    well.append('No screenshot');
    // Shown as a problem, but the note stays usable.
    say(`${shot.why} Your note can still be sent.`, true);
  }
  const what = make(
    'p',
    'dialog__text',
    'Tell us about a bug, or what you would like Sorvane to do. Sent anonymously: your note, the screenshot and the ' +
      'Sorvane version. No name, email or project files.',
  );
  return {
    el: make('div', 'feedback-form', left, make('div', 'feedback-column', what, note, message)),
    note,
    // A function and not a value, so the sender gets the choice as it stands at that moment.
    withShot: () => sendsShot,
    say,
  };
}
