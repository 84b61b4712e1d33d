import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { copyFile, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { clip } from '../tests/support/clips';
import { median, ms, type Subject, timed } from './row';

const ROUNDS = 3;

/** How long 30 minutes of sound take, and whether the window gets its media meanwhile. */
export const sound: Subject = async (program, bare) => {
  const original = await clip('m4a', { seconds: 1800 });
  const folder = await mkdtemp(join(tmpdir(), 'velloc-bench-'));
  try {
    const times = { waveform: [] as number[], decode: [] as number[], spectrum: [] as number[] };
    const waits = { ours: [] as number[], bare: [] as number[] };
    for (let round = 0; round < ROUNDS; round += 1) {
      // What was worked out once is kept: each round needs a file of its own.
      const path = join(folder, `${round}.m4a`);
      await copyFile(original, path);
      times.decode.push(await timed(() => bareDecode(path, 8000)));
      // As every import does first.
      await program.page.evaluate(`velloc.probeMedia(${quoted(path)})`);
      times.waveform.push(
        await timed(() => program.page.evaluate(`velloc.getWaveform(${quoted(path)}).then(() => {})`)),
      );

      let isDone = false;
      const spectrum = timed(() =>
        program.page.evaluate(`velloc.getSpectrum(${quoted(path)}).then(() => {})`),
      );
      void spectrum.finally(() => {
        isDone = true;
      });
      // Taking turns, so that a busy moment of the machine meets both.
      while (!isDone) {
        waits.ours.push(await mediaWait(program.page, `/media/${encodeURIComponent(path)}`));
        waits.bare.push(await mediaWait(bare.page, `/${encodeURIComponent(path)}`));
      }
      times.spectrum.push(await spectrum);
    }
    const decode = median(times.decode);
    const spectrumDecode = await timed(() => bareDecode(original, 44100));
    return [
      {
        what: 'waveform of 30 minutes of sound',
        figure: ms(median(times.waveform)),
        bar: ms(1.3 * decode),
        best: ms(decode),
      },
      {
        what: 'spectrum of 30 minutes of sound',
        figure: ms(median(times.spectrum)),
        bar: '',
        best: ms(spectrumDecode),
      },
      {
        what: 'media request meanwhile, slowest of 100',
        figure: ms(slowest(waits.ours)),
        bar: '10 ms',
        best: ms(slowest(waits.bare)),
      },
    ];
  } finally {
    await rm(folder, { recursive: true });
  }
};

const quoted = JSON.stringify;

/** Has FFmpeg decode a file's sound, and throws it away. */
async function bareDecode(path: string, sampleRate: number): Promise<void> {
  const output = ['-vn', '-ac', '1', '-ar', String(sampleRate), '-f', 's16le', 'pipe:1'];
  const args = ['-v', 'error', '-i', path, '-map', '0:a:0', ...output];
  await once(spawn('ffmpeg', args, { stdio: 'ignore' }), 'close');
}

/** Until the first bytes are there, in milliseconds. */
function mediaWait(page: Page, address: string): Promise<number> {
  return page.evaluate(async (address) => {
    const start = performance.now();
    const response = await fetch(address, { headers: { Range: 'bytes=0-999' }, cache: 'no-store' });
    await response.arrayBuffer();
    return performance.now() - start;
  }, address);
}

/** The wait that only one in a hundred exceeds. */
function slowest(waits: readonly number[]): number {
  return waits.toSorted((a, b) => a - b)[Math.floor(waits.length * 0.99)] ?? Number.NaN;
}
