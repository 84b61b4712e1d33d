/*
 * Flips the preview's caption choice, notifies the store so that views hear of it, and reports the
 * result in the status line.
 */
import { captionsShown, setAppChoice } from './appSettingsStore';
import { ports } from './ports';
import type { ProjectStore } from './projectStore';

export function toggleCaptionsShown(store: ProjectStore): void {
  if (!setAppChoice('previewCaptions', captionsShown() ? 'hide' : 'show')) return;
  store.notifyWindow();
  const { feedback } = ports;
  feedback.complete(feedback.uiEl('captionsVisible'), 'fw-pop');
  // Asks again after the flip, so the words tell the new state.
  feedback.status(
    captionsShown()
      ? 'Captions shown in the preview.'
      : 'Captions hidden in the preview. They are kept on the timeline and still exported as .srt.',
  );
}
