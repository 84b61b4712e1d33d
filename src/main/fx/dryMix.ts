import { open } from 'node:fs/promises';
import { inRunFolder } from '#desktop/host/runFolders';
import type { ExportPlan } from '#shared/types/exportPlan';
import { ExportPasses, type Take } from '../export/passes';
import { readyPlan } from '../export/readyPlan';
import { AUDIO_RATE } from '../export/soundInputs';
import { makeSoundMix } from '../export/soundMix';

const CHANNELS = 2;
const SAMPLE_BYTES = 4;
const FRAME_BYTES = CHANNELS * SAMPLE_BYTES;
const HEADER_BYTES = 44;
const FLOAT_SAMPLES = 3;
/** Stands for the size of sounds over 6 hours: whoever reads one goes by the file's end. */
const MAX_SIZE = 0xffffffff;

/** Writes the sounds of a plan as the export would mix them, before its limiter. */
export function writeDryMix(
  plan: ExportPlan,
  path: string,
  signal: AbortSignal,
  tell: (fraction: number) => void,
): Promise<void> {
  const totalBytes = Math.round(plan.durationSec * AUDIO_RATE) * FRAME_BYTES;
  return inRunFolder('velloc-export', async (folder) => {
    await using passes = new ExportPasses(folder, plan.durationSec, signal);
    const ready = await readyPlan(plan, folder, signal);
    await using file = await open(path, 'w');
    await file.writeFile(floatWavHeader(totalBytes));
    let written = 0;
    const take: Take = async (piece) => {
      // On a disk that is nearly full the plain way writes a part and says nothing.
      await file.writeFile(piece);
      written += piece.length;
      tell(written / totalBytes);
    };
    // When one of its runs fails, the others must not wait for it.
    const ended = new AbortController();
    try {
      await makeSoundMix(passes, ready, take, AbortSignal.any([signal, ended.signal]));
    } finally {
      ended.abort();
    }
  });
}

function floatWavHeader(dataBytes: number): Buffer {
  const header = Buffer.alloc(HEADER_BYTES);
  header.write('RIFF', 0);
  header.writeUInt32LE(Math.min(MAX_SIZE, dataBytes + HEADER_BYTES - 8), 4);
  header.write('WAVEfmt ', 8);
  header.writeUInt32LE(16, 16);
  header.writeUInt16LE(FLOAT_SAMPLES, 20);
  header.writeUInt16LE(CHANNELS, 22);
  header.writeUInt32LE(AUDIO_RATE, 24);
  header.writeUInt32LE(AUDIO_RATE * FRAME_BYTES, 28);
  header.writeUInt16LE(FRAME_BYTES, 32);
  header.writeUInt16LE(SAMPLE_BYTES * 8, 34);
  header.write('data', 36);
  header.writeUInt32LE(Math.min(MAX_SIZE, dataBytes), 40);
  return header;
}
