/*
 * Finds the devices for the wanted kinds of recording, shows them in a dialog and resolves to the
 * ids of the picked ones, or to null. The search gives either lists or a string, which is the
 * reason for a refusal. The current picks live in variables of the dialog's function: the lists'
 * callbacks overwrite them and the Record key reads them. After a refusal or a cancel the main
 * process is told to close its screens; after a pick that is left to the caller.
 */
import './record.css';
import type { CaptureKind, CaptureSource } from '#shared/types/capture';
import {
  cameraMic,
  countScreens,
  listDevices,
  rememberDevice,
  rememberedDevice,
} from '../../capture/devices';
import type { CapturePick } from '../../capture/takeRecorder';
import { clearStatus, refuse, status } from '../../faywick/fw';
import { dialogKey, dialogText, openDialog } from '../../parts/dialogs/dialogShell';
import { swallow } from '../../parts/keyboard';
import { make } from '../../parts/make';
import { ports } from '../../state/ports';
import { CameraPreview } from './cameraPreview';
import { deviceRow, PickList, screenTile } from './pickList';

const PART: Readonly<Record<CaptureKind, string>> = {
  screen: 'the screen',
  camera: 'the camera',
  voice: 'the microphone',
};

/** The Mac's list has the program that the browser was started from in the end, not this one. */
const MAC_HINT =
  ' In System Settings > Privacy & Security > Screen Recording, allow it for the Terminal, or whatever else Sorvane ' +
  'was started from. Then quit that and start Sorvane again.';

/**
 * An empty list here means that its kind was not asked for: a wanted kind with no device has
 * already been refused.
 */
interface Devices {
  readonly screens: readonly CaptureSource[];
  readonly cameras: readonly MediaDeviceInfo[];
  readonly mics: readonly MediaDeviceInfo[];
}

/** Lets the user pick the devices of a take. Null when that was cancelled, or refused because one is missing. */
export async function pickCapture(kinds: readonly CaptureKind[]): Promise<CapturePick | null> {
  status('Looking for what can be recorded...');
  const devices = await findDevices(kinds);
  if (typeof devices === 'string') {
    void ports.main.captureCloseScreens();
    refuse(null, `Record: ${devices}`);
    return null;
  }
  clearStatus();
  const pick = await showPicker(kinds, devices);
  if (!pick) void ports.main.captureCloseScreens();
  return pick;
}

/** The devices of the wanted sources, or why there is nothing to pick from. */
async function findDevices(kinds: readonly CaptureKind[]): Promise<Devices | string> {
  const wantsScreen = kinds.includes('screen');
  const wantsCamera = kinds.includes('camera');
  const wantsVoice = kinds.includes('voice');
  // A kind that is not wanted gives an empty list without its devices being looked up, and the
  // dialog later leaves out the section of an empty list.
  const [screens, cameras, mics] = await Promise.all([
    wantsScreen ? listScreens() : [],
    wantsCamera ? listDevices('videoinput') : [],
    wantsVoice ? listDevices('audioinput') : [],
  ]);
  // This has to come before the count: a string has a length too, so an error message would pass
  // for a list of screens.
  if (typeof screens === 'string') return `the screens could not be listed (${screens}).`;
  if (wantsScreen && screens.length === 0) {
    return `no screen can be recorded.${ports.main.platform === 'darwin' ? MAC_HINT : ''}`;
  }
  if (wantsCamera && cameras.length === 0) {
    return 'no camera was found, or it is not allowed. Plug the USB camera in and try again.';
  }
  if (wantsVoice && mics.length === 0) return 'no microphone was found, or it is not allowed.';
  return { screens, cameras, mics };
}

async function listScreens(): Promise<readonly CaptureSource[] | string> {
  try {
    // The await belongs to the return: without it a rejected call would go past this catch to the
    // caller.
    return await ports.main.captureListSources(await countScreens());
  } catch (error) {
    return (error as Error).message;
  }
}

function showPicker(
  kinds: readonly CaptureKind[],
  { screens, cameras, mics }: Devices,
): Promise<CapturePick | null> {
  const known = (kind: CaptureKind) => rememberedDevice(kind);
  // Screens are remembered by id, cameras and microphones by label. When the remembered one is
  // gone the first is taken, and with an empty list the pick stays undefined.
  let screen = screens.find(({ id }) => id === known('screen')) ?? screens[0];
  let camera = cameras.find(({ label }) => label === known('camera')) ?? cameras[0];
  // The microphone found for the camera goes before the remembered one, and that one before the
  // first in the list.
  let mic = cameraMic(camera, mics) ?? mics.find(({ label }) => label === known('voice')) ?? mics[0];

  const preview = new CameraPreview();
  const screenList = new PickList('Screen', screens, screenTile, (picked) => {
    screen = picked;
  });
  const micList = new PickList('Microphone', mics, deviceRow('Microphone'), (picked) => {
    mic = picked;
  });
  const cameraList = new PickList('Camera', cameras, deviceRow('Camera'), (picked) => {
    camera = picked;
    void preview.show(picked.deviceId);
    // Another camera may bring its own microphone. Marking changes just the look and calls nobody
    // back, so the variable is set here as well.
    const ownMic = cameraMic(picked, mics);
    if (!ownMic) return;
    mic = ownMic;
    micList.mark(ownMic);
  });
  screenList.mark(screen);
  cameraList.mark(camera);
  micList.mark(mic);
  screenList.el.classList.add('capture-list--tiles');
  // The first child is the heading, so the camera's picture stands between it and the rows.
  cameraList.el.firstElementChild?.after(preview.el);

  return new Promise((answer) => {
    // Each way out of the dialog goes through here. The preview stops before the caller hears the
    // answer and goes on to open devices. It uses closeDialog, which is set further down, so it
    // must not run before openDialog has returned.
    const close = (pick: CapturePick | null) => {
      preview.stop();
      closeDialog();
      answer(pick);
    };
    const record = () => {
      if (screen) rememberDevice('screen', screen.id);
      if (camera) rememberDevice('camera', camera.label);
      if (mic) rememberDevice('voice', mic.label);
      // Kinds that were not asked for have no pick and come out as null.
      close({
        micId: mic?.deviceId ?? null,
        screenId: screen?.id ?? null,
        cameraId: camera?.deviceId ?? null,
      });
    };
    const recordKey = dialogKey('Record', record, 'gateway');
    const sections = [screenList, cameraList, micList].filter(({ isEmpty }) => !isEmpty);
    const closeDialog = openDialog({
      surface: 'capture',
      role: 'dialog',
      tone: 'plain',
      icon: 'record-go',
      title: 'Record',
      widthPx: 640,
      body: [
        make('div', 'capture-parts', ...sections.map(({ el }) => el)),
        dialogText(sentenceFor(kinds), 'capture-sentence'),
      ],
      keys: [dialogKey('Cancel', () => close(null)), recordKey],
      defaultKey: recordKey,
      onKey: (event) => {
        if (event.key !== 'Escape' && event.key !== 'Enter') return;
        swallow(event);
        // Repeats of a held key are swallowed but do nothing more, so an Enter still held down
        // when the dialog opens does not start a take.
        if (event.repeat) return;
        if (event.key === 'Enter') record();
        else close(null);
      },
    });
    if (camera) void preview.show(camera.deviceId);
  });
}

function sentenceFor(kinds: readonly CaptureKind[]): string {
  const parts = kinds.map((kind) => PART[kind]);
  // Three kinds give "the screen, the camera and the microphone". With a single kind nothing comes
  // before the last one, and the filter drops that blank part so that no stray "and" is left.
  const list = [parts.slice(0, -1).join(', '), ...parts.slice(-1)].filter(Boolean).join(' and ');
  const files =
    kinds.length > 1
      ? 'each into its own file, all placed at the playhead'
      : 'into a file placed at the playhead';
  return `Records ${list}, ${files}. Press Record again to stop.`;
}
