/*
 * Measures a sound and the speech in it side by side. FFmpeg joins the inputs, makes a second copy
 * with the noise taken out, and sends both as the two channels of one stream of 16-bit samples.
 * `LevelMeter` takes that stream piece by piece and keeps one level per channel and frame.
 */
import { join } from 'node:path';
import { type HeardLevels, LEVEL_FRAME_SEC } from '#shared/captions/voiceRuns';
import { toDb } from '#shared/sound/peakMath';
import { SampleReader } from '#shared/sound/sampleReader';
import { MODEL_DELAY_SEC } from '../denoise/voice';
import { getFfmpegPath } from '../ffmpeg/programs';
import { soundOnTime } from '../ffmpeg/soundOnTime';
import { resourcesFolder } from '../folders';
import { lastLines } from '../process/lastLines';
import { runProgram } from '../process/runProgram';

const RATE = 16_000;
/**
 * Must come out whole: a frame ends when the sample count is exactly twice this, so with a
 * fraction none would ever end.
 */
const FRAME_SAMPLES = RATE * LEVEL_FRAME_SEC;
const FULL_SCALE = 32_768;

/** How loud a sound and the speech in it are. `inputs` are FFmpeg's arguments for what is heard, one after the other. */
export async function heardLevels(
  inputs: readonly (readonly string[])[],
  signal?: AbortSignal,
): Promise<HeardLevels> {
  const heard = inputs.map(
    (_, at) => `[${at}:a:0]${soundOnTime(RATE)},aformat=channel_layouts=mono[in${at}]`,
  );
  const all = inputs.map((_, at) => `[in${at}]`).join('');
  // For two inputs the labels run [in0][in1] into concat, then [sound] and [noisy]. The noisy copy
  // loses the model's delay at its start, so that both channels speak of the same moment.
  const graph = [
    ...heard,
    `${all}concat=n=${inputs.length}:v=0:a=1,asplit[sound][noisy]`,
    `[noisy]arnndn=m=voice.rnnn,atrim=start=${MODEL_DELAY_SEC},aresample=${RATE}[speech]`,
    '[sound][speech]join=inputs=2[out]',
  ];
  const meter = new LevelMeter();
  const { exitCode, errorText } = await runProgram(
    getFfmpegPath(),
    [
      ...['-v', 'error', ...inputs.flat(), '-filter_complex', graph.join(';')],
      ...['-map', '[out]', '-f', 's16le', '-flush_packets', '0', 'pipe:1'],
    ],
    {
      urgency: 'aside',
      folder: join(resourcesFolder, 'noise-models'),
      onOutput: (piece) => meter.push(piece),
      ...(signal && { signal }),
    },
  );
  if (exitCode !== 0) throw new Error(`ffmpeg could not listen for a voice: ${lastLines(errorText, 3)}`);
  return meter.finish();
}

/** How loud both channels are, frame by frame. An hour of their samples is never in memory at once. */
class LevelMeter {
  readonly #reader = new SampleReader();
  readonly #sound: number[] = [];
  readonly #speech: number[] = [];
  readonly #powers = new Float64Array(2);
  #count = 0;

  push(piece: Uint8Array): void {
    for (const sample of this.#reader.read(piece)) {
      // Samples alternate between the channels: an even count is sound, an odd one speech. The
      // count lives on between pieces, so a frame may begin in one and end in another.
      (this.#powers[this.#count % 2] as number) += sample ** 2;
      this.#count += 1;
      if (this.#count === 2 * FRAME_SAMPLES) this.#endFrame();
    }
  }

  /**
   * Samples after the last full frame are left out.
   */
  finish(): HeardLevels {
    return { sound: Float32Array.from(this.#sound), speech: Float32Array.from(this.#speech) };
  }

  #endFrame(): void {
    // The root of the mean square, as a share of full scale: samples that all are 16384 give 16384
    // / 32768 = 0.5, which `toDb` then turns into decibels.
    const [sound, speech] = this.#powers.map((power) => toDb(Math.sqrt(power / FRAME_SAMPLES) / FULL_SCALE));
    this.#sound.push(sound as number);
    this.#speech.push(speech as number);
    this.#powers.fill(0);
    this.#count = 0;
  }
}
