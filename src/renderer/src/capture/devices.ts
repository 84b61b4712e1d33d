import type { CaptureKind } from '#shared/types/capture';
import { ports } from '../state/ports';

// Devices are remembered by their names: their ids are new in every run.
const KEYS: Readonly<Record<CaptureKind, string>> = {
  voice: 'sorvane.capture.mic',
  screen: 'sorvane.capture.screen',
  camera: 'sorvane.capture.camera',
};

export function rememberedDevice(kind: CaptureKind): string | null {
  return ports.storage.getItem(KEYS[kind]);
}

export function rememberDevice(kind: CaptureKind, name: string): void {
  if (name) ports.storage.setItem(KEYS[kind], name);
  else ports.storage.removeItem(KEYS[kind]);
}

/** With their names, for which none has to be opened. */
export async function listDevices(kind: 'audioinput' | 'videoinput'): Promise<MediaDeviceInfo[]> {
  const devices = await navigator.mediaDevices.enumerateDevices().catch(() => []);
  return devices.filter((device) => device.kind === kind && device.deviceId !== '');
}

/** The microphone that is built into a camera. */
export function cameraMic(
  camera: MediaDeviceInfo | undefined,
  mics: readonly MediaDeviceInfo[],
): MediaDeviceInfo | undefined {
  return camera?.groupId ? mics.find(({ groupId }) => groupId === camera.groupId) : undefined;
}

/** As it sounds in the room: the platform's cleaning is meant for calls. */
export function micConstraints(deviceId: string): MediaStreamConstraints {
  const untouched = { echoCancellation: false, noiseSuppression: false, autoGainControl: false };
  return { audio: { deviceId: { exact: deviceId }, ...untouched }, video: false };
}

export function cameraConstraints(deviceId: string): MediaStreamConstraints {
  const size = { width: { ideal: 1920 }, height: { ideal: 1080 }, frameRate: { ideal: 30 } };
  return { video: { deviceId: { exact: deviceId }, ...size }, audio: false };
}

export function stopStream(stream: MediaStream | null): void {
  for (const track of stream?.getTracks() ?? []) track.stop();
}

/** How many screens there are to record; 1 when the platform does not tell. */
export async function countScreens(): Promise<number> {
  const { getScreenDetails } = window as { getScreenDetails?: () => Promise<{ screens: unknown[] }> };
  const details = await getScreenDetails?.call(window).catch(() => null);
  return details?.screens.length ?? 1;
}
