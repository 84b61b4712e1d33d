/*
 * Switches the app-wide sound view, has the window redrawn and answers the user through the
 * feedback port.
 */
import { setAppChoice, spectrumShown } from './appSettingsStore';
import { type Control, ports } from './ports';
import type { ProjectStore } from './projectStore';

const SPECTRUM_SHOWN =
  'Audio clips show their spectrum: low pitches at the bottom, high at the top, brighter is louder. What the low ' +
  'cut and high cut remove is dimmed. View only, the sound is not changed.';

/** Shows all sound clips as waveforms or as spectra. */
export function toggleSoundView(store: ProjectStore, pressed: Control | null = null): void {
  // A choice that was not taken ends here, with no animation or message.
  if (!setAppChoice('soundView', spectrumShown() ? 'wave' : 'spectrum')) return;
  store.notifyWindow();
  ports.feedback.complete(pressed, 'fw-pop');
  // Asked anew after the switch, so the text tells of the view now shown.
  ports.feedback.status(
    spectrumShown() ? SPECTRUM_SHOWN : 'Audio clips show their waveform: how loud, over time.',
  );
}
