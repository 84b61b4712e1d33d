/*
 * Gathers the commands for the window as a whole: timeline zoom, tracks, canvas shape, view
 * switches, app settings, help and quitting. Most go straight to the function that does the work.
 * Sounds and interface size live outside the project store, so their handlers save the value
 * themselves and then call notifyWindow.
 */
import type { TrackKind } from '#shared/types/project';
import { fw } from '../faywick/fw';
import { copyFrameToClipboard } from '../frames/copyFrame';
import { toggleGhost } from '../ghost/toggleGhost';
import type { Actions } from '../input/dispatcher';
import { appSetting, saveSoundsSetting, setAppSetting } from '../state/appSettingsStore';
import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import { toggleCaptionsShown, toggleSoundView } from '../state/viewSwitches';
import { openFeedbackDialog } from '../ui/feedback/feedbackDialog';

/**
 * Zooming out uses the inverse, 0.8, so one step in and one step out cancel: 100 becomes 125 and
 * then 100 again, as long as no limit cuts in.
 */
const ZOOM_STEP = 1.25;

export const windowActions: Actions = {
  'timeline.zoomIn': ({ timeline }) => timeline.zoomBy(ZOOM_STEP),
  'timeline.zoomOut': ({ timeline }) => timeline.zoomBy(1 / ZOOM_STEP),
  'track.addVideo': ({ store }) => addTrack(store, 'video'),
  'track.addAudio': ({ store }) => addTrack(store, 'audio'),
  'canvas.landscape': ({ store }) => store.setCanvasPreset('landscape_1080p'),
  'canvas.portrait': ({ store }) => store.setCanvasPreset('portrait_1080p'),
  'preview.copyFrame': ({ store, clock }) => copyFrameToClipboard(store, clock),
  'ghost.toggle': ({ store }) => toggleGhost(store),
  'view.toggleSpectrum': ({ store }) => toggleSoundView(store, ports.feedback.uiEl('spectrum')),
  'captions.toggleVisible': ({ store }) => toggleCaptionsShown(store),
  'settings.toggleSounds': ({ store }) => toggleSounds(store),
  'settings.resetUiScale': ({ store }) => resetUiScale(store),
  'help.website': openWebsite,
  'help.feedback': openFeedbackDialog,
  'help.devTools': () => ports.main.toggleDevTools(),
  'app.quit': () => window.close(),
};

function addTrack(store: ProjectStore, kind: TrackKind): void {
  store.addTrack(kind);
  ports.feedback.complete();
}

function toggleSounds(store: ProjectStore): void {
  const kit = fw();
  // Without the kit there is no present value to flip, so nothing is saved either.
  if (!kit) return;
  kit.settings.sounds = !kit.settings.sounds;
  // Saves what the kit now holds, so that the setting and the running kit agree.
  saveSoundsSetting(kit.settings.sounds);
  store.notifyWindow();
  // Comes after the switch, so the cue is already given under the new setting.
  ports.feedback.complete(ports.feedback.uiEl('sounds'), 'fw-pop');
}

function resetUiScale(store: ProjectStore): void {
  const { feedback } = ports;
  // A false answer is taken to mean that the size was 100 already; the user is told so, and
  // listeners are not notified.
  if (!setAppSetting('uiScale', 100)) {
    feedback.status(`Interface Size is already ${appSetting('uiScale')}%.`);
    return;
  }
  store.notifyWindow();
  feedback.complete();
  feedback.status('Interface Size back to 100%.');
}

function openWebsite(): void {
  const { feedback, main } = ports;
  feedback.status('Opening the Sorvane web site in your browser.');
  // The handler returns nothing to the dispatcher, so a failure has to be caught here. It belongs
  // to no control, hence the null.
  main.openWebsite('home').catch(({ message }: Error) => feedback.refuse(null, `Web Site: ${message}`));
}
