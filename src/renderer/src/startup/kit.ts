import { fw } from '../faywick/fw';
import { loadSoundsSetting } from '../state/appSettingsStore';

/** Without its kit the window works on, with whatever can be drawn without one. */
export function applyClickSounds(): void {
  const kit = fw();
  if (kit) kit.settings.sounds = loadSoundsSetting();
  else {
    console.error('Velloc: Faywick did not load. Check that the Faywick folder sits next to package.json.');
  }
}

/** Straight into the status line: nobody who listens to what actions say needs to hear it. */
export function sayReady(): void {
  fw()?.status('Ready. Import media with the green key to start.');
}
