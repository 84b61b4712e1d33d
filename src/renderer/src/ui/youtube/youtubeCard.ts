/*
 * Shows the channel and the state of the last publish on a card, with keys to publish and to open
 * the result in YouTube Studio. Building the card also hands the publish flow its source for the
 * video and thumbnail, without which publishToYouTube() returns at once. The card keeps no state
 * of its own: refresh() reads the account from the main process and the outcome from
 * lastPublish(), and runs again each time the flow tells its listeners.
 */
import { keysFor } from '#shared/actions/hotkeys';
import type { YouTubeState } from '#shared/types/youtube';
import { sentences } from '#shared/words';
import { fw } from '../../faywick/fw';
import { registerUi } from '../../faywick/uiRegistry';
import { countOnce } from '../../parts/countOnce';
import { bezel, make } from '../../parts/make';
import { ports } from '../../state/ports';
import type { ProjectStore } from '../../state/projectStore';
import type { ExportCard } from '../export/exportCard';
import { openStudioPage } from './publishDialog';
import {
  lastPublish,
  onPublishChange,
  type PublishSource,
  publishToYouTube,
  setPublishSource,
} from './publishFlow';

/** The channel, and what the last publish has come to. */
export class ExportYouTubeCard implements ExportCard {
  readonly label = 'YouTube';
  readonly el: HTMLElement;
  readonly #channel = make('div', 'youtube-channel');
  readonly #note = make('div', 'export-note');
  readonly #studioKey: HTMLElement | undefined;

  constructor(store: ProjectStore, source: PublishSource) {
    const publishKey = fw()?.iconKey({
      icon: 'yt-publish',
      name: 'Publish to YouTube...',
      size: 'sm',
      keys: keysFor('project.publish', ports.main.platform),
      desc:
        'Export the edit (if it changed since the last export), make the thumbnail, then check the title, ' +
        'description and tags and upload it as Private with its captions. You make it public in YouTube Studio.',
      // The promise can be dropped here, because publishToYouTube() catches its own errors and
      // shows them on the pressed key.
      onPress: (key) => void publishToYouTube(store, key),
    });
    this.#studioKey = fw()?.iconKey({
      icon: 'yt-studio',
      name: 'Open in YouTube Studio',
      size: 'sm',
      onPress: () => this.openStudio(),
      desc: 'Open the last uploaded video in YouTube Studio, to check it and make it public.',
    });
    if (publishKey) registerUi('publish', countOnce(publishKey));
    this.el = make(
      'div',
      'export-group',
      bezel('', make('div', 'fw-well export-card', this.#channel, this.#note)),
      make('div', 'fw-irow', publishKey ?? '', this.#studioKey ?? ''),
    );
    setPublishSource(source);
    onPublishChange(() => this.refresh());
    // Not awaited, so the card stands with empty lines until the main process has answered.
    this.refresh();
  }

  async refresh(): Promise<void> {
    // A failed request counts as no state: the card then reads Not signed in instead of throwing,
    // which matters as callers do not await this.
    const state = await ports.main.youtubeState().catch(() => null);
    const isSignedIn = state?.signedIn === true;
    this.#channel.textContent = isSignedIn ? state.channelTitle : 'Not signed in';
    this.#channel.classList.toggle('is-dim', !isSignedIn);
    this.#note.textContent = noteFor(state);
    // Shown once a publish in this run has left a Studio address. The outcome is held in memory,
    // so the key is hidden again after a restart.
    if (this.#studioKey) this.#studioKey.hidden = !lastPublish()?.studioUrl;
  }

  openStudio(): void {
    // Read at the press and not stored, so the key opens the video of the latest outcome.
    const url = lastPublish()?.studioUrl;
    if (url) void openStudioPage(url, this.#studioKey ?? null);
  }
}

/**
 * The order of the cases decides. A finished upload comes first, so its notes stay readable even
 * if the sign-in has ended since; then comes an ended sign-in, then the plain hints.
 */
function noteFor(state: YouTubeState | null): string {
  const last = lastPublish();
  if (last?.status === 'done') {
    return last.notes.length > 0
      ? sentences('Uploaded (private), with notes:', ...last.notes)
      : 'Uploaded (private). Make it public in Studio.';
  }
  if (state?.isEnded) return 'Google has ended the sign-in. Publish asks you to sign in again.';
  return state?.signedIn
    ? 'Exports, makes the thumbnail, then asks before uploading.'
    : 'Set up in Settings > YouTube, then Publish uploads as Private.';
}
