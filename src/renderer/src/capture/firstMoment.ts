/** In that time a piece comes without delay also on a busy machine. */
const COMPARED_MS = 5000;
/** So many pieces wait while the page is busy. A camera has only a few pictures to lend. */
const MOST_WAITING = { video: 8, audio: 100 };

/** A picture, or a piece of sound. */
interface TrackPiece {
  /** In microseconds, by a clock of its track. */
  readonly timestamp: number;
  close(): void;
}

type TrackReader = new (options: {
  readonly track: MediaStreamTrack;
  readonly maxBufferSize: number;
}) => { readonly readable: ReadableStream<TrackPiece> };

/**
 * Tells when the next picture or sound of a track was taken, by the clock that all pages share, and again whenever it
 * knows better. On a busy machine pieces arrive late, so their own time stamps count. Some platforms tell nothing.
 */
export async function followFirstMoment(
  track: MediaStreamTrack,
  tell: (firstMs: number) => void,
): Promise<void> {
  const { MediaStreamTrackProcessor: Reader } = globalThis as { MediaStreamTrackProcessor?: TrackReader };
  if (!Reader) return;
  const maxBufferSize = track.kind === 'audio' ? MOST_WAITING.audio : MOST_WAITING.video;
  const pieces = new Reader({ track, maxBufferSize }).readable.getReader();
  const untilMs = performance.now() + COMPARED_MS;
  let firstStampMs: number | null = null;
  let clockStartMs = Number.POSITIVE_INFINITY;
  while (performance.now() < untilMs) {
    const { value: piece } = await pieces.read();
    if (!piece) break;
    const stampMs = piece.timestamp / 1000;
    piece.close();
    firstStampMs ??= stampMs;
    if (Date.now() - stampMs >= clockStartMs) continue;
    clockStartMs = Date.now() - stampMs;
    tell(clockStartMs + firstStampMs);
  }
  await pieces.cancel();
}
