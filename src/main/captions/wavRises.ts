import { type FileHandle, open } from 'node:fs/promises';
import { type VoiceRises, voiceRises } from '#shared/captions/voiceRises';
import { LEVEL_FRAME_SEC } from '#shared/captions/voiceRuns';
import { SpectrumAccumulator } from '#shared/spectrum/spectrumAccumulator';

const CHUNK_HEAD = 8;
const PIECE_BYTES = 2 ** 21;

/** Short enough to tell when a word begins. */
const FFT_SIZE = 512;
const BANDS = 64;
const FROM_HZ = 100;

/**
 * How far a WAV file of one 16-bit channel rises above its noise in each hundredth of a second. An hour of it is never in
 * memory at once.
 */
export async function wavRises(path: string, signal?: AbortSignal): Promise<VoiceRises> {
  await using file = await open(path);
  const { size } = await file.stat();
  const { dataStart, dataEnd, sampleRate } = await findSound(file, size);
  const spectrum = new SpectrumAccumulator(
    ...[sampleRate, FFT_SIZE, 1 / LEVEL_FRAME_SEC, BANDS, FROM_HZ, sampleRate / 2],
  );
  for (let at = dataStart; at < dataEnd; at += PIECE_BYTES) {
    signal?.throwIfAborted();
    spectrum.push(await read(file, at, Math.min(PIECE_BYTES, dataEnd - at)));
  }
  return voiceRises(spectrum.finish());
}

async function findSound(file: FileHandle, size: number) {
  const head = await read(file, 0, 12);
  if (head.toString('latin1', 0, 4) !== 'RIFF' || head.toString('latin1', 8, 12) !== 'WAVE') {
    throw new Error('The sound file for the captions is not a WAV file.');
  }
  let sampleRate = 16000;
  for (let at = head.length; at + CHUNK_HEAD <= size; ) {
    const chunk = await read(file, at, CHUNK_HEAD + 8);
    const name = chunk.toString('latin1', 0, 4);
    const length = chunk.readUInt32LE(4);
    const start = at + CHUNK_HEAD;
    if (name === 'fmt ' && length >= 8) sampleRate = chunk.readUInt32LE(CHUNK_HEAD + 4);
    // What is written to a pipe does not know its length.
    const isWhole = length > 0 && start + length <= size;
    if (name === 'data') return { dataStart: start, dataEnd: isWhole ? start + length : size, sampleRate };
    at = start + length + (length % 2);
  }
  throw new Error('The sound file for the captions has no sound data.');
}

/** A buffer of its own, so that it may be read as samples. */
async function read(file: FileHandle, position: number, length: number): Promise<Buffer<ArrayBuffer>> {
  const buffer = Buffer.from(new ArrayBuffer(length));
  const { bytesRead } = await file.read(buffer, 0, length, position);
  return buffer.subarray(0, bytesRead);
}
