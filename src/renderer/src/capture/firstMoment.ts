/** Of so many, one comes without delay also on a busy machine. */
const COMPARED = 15;
/** They wait while the page is busy. A camera has only a few pictures to lend. */
const MOST_WAITING = { video: 8, audio: 100 };

/** A picture, or a piece of sound. */
interface Piece {
  /** In microseconds, by a clock of its track. */
  readonly timestamp: number;
  close(): void;
}

type TrackReader = new (options: {
  readonly track: MediaStreamTrack;
  readonly maxBufferSize: number;
}) => { readonly readable: ReadableStream<Piece> };

/**
 * When the next picture or sound of a track was taken, by the clock that all pages share; null when the platform does
 * not tell. On a busy machine it arrives late, so its own time stamp counts.
 */
export async function firstMoment(track: MediaStreamTrack): Promise<number | null> {
  const { MediaStreamTrackProcessor: Reader } = globalThis as { MediaStreamTrackProcessor?: TrackReader };
  if (!Reader) return null;
  const maxBufferSize = track.kind === 'audio' ? MOST_WAITING.audio : MOST_WAITING.video;
  const pieces = new Reader({ track, maxBufferSize }).readable.getReader();
  let firstMs: number | null = null;
  let clockStartMs = Number.POSITIVE_INFINITY;
  for (let count = 0; count < COMPARED; count++) {
    const { value: piece } = await pieces.read();
    if (!piece) break;
    const stampMs = piece.timestamp / 1000;
    piece.close();
    firstMs ??= stampMs;
    clockStartMs = Math.min(clockStartMs, Date.now() - stampMs);
  }
  await pieces.cancel();
  return firstMs === null ? null : clockStartMs + firstMs;
}
