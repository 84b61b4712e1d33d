import type { CaptureKind, CaptureState } from '#shared/types/capture';
import { ports } from '../state/ports';
import { cameraConstraints, micConstraints, stopStream } from './devices';
import { TrackRecorder, untilTime } from './trackRecorder';

/** One source of a take, recorded into a file of its own. */
export interface RecordedPart {
  readonly kind: CaptureKind;
  /** By which the main process knows the file. */
  readonly rawPath: string;
  state(): Promise<CaptureState>;
  start(startAtMs: number): Promise<void>;
  /** Answers when all that was recorded is on the disk. */
  stop(): Promise<void>;
  release(): void;
}

const NOTHING_GIVEN = {
  camera: 'the camera gave no picture',
  voice: 'the microphone gave no sound',
} as const;

const NOT_OPENED = { camera: 'the camera did not open', voice: 'the microphone did not open' } as const;

/** What to do about a device that does not open, by the browser's name for the reason. */
const REMEDY: Readonly<Record<string, string>> = {
  NotReadableError: 'close other programs that may be using it',
  NotAllowedError: "allow it in your system's privacy settings",
};

/** Opens a camera or a microphone, whose light is on from now until `release`. */
export async function openDevice(
  kind: 'camera' | 'voice',
  deviceId: string,
  takeStamp: string,
): Promise<RecordedPart> {
  const constraints = kind === 'voice' ? micConstraints(deviceId) : cameraConstraints(deviceId);
  const stream = await navigator.mediaDevices.getUserMedia(constraints).catch((error: DOMException) => {
    const remedy = REMEDY[error.name] ?? 'plug it in again, or pick another one';
    throw new Error(`${NOT_OPENED[kind]}: ${error.message || error.name}; ${remedy}`);
  });
  try {
    const [track] = stream.getTracks();
    if (!track) throw new Error(NOTHING_GIVEN[kind]);
    const rawPath = await ports.main.captureOpenFile(kind, takeStamp);
    const recorder = new TrackRecorder(track, (data) => ports.main.captureAppend(rawPath, data));
    return {
      kind,
      rawPath,
      state: async () => recorder.state(),
      async start(startAtMs) {
        await untilTime(startAtMs);
        recorder.start();
      },
      stop: () => recorder.stop(),
      release: () => stopStream(stream),
    };
  } catch (error) {
    stopStream(stream);
    throw error;
  }
}

/** The chosen screen, which a hidden page records. */
export async function openScreen(takeStamp: string): Promise<RecordedPart> {
  const { main } = ports;
  const rawPath = await main.captureOpenFile('screen', takeStamp);
  return {
    kind: 'screen',
    rawPath,
    state: () => main.captureScreenState(),
    start: (startAtMs) => main.captureScreenStart(rawPath, startAtMs),
    stop: () => main.captureScreenStop(),
    release: () => void main.captureCloseScreens(),
  };
}
