import { type Encoded, type EncodeTask, PNG } from './encode';

let encoder: Worker | null = null;

/** For the window, on whose own thread the browser encodes only when it finds it idle, or after a second. */
export async function encodeAside(surface: OffscreenCanvas, options = PNG): Promise<Blob> {
  const picture = await createImageBitmap(surface);
  encoder ??= new Worker(new URL('./encoder.ts', import.meta.url), { type: 'module' });
  const worker = encoder;
  const { port1, port2 } = new MessageChannel();
  const task: EncodeTask = { picture, options, answerTo: port2 };
  const ended = new AbortController();
  try {
    return await new Promise((resolve, reject) => {
      port1.onmessage = ({ data }: MessageEvent<Encoded>) => {
        if (typeof data === 'string') reject(new Error(data));
        else resolve(data);
      };
      const fail = ({ message }: ErrorEvent) =>
        reject(new Error(message || 'The picture could not be made.'));
      worker.addEventListener('error', fail, { signal: ended.signal });
      worker.postMessage(task, [picture, port2]);
    });
  } finally {
    ended.abort();
    port1.close();
  }
}
