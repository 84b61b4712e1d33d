/*
 * Lets the user load an OAuth client, sign in to YouTube and sign out again, from one row of the
 * settings. Each action asks the main process and hands the state it gets back to #take(), which
 * stores it, repaints the row and reports it; a failure is refused on the pressed key and leaves
 * the stored state alone. #paint() derives the texts and the visible keys from that state and from
 * the number of sign-ins under way, so it must run after either of them changes.
 */
import './publish.css';
import type { YouTubeState } from '#shared/types/youtube';
import { complete, fw, refuse, status } from '../../faywick/fw';
import { make } from '../../parts/make';
import { ports } from '../../state/ports';
import { buildRow, type SettingsRow } from '../settings/row';
import { endedWords, signedInWords, signInWithBrowser } from './signIn';

const SETUP =
  'For Publish on the Export page. Once: in Google Cloud make a project, turn on the YouTube Data API v3, set up ' +
  'the OAuth consent screen (add yourself as a test user), make an OAuth client of type Desktop app and download ' +
  'its JSON. Load it here, then Sign In.';

/**
 * Added to the help text when the user is signed in and the state says that the sign-in is not
 * encrypted.
 */
const NO_KEY_STORE =
  'This computer has no key store: the sign-in is kept only until Sorvane closes, or, when it comes from a ' +
  'sign-in file written in plain text before, that file is still used.';

/**
 * Stands in the place of the help text for as long as a sign-in is under way.
 */
const TAB_CLOSED =
  'Allow Sorvane in your browser. If you have closed its tab, press Sign In to YouTube again.';

/** Where the user links the program to a channel. */
export class YouTubeRow implements SettingsRow {
  readonly el: HTMLElement;
  readonly #line = make('div', 'youtube-channel');
  readonly #help = make('p');
  readonly #signInKey: HTMLElement | undefined;
  readonly #signOutKey: HTMLElement | undefined;
  /**
   * Null until shown() has had an answer, and again when that request fails; it is painted like an
   * account that was not set up.
   */
  #state: YouTubeState | null = null;
  /** How many sign-ins are under way: for a moment also those whose place a later press has taken. */
  #signIns = 0;

  constructor() {
    const loadKey = fw()?.iconKey({
      icon: 'yt-client',
      name: 'Load OAuth Client...',
      size: 'sm',
      desc:
        'Pick the OAuth client JSON you downloaded from Google Cloud (Credentials > a "Desktop app" client > ' +
        'Download JSON). It stays on this computer.',
      onPress: (key) => void this.#load(key),
    });
    this.#signInKey = fw()?.iconKey({
      icon: 'yt-signin',
      name: 'Sign In to YouTube',
      size: 'sm',
      desc:
        'Opens your browser to sign in with Google and allow Sorvane to upload to your channel. Once; it stays ' +
        'signed in.',
      onPress: (key) => void this.#signIn(key),
    });
    this.#signOutKey = fw()?.iconKey({
      icon: 'yt-signout',
      name: 'Sign Out of YouTube',
      size: 'sm',
      desc: 'Forget the sign-in on this computer and ask Google to drop it.',
      onPress: (key) => void this.#signOut(key),
    });
    const keys = make('div', 'fw-irow', loadKey ?? '', this.#signInKey ?? '', this.#signOutKey ?? '');
    this.el = buildRow({ name: 'YouTube', desc: '' }, this.#line, keys, this.#help);
    this.el.classList.add('account-row');
    // Paints without a state, so the row begins as Not set up, with the keys for signing in and
    // out hidden, until shown() brings the real one.
    this.#paint();
  }

  async shown(): Promise<void> {
    this.#state = await ports.main.youtubeState().catch(() => null);
    this.#paint();
  }

  async #load(key: HTMLElement): Promise<void> {
    try {
      const state = await ports.main.youtubeLoadClient();
      // Without a state in the answer nothing was loaded, and the row stays as it is.
      if (state) this.#take(state, 'OAuth client loaded. Press Sign In to YouTube.', 'confirm');
    } catch (error) {
      refuse(key, `Load OAuth Client: ${(error as Error).message}`);
    }
  }

  async #signIn(key: HTMLElement): Promise<void> {
    // A count and not a flag, because the key can be pressed again during the wait. Two presses
    // make 2; when the first ends with null the count falls to 1 and the row goes on waiting; when
    // the second brings a state it falls to 0 and the account is shown.
    this.#signIns += 1;
    this.#paint();
    let state: YouTubeState | null = null;
    try {
      state = await signInWithBrowser();
    } catch (error) {
      refuse(key, `Sign In: ${(error as Error).message}`);
    }
    // Reached after a failure too, since the catch above does not return. It must come before the
    // painting below, or the row would still show that it waits for the browser.
    this.#signIns -= 1;
    // No state means a failure or a sign-in that another has replaced. The stored state still
    // holds, but the row has to be painted for the lower count.
    if (state) this.#take(state, signedInWords(state), 'confirm');
    else this.#paint();
  }

  async #signOut(key: HTMLElement): Promise<void> {
    try {
      this.#take(await ports.main.youtubeSignOut(), 'Signed out of YouTube on this computer.');
    } catch (error) {
      refuse(key, `Sign Out: ${(error as Error).message}`);
    }
  }

  /**
   * Takes over a state that an action has brought. The message goes to the status line, and
   * signing out passes no sound.
   */
  #take(state: YouTubeState, message: string, sound?: 'confirm'): void {
    this.#state = state;
    this.#paint();
    complete(this.el.querySelector('.setting-row__well'), 'fw-drop', sound);
    status(message);
  }

  #paint(): void {
    // The defaults stand in for a missing state, so that null hides both keys below.
    const { signedIn = false, clientLoaded = false } = this.#state ?? {};
    const isWaiting = this.#signIns > 0;
    this.#line.textContent = isWaiting ? 'Waiting for the browser...' : lineFor(this.#state);
    this.#line.classList.toggle('is-dim', !signedIn && !isWaiting);
    this.#help.textContent = isWaiting ? TAB_CLOSED : helpFor(this.#state);
    // Waiting does not hide this key: a user who has closed the browser tab needs it to start
    // again.
    if (this.#signInKey) this.#signInKey.hidden = !clientLoaded || signedIn;
    if (this.#signOutKey) this.#signOutKey.hidden = !signedIn;
  }
}

/**
 * The client is checked first, as there can be no talk of an account before one is loaded. An
 * ended sign-in is told apart from one that was never made.
 */
function lineFor(state: YouTubeState | null): string {
  if (!state?.clientLoaded) return 'Not set up.';
  if (state.signedIn) return `Signed in: ${state.channelTitle}`;
  return state.isEnded ? 'Sign-in ended by Google.' : 'Client loaded. Not signed in.';
}

/**
 * An ended sign-in gets its own explanation before the general case, which would otherwise show
 * the setup steps to someone who has already done them.
 */
function helpFor(state: YouTubeState | null): string {
  if (state?.isEnded) return endedWords(state.channelTitle);
  if (!state?.signedIn) return SETUP;
  return (
    `Publish (Export page) uploads to ${state.channelTitle} as Private, with the thumbnail, description, tags and ` +
    `captions. You make it public in YouTube Studio.${state.encrypted ? '' : ` ${NO_KEY_STORE}`}`
  );
}
