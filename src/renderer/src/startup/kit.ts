import { fw } from '../faywick/fw';
import { loadSoundsSetting } from '../state/appSettingsStore';

export function applyClickSounds(): void {
  const kit = fw();
  if (kit) kit.settings.sounds = loadSoundsSetting();
}

/** Straight into the status line: nobody who listens to what actions say needs to hear it. */
export function sayReady(): void {
  fw()?.status('Ready. Import media with the green key to start.');
}
