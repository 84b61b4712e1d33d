import { lastLines } from '../process/lastLines';
import { runFfprobe } from '../standIns/readable';

const MAX_MISSING_SEC = 0.5;

/** FFmpeg can end well and yet have written next to nothing, as on a full disk. `errorText` is what it said. */
export function requireLength(writtenSec: number, durationSec: number, errorText: string): void {
  if (writtenSec > durationSec - Math.min(MAX_MISSING_SEC, durationSec / 2)) return;
  const [written, wanted] = [writtenSec, durationSec].map((sec) => Math.round(sec * 10) / 10);
  throw new Error(`Only ${written} of ${wanted} seconds were written: ${lastLines(errorText)}`);
}

/** Fails for a file that is too short or has fewer streams than were meant for it. `errorText` is what FFmpeg said. */
export async function requireWhole(
  path: string,
  streamCount: number,
  durationSec: number,
  errorText: string,
): Promise<void> {
  const { streams = [] } = await runFfprobe(path).catch(() => ({ streams: [] }));
  const lengths = streams.map(({ duration }) => Number(duration ?? 0));
  requireLength(lengths.length >= streamCount ? Math.min(...lengths) : 0, durationSec, errorText);
}
