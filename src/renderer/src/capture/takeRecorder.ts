import type { CaptureKind, CaptureState, LostPictures } from '#shared/types/capture';
import { ports } from '../state/ports';
import { CaptureLog } from './captureLog';
import { openDevice, openScreen, type RecordedPart } from './recordedPart';

const WATCH_MS = 1000;
/** Every source has heard of the start by then, and starts at the same moment. */
const HEAD_START_MS = 150;

/** A source that hangs must not keep the others, or the window, for ever. What it gave is on the disk. */
const STOP_LIMIT_MS = 30_000;

const LOST: Readonly<Record<CaptureKind, string>> = {
  screen:
    'the screen share ended before the recording was stopped (a display unplugged, or sharing stopped from the system bar).',
  camera: 'the camera stopped before the recording was stopped (unplugged, or taken by another program).',
  voice: 'the microphone stopped before the recording was stopped (unplugged).',
};

/** The devices of a take, null for each source that it does not record. */
export interface CapturePick {
  readonly micId: string | null;
  readonly screenId: string | null;
  readonly cameraId: string | null;
}

/** What became of one source. What it recorded before it was lost is there all the same. */
export interface CapturePartResult {
  readonly kind: CaptureKind;
  readonly rawPath: string;
  /** How much later than the others' its first moment was. */
  readonly lateMs: number;
  readonly lost: LostPictures | null;
  readonly error: string | null;
}

interface WatchedPart extends RecordedPart {
  last: CaptureState;
  lost: string | null;
}

/** Records all sources of a take together, each into its own file. */
export class TakeRecorder {
  /** Told once for each source that ends by itself. */
  onLost: () => void = () => {};
  readonly #log = new CaptureLog();
  #opened: RecordedPart[] = [];
  #parts: readonly WatchedPart[] = [];
  #startedAtMs = 0;
  #watch = 0;

  get elapsedSec(): number {
    return this.#startedAtMs === 0 ? 0 : Math.max(0, Date.now() - this.#startedAtMs) / 1000;
  }

  /** How long sound takes from the microphone. */
  get latencySec(): number {
    return Math.max(0, ...this.#parts.map(({ last }) => last.latencySec));
  }

  /** Answers when all record. After a failure, `abandon` it. */
  async start(kinds: readonly CaptureKind[], { micId, cameraId }: CapturePick, stamp: string): Promise<void> {
    const open: Readonly<Record<CaptureKind, () => Promise<RecordedPart>>> = {
      voice: () => openDevice('voice', micId ?? '', stamp),
      screen: () => openScreen(stamp),
      camera: () => openDevice('camera', cameraId ?? '', stamp),
    };
    for (const kind of kinds) this.#opened.push(await open[kind]());
    this.#parts = await Promise.all(
      this.#opened.map(async (part) => ({ ...part, last: await part.state(), lost: null })),
    );
    this.#startedAtMs = Date.now() + HEAD_START_MS;
    await Promise.all(this.#parts.map((part) => part.start(this.#startedAtMs)));
    this.#log.start(this.#states());
    this.#watch = window.setInterval(() => void this.#look(), WATCH_MS);
  }

  note(what: string): void {
    this.#log.note(what);
  }

  logText(): string {
    return this.#log.text();
  }

  /** Never fails: every source has its own answer. */
  async stop(): Promise<CapturePartResult[]> {
    window.clearInterval(this.#watch);
    const errors = await Promise.all(this.#parts.map((part) => this.#stopPart(part)));
    this.#log.stop();
    this.#release();
    const firstMs = this.#firstMs();
    return this.#parts.map(({ kind, rawPath, last }, index) => ({
      kind,
      rawPath,
      lost: last.lost,
      error: errors[index] ?? null,
      lateMs: last.firstMs === null ? 0 : Math.max(0, Math.round(last.firstMs - firstMs)),
    }));
  }

  /** Answers what went wrong. */
  async #stopPart(part: WatchedPart): Promise<string | null> {
    const isLate = ports.wait(STOP_LIMIT_MS).then(() => {
      throw new Error('it does not answer.');
    });
    try {
      await Promise.race([part.stop(), isLate]);
      part.last = await part.state();
      return part.lost ?? part.last.fault;
    } catch (error) {
      return part.lost ?? (error as Error).message;
    }
  }

  /** As if it had never begun: the devices are let go, and no file stays. */
  async abandon(): Promise<void> {
    const opened = this.#opened;
    this.#release();
    await Promise.allSettled(opened.map(({ rawPath }) => ports.main.captureDiscard(rawPath)));
  }

  /** The take's first moment. Pictures can wait for the sound, which has to begin at once. */
  #firstMs(): number {
    const voice = this.#parts.find(({ kind }) => kind === 'voice')?.last.firstMs;
    return voice ?? Math.min(...this.#parts.map(({ last }) => last.firstMs ?? Number.POSITIVE_INFINITY));
  }

  #release(): void {
    for (const part of this.#opened) part.release();
    this.#opened = [];
  }

  async #look(): Promise<void> {
    await Promise.all(this.#parts.map((part) => this.#lookAt(part)));
    this.#log.sample(this.#states());
  }

  async #lookAt(part: WatchedPart): Promise<void> {
    const { kind, last } = part;
    // A recorder that does not answer any more has gone.
    part.last = await part.state().catch(() => ({ ...last, isLive: false }));
    const { isLive, isMuted, fault } = part.last;
    if (isMuted !== last.isMuted) this.note(`${kind} track ${isMuted ? 'MUTED' : 'unmuted'}`);
    if (isLive !== last.isLive) this.note(`${kind} track ENDED`);
    if (part.lost !== null || (isLive && fault === null)) return;
    part.lost = fault ?? LOST[kind];
    this.onLost();
  }

  #states(): (readonly [CaptureKind, CaptureState])[] {
    return this.#parts.map(({ kind, last }) => [kind, last]);
  }
}
