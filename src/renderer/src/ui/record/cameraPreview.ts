import { cameraConstraints, stopStream } from '../../capture/devices';
import { make } from '../../parts/make';

/** Shows what a camera sees. Its light is on only as long as that shows. */
export class CameraPreview {
  readonly el = make('video', 'capture-camera');
  #stream: MediaStream | null = null;
  /** Counts what was asked for: a camera that answers late is no longer wanted. */
  #request = 0;

  constructor() {
    this.el.muted = true;
    this.el.autoplay = true;
  }

  async show(deviceId: string): Promise<void> {
    this.stop();
    const request = this.#request;
    const stream = await navigator.mediaDevices.getUserMedia(cameraConstraints(deviceId)).catch(() => null);
    if (request !== this.#request) {
      stopStream(stream);
      return;
    }
    this.#stream = stream;
    this.el.srcObject = stream;
  }

  stop(): void {
    this.#request += 1;
    stopStream(this.#stream);
    this.#stream = null;
    this.el.srcObject = null;
  }
}
