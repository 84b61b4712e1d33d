import type { CaptureFrames, CaptureState, LostPictures } from '#shared/types/capture';
import { followFirstMoment } from './firstMoment';
import { recorderOptions } from './recorderOptions';

const CHUNK_MS = 1000;
/** A busy machine takes no longer for one large picture. */
const SLOW_PICTURE_MS = 1000;
const CATCH_UP_LIMIT_MS = 15_000;
/** When so many frames are left out, the encoder can't keep up. */
const MANY_FRAMES = 5;

/** Puts a piece of the recording on the disk. The next one waits for its answer: a small one might overtake. */
export type WriteChunk = (data: Uint8Array<ArrayBuffer>) => Promise<void>;

/** Records one track, and hands on what comes at once: a take may last for hours. */
export class TrackRecorder {
  readonly #track: MediaStreamTrack;
  readonly #recorder: MediaRecorder;
  readonly #write: WriteChunk;
  /** Settled when the recorder, once started, has given its last piece. */
  #stopped: Promise<unknown> = Promise.resolve();
  #written = Promise.resolve();
  #bytes = 0;
  #chunks = 0;
  #firstMs: number | null = null;
  #startedAtMs = 0;
  #framesBefore: CaptureFrames | null = null;
  /** Known for good when the recording is stopped: pictures that come later belong to nobody. */
  #lost: LostPictures | null = null;
  #writeFault: string | null = null;
  #recorderFault: string | null = null;

  constructor(track: MediaStreamTrack, write: WriteChunk) {
    this.#track = track;
    this.#write = write;
    this.#recorder = makeRecorder(track);
    this.#recorder.addEventListener('dataavailable', ({ data }) => this.#take(data));
    this.#recorder.addEventListener('error', (event) => {
      this.#recorderFault = String((event as ErrorEvent).error ?? 'the recorder stopped');
    });
  }

  /** The recording begins with the next picture or sound. */
  start(): void {
    this.#stopped = new Promise((resolve) => {
      this.#recorder.addEventListener('stop', resolve, { once: true });
    });
    const tellFirst = (firstMs: number) => {
      this.#firstMs = firstMs;
    };
    // Without it the recording counts as begun in time.
    followFirstMoment(this.#track, tellFirst).catch(() => {});
    this.#framesBefore = frameStats(this.#track);
    this.#startedAtMs = performance.now();
    this.#recorder.start(CHUNK_MS);
  }

  /** Answers when all that was recorded has been written, or as much of it as could be. */
  async stop(): Promise<void> {
    this.#lost = this.#countLost();
    if (this.#recorder.state !== 'inactive') await this.#catchUp();
    if (this.#recorder.state !== 'inactive') this.#recorder.stop();
    await this.#stopped;
    await this.#written;
  }

  state(): CaptureState {
    const track = this.#track;
    const settings: MediaTrackSettings & { readonly latency?: number } = track.getSettings();
    const { width, height, frameRate, latency = 0 } = settings;
    return {
      label: track.label,
      width,
      height,
      frameRate,
      mimeType: this.#recorder.mimeType,
      isLive: track.readyState === 'live',
      isMuted: track.muted,
      frames: frameStats(track),
      lost: this.#lost,
      bytes: this.#bytes,
      chunks: this.#chunks,
      firstMs: this.#firstMs,
      latencySec: latency,
      fault: this.#writeFault ?? this.#recorderFault,
    };
  }

  #countLost(): LostPictures | null {
    const [before, now] = [this.#framesBefore, frameStats(this.#track)];
    if (this.#track.kind === 'audio' || !before || !now) return null;
    const { frameRate = Number.POSITIVE_INFINITY, displaySurface } = this.#track.getSettings();
    const wanted = Math.floor((frameRate * (performance.now() - this.#startedAtMs)) / 1000);
    // Cameras give fewer in the dark, and other systems perhaps none of a screen at rest.
    const isSteady = displaySurface !== undefined && navigator.platform.startsWith('Linux');
    const of = isSteady ? wanted : Math.min(wanted, now.total - before.total);
    return { count: Math.max(0, of - (now.delivered - before.delivered)), of };
  }

  /** Stopping drops the pictures that still wait for a slow encoder; after a pause it has done them all. */
  async #catchUp(): Promise<void> {
    const frames = frameStats(this.#track);
    if (this.#track.kind === 'audio' || !frames || frames.total - frames.delivered < MANY_FRAMES) return;
    const untilMs = performance.now() + CATCH_UP_LIMIT_MS;
    this.#recorder.pause();
    let bytes: number;
    do {
      bytes = this.#bytes;
      this.#recorder.requestData();
      await new Promise((resolve) => setTimeout(resolve, SLOW_PICTURE_MS));
    } while (this.#bytes !== bytes && this.#recorder.state === 'paused' && performance.now() < untilMs);
  }

  #take(data: Blob): void {
    if (data.size === 0) return;
    this.#bytes += data.size;
    this.#chunks += 1;
    this.#written = this.#written.then(async () => {
      // What follows a gap can't be played.
      if (this.#writeFault !== null) return;
      try {
        await this.#write(new Uint8Array(await data.arrayBuffer()));
      } catch (error) {
        this.#writeFault = (error as Error).message;
      }
    });
  }
}

function makeRecorder(track: MediaStreamTrack): MediaRecorder {
  const stream = new MediaStream([track]);
  const options = recorderOptions(track);
  try {
    return new MediaRecorder(stream, options);
  } catch {
    // Some take no bit rate.
    const { mimeType } = options;
    return new MediaRecorder(stream, mimeType === undefined ? {} : { mimeType });
  }
}

/** Not every platform counts frames. */
function frameStats(track: MediaStreamTrack): CaptureFrames | null {
  const { stats } = track as { stats?: Partial<Record<string, number>> };
  if (typeof stats?.totalFrames !== 'number') return null;
  const { deliveredFrames = 0, discardedFrames = 0, totalFrames } = stats;
  return { delivered: deliveredFrames, discarded: discardedFrames, total: totalFrames };
}

/** Recorders in different pages start at one moment of the clock that they share. */
export async function untilTime(atMs: number): Promise<void> {
  await new Promise((resolve) => setTimeout(resolve, atMs - Date.now()));
}
