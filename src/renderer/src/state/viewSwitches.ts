/*
 * Flips three settings of what the window shows: captions in the preview, the look of sound clips
 * and the width of the media bin. Each switch stores the opposite of the present value, then has
 * the store notify the window, and gives feedback last. The words of that feedback come from
 * reading the setting again, so they name the state after the switch.
 */
import { captionsShown, setAppChoice, spectrumShown } from './appSettingsStore';
import { mediaBinNarrow, setMediaBinNarrow } from './mediaBinNarrow';
import { type Control, ports } from './ports';
import type { ProjectStore } from './projectStore';

export function toggleCaptionsShown(store: ProjectStore): void {
  // When the choice is not taken, the switch ends here: the window is not notified and no message
  // claims a change.
  if (!setAppChoice('previewCaptions', captionsShown() ? 'hide' : 'show')) return;
  store.notifyWindow();
  const { feedback } = ports;
  feedback.complete(feedback.uiEl('captionsVisible'), 'fw-pop');
  feedback.status(
    captionsShown()
      ? 'Captions shown in the preview.'
      : 'Captions hidden in the preview. They are kept on the timeline and still exported as .srt.',
  );
}

const SPECTRUM_SHOWN =
  'Audio clips show their spectrum: low pitches at the bottom, high at the top, brighter is louder. What the low ' +
  'cut and high cut remove is dimmed. View only, the sound is not changed.';

/** Shows all sound clips as waveforms or as spectra. */
export function toggleSoundView(store: ProjectStore, pressed: Control | null = null): void {
  if (!setAppChoice('soundView', spectrumShown() ? 'wave' : 'spectrum')) return;
  store.notifyWindow();
  ports.feedback.complete(pressed, 'fw-pop');
  ports.feedback.status(
    spectrumShown() ? SPECTRUM_SHOWN : 'Audio clips show their waveform: how loud, over time.',
  );
}

export function toggleMediaBinNarrow(store: ProjectStore): void {
  const { feedback } = ports;
  setMediaBinNarrow(!mediaBinNarrow());
  store.notifyWindow();
  feedback.complete(feedback.uiEl('mediaNarrow'), 'fw-pop');
  feedback.status(
    mediaBinNarrow() ? 'Media bin folded to icons. Hover a file for its name.' : 'Media bin opened out.',
  );
}
