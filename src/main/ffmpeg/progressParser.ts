/** Reads the progress that FFmpeg writes with "-progress", as it comes. */
export class ProgressParser {
  /** The unfinished last line. */
  partial = '';
  /** How far the output has got. */
  outSec = 0;
  ended = false;

  /** True when the position has moved. */
  feed(chunk: string | Buffer): boolean {
    const lines = (this.partial + chunk.toString()).split(/\r?\n/);
    this.partial = lines.pop() ?? '';
    let moved = false;
    for (const line of lines) {
      const [, key, value] = /^\s*(.*?)\s*=\s*(.*?)\s*$/.exec(line) ?? [];
      if (key === 'progress' && value === 'end') this.ended = true;
      // Microseconds, under either name.
      if (key !== 'out_time_us' && key !== 'out_time_ms') continue;
      const outSec = Number.parseFloat(value ?? '') / 1_000_000;
      if (!Number.isFinite(outSec) || outSec < 0 || outSec === this.outSec) continue;
      this.outSec = outSec;
      moved = true;
    }
    return moved;
  }
}
