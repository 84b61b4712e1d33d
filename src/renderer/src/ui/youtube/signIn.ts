/*
 * Signs the user in to YouTube by way of the main process and settles whether a publish may go
 * ahead. accountForPublishing() passes on a valid sign-in at once, asks again in a dialog when
 * Google has ended it, and otherwise refuses and gives null. The dialog is wrapped in a promise
 * that settles when the user signs in or cancels, so a caller can simply await the account.
 */
import type { YouTubeState } from '#shared/types/youtube';
import { refuse, status } from '../../faywick/fw';
import { dialogKey, dialogText, openDialog } from '../../parts/dialogs/dialogShell';
import { swallow } from '../../parts/keyboard';
import { type Control, ports } from '../../state/ports';

/** Sends the user to Google with the browser. Null when another sign-in has taken the place of this one. */
export async function signInWithBrowser(): Promise<YouTubeState | null> {
  status('Sign in in your browser and allow Sorvane. Then come back here.');
  return ports.main.youtubeSignIn();
}

export function signedInWords({ channelTitle }: YouTubeState): string {
  return `Signed in to YouTube: ${channelTitle}.`;
}

export function endedWords(channel: string): string {
  return (
    `Google has ended the sign-in to ${channel}. While your OAuth client is in testing, it does so after 7 days. ` +
    'Sign in again to publish.'
  );
}

/** The account when it may publish. One whose sign-in Google has ended can sign in here; other refusals land on the control. */
export async function accountForPublishing(key: Control | null): Promise<YouTubeState | null> {
  const state = await ports.main.youtubeCheck();
  if (state.signedIn) return state;
  // Comes before the refusal below, since an ended sign-in can be renewed on the spot, while the
  // other cases need a visit to Settings.
  if (state.isEnded) return signInAgain(state.channelTitle);
  ports.feedback.refuse(
    key,
    state.clientLoaded
      ? 'Publish: sign in to YouTube in Settings first.'
      : 'Publish: set up YouTube in Settings first (load the OAuth client file, then Sign In).',
  );
  return null;
}

function signInAgain(channel: string): Promise<YouTubeState | null> {
  return new Promise((resolve) => {
    const text = dialogText(endedWords(channel));
    // The one way out of the dialog: it closes first, then settles the promise with the account,
    // or with null for a cancel.
    const answer = (state: YouTubeState | null) => {
      close();
      resolve(state);
    };
    const signIn = async () => {
      text.textContent = 'Waiting for the browser... If you have closed its tab, press Sign In again.';
      try {
        const state = await signInWithBrowser();
        // Null means that a later press has started another sign-in. The dialog must stay open, as
        // that later one will give the answer.
        if (!state) return;
        status(signedInWords(state));
        answer(state);
      } catch (error) {
        // A failure does not settle the promise. The dialog stays open with the reason in it, so
        // the user can press Sign In again or cancel.
        text.textContent = (error as Error).message;
        refuse(signInKey, `Sign In: ${(error as Error).message}`);
      }
    };
    const signInKey = dialogKey('Sign In', () => void signIn(), 'gateway');
    // The callbacks above use close before this line has set it. That works because they run on a
    // key press, when the dialog is already open.
    const close = openDialog({
      role: 'dialog',
      tone: 'plain',
      icon: 'yt-signin',
      title: 'Sign in to YouTube again?',
      body: [text],
      keys: [dialogKey('Cancel', () => answer(null)), signInKey],
      defaultKey: signInKey,
      onKey: (event) => {
        if (event.key !== 'Escape') return;
        swallow(event);
        answer(null);
      },
    });
  });
}
