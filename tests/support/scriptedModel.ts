/*
 * Writes a speech model file whose numbers are made by rule, so that its answer comes from a
 * script and not from sound. Two things share each vector: the first 80 numbers name a token, the
 * last 16 hold a time. `wordPositions` puts the next word and a word's time into the decoder
 * positions, `framePositions` puts the time into each encoder frame, and `timeAttention` lets the
 * two find each other. Most other weights are zero, which keeps the layers from disturbing this.
 */
import { writeFile } from 'node:fs/promises';

/** What a scripted model hears: words at their seconds; null begins and ends a caption line. */
export type SpeechScript = readonly (readonly [sec: number, word: string | null])[];

// A whisper model of the size "small.en", but for its tiny width.
const WIDTH = 96;
const HEADS = 12;
const LAYERS = 12;
const VOCABULARY = 51864;
const POSITIONS = 448;
const FRAMES = 1500;
const MELS = 80;
const FRAMES_PER_SEC = 50;
const END_TOKEN = 50256;
const FIRST_TIME_TOKEN = 50363;
/** The last numbers of each vector carry the time code. */
const CODE = WIDTH - 16;

/**
 * Writes a speech model with which the real recogniser hears this script, whatever the sound: each position of the
 * decoder names the next word, and its attention points at that word's time. It knows 30 seconds. `prompt` is what
 * the recogniser is given to read first.
 */
export async function writeScriptedModel(path: string, prompt: string, script: SpeechScript): Promise<void> {
  const words = [...new Set(script.flatMap(([, word]) => (word === null ? [] : [word])))];
  const vocabulary = [
    ...Array.from({ length: 256 }, (_, byte) => Buffer.from([byte])),
    ...words.map((word) => Buffer.from(word)),
  ];
  const ids = new Map(vocabulary.map((word, id) => [word.toString('latin1'), id]));
  const parts: Buffer[] = [];
  const ints = (...values: readonly number[]) => parts.push(Buffer.from(Int32Array.from(values).buffer));
  // Without `data` the tensor is all zeros. The whole underlying buffer is written, so `data` must
  // not be a view onto part of a larger one.
  const tensor = (name: string, dims: readonly number[], data?: Float32Array, isHalf = false) => {
    ints(dims.length, name.length, isHalf ? 1 : 0, ...dims);
    const values = data ?? new Float32Array(dims.reduce((product, dim) => product * dim, 1));
    parts.push(Buffer.from(name), Buffer.from((isHalf ? halfFloats(values) : values).buffer));
  };

  ints(0x67676d6c, VOCABULARY, FRAMES, WIDTH, HEADS, LAYERS, POSITIONS, WIDTH, HEADS, LAYERS, MELS, 1);
  ints(MELS, 201);
  const mels = new Float32Array(MELS * 201);
  for (let mel = 0; mel < MELS; mel++) mels.fill(0.01, mel * 201 + 2 * mel, mel * 201 + 2 * mel + 3);
  parts.push(Buffer.from(mels.buffer));
  ints(vocabulary.length);
  for (const word of vocabulary) {
    ints(word.length);
    parts.push(word);
  }

  const tokens = tokenVectors();
  // A null at 2.5 seconds becomes 50363 + 125 = 50488.
  const said = script.map(([sec, word]) =>
    word === null ? FIRST_TIME_TOKEN + Math.round(sec * FRAMES_PER_SEC) : (ids.get(latin(word)) ?? 0),
  );
  const ones = new Float32Array(WIDTH).fill(1);
  tensor('encoder.positional_embedding', [WIDTH, FRAMES], framePositions());
  // Convolutions of zeros let nothing of the sound through; what is left for the encoder is the
  // time in its positions.
  tensor('encoder.conv1.weight', [3, MELS, WIDTH], undefined, true);
  tensor('encoder.conv1.bias', [1, WIDTH]);
  tensor('encoder.conv2.weight', [3, WIDTH, WIDTH], undefined, true);
  tensor('encoder.conv2.bias', [1, WIDTH]);
  tensor('encoder.ln_post.weight', [WIDTH], ones);
  tensor('encoder.ln_post.bias', [WIDTH]);
  tensor(
    'decoder.positional_embedding',
    [WIDTH, POSITIONS],
    wordPositions(tokens, [...said, END_TOKEN], tokenCount(prompt, ids) + 1, script),
  );
  tensor('decoder.token_embedding.weight', [WIDTH, VOCABULARY], tokens, true);
  tensor('decoder.ln.weight', [WIDTH], ones);
  tensor('decoder.ln.bias', [WIDTH]);

  const square = [WIDTH, WIDTH];
  const look = timeAttention();
  for (const side of ['encoder', 'decoder']) {
    for (let layer = 0; layer < LAYERS; layer++) {
      const block = `${side}.blocks.${layer}`;
      for (const attention of side === 'encoder' ? ['attn'] : ['attn', 'cross_attn']) {
        const isCross = attention === 'cross_attn';
        const place = `${block}.${attention}`;
        tensor(`${place}_ln.weight`, [WIDTH], isCross ? ones : undefined);
        tensor(`${place}_ln.bias`, [WIDTH]);
        tensor(`${place}.query.weight`, square, isCross ? look : undefined, true);
        tensor(`${place}.query.bias`, [WIDTH]);
        tensor(`${place}.key.weight`, square, isCross ? look : undefined, true);
        // With these at zero, attention adds nothing to the state, so the word held by the
        // position survives all layers. Cross attention still spreads its weights over the frames,
        // and these tell the word's time.
        for (const part of ['value', 'out']) {
          tensor(`${place}.${part}.weight`, square, undefined, true);
          tensor(`${place}.${part}.bias`, [WIDTH]);
        }
      }
      tensor(`${block}.mlp_ln.weight`, [WIDTH]);
      tensor(`${block}.mlp_ln.bias`, [WIDTH]);
      tensor(`${block}.mlp.0.weight`, [WIDTH, 4 * WIDTH], undefined, true);
      tensor(`${block}.mlp.0.bias`, [4 * WIDTH]);
      tensor(`${block}.mlp.2.weight`, [4 * WIDTH, WIDTH], undefined, true);
      tensor(`${block}.mlp.2.bias`, [WIDTH]);
    }
  }
  await writeFile(path, Buffer.concat(parts));
}

/** As many tokens as the recogniser makes of a text: the longest known pieces of each word. */
function tokenCount(text: string, ids: ReadonlyMap<string, number>): number {
  let count = 0;
  for (const word of text.match(/'s|'t|'re|'ve|'m|'ll|'d| ?[A-Za-z]+| ?[0-9]+| ?[^\sA-Za-z0-9]+|\s+/g) ??
    []) {
    for (let from = 0; from < word.length; count++) {
      let to = word.length;
      // For plain ASCII this stops at one character at the latest, as each single byte is in the
      // vocabulary.
      while (!ids.has(word.slice(from, to))) to--;
      from = to;
    }
  }
  return count;
}

/** A vector of its own for each token, of ones and minus ones. */
function tokenVectors(): Float32Array {
  // A fixed seed, so each run gives the same vectors. The last 16 numbers of each stay 0, so that
  // the time code favours no token.
  let seed = 1;
  const sign = () => {
    seed ^= seed << 13;
    seed ^= seed >>> 17;
    seed ^= seed << 5;
    return seed & 64 ? 1 : -1;
  };
  const vectors = new Float32Array(VOCABULARY * WIDTH);
  for (let token = 0; token < VOCABULARY; token++) {
    for (let at = 0; at < CODE; at++) vectors[token * WIDTH + at] = sign();
  }
  return vectors;
}

/** A frame's place on four clock faces. */
function timeCode(frame: number): number[] {
  // Periods in frames, 50 to the second. The slowest face takes 1600, more than the 1500 frames
  // there are, so no two frames share a code; the faster ones set near frames further apart.
  return [1600, 300, 100, 60].flatMap((period) => {
    const angle = (2 * Math.PI * frame) / period;
    return [Math.cos(angle), Math.sin(angle)];
  });
}

function setCode(vectors: Float32Array, index: number, frame: number, gain: number): void {
  for (const [at, value] of timeCode(frame).entries()) {
    vectors[index * WIDTH + CODE + at] = gain * value;
    // The negated copy brings the sum to zero, so the code does not shift the mean that layer norm
    // subtracts.
    vectors[index * WIDTH + CODE + 8 + at] = -gain * value;
  }
}

function framePositions(): Float32Array {
  const positions = new Float32Array(FRAMES * WIDTH);
  for (let frame = 0; frame < FRAMES; frame++) setCode(positions, frame, frame, 1);
  return positions;
}

function wordPositions(
  tokens: Float32Array,
  said: readonly number[],
  first: number,
  script: SpeechScript,
): Float32Array {
  const heardSecs = script.flatMap(([sec, word]) => (word === null ? [] : [sec]));
  const positions = new Float32Array(POSITIONS * WIDTH);
  for (let position = 0; position < POSITIONS; position++) {
    // With a prompt of 3 tokens `first` is 4: positions 0 to 4 name the first entry, position 5
    // the second, and positions past the end repeat the end token.
    const token = said[Math.min(Math.max(position - first, 0), said.length - 1)] ?? END_TOKEN;
    for (let at = 0; at < CODE; at++) {
      // Eight times the token's vector outweighs the vector of the token just read, which is added
      // at single strength.
      positions[position * WIDTH + at] = 8 * (tokens[token * WIDTH + at] ?? 0);
    }
    // To find the words' times it reads them again from position 2 on, without the prompt.
    const sec = position < 2 ? 0 : (heardSecs[Math.min(position - 2, heardSecs.length - 1)] ?? 0);
    setCode(positions, position, FRAMES_PER_SEC * sec, 12);
  }
  return positions;
}

function timeAttention(): Float32Array {
  const weights = new Float32Array(WIDTH * WIDTH);
  for (let head = 0; head < HEADS; head++) {
    // Each head fills its own 8 rows, 12 * 8 = 96 in all, from the same 8 code numbers. Query and
    // key both use these weights, so the score is highest where word and frame hold the same time.
    for (let at = 0; at < 8; at++) weights[(head * 8 + at) * WIDTH + CODE + at] = 2;
  }
  return weights;
}

function halfFloats(values: Float32Array): Uint16Array {
  const bits = new Uint32Array(values.buffer, values.byteOffset, values.length);
  return Uint16Array.from(bits, (bit) => {
    // Moves the exponent bias from 127 to 15: the number 1 has 127 - 112 = 15 and becomes 0x3c00.
    // Values too small turn to zero. Inputs must stay below 65536, as the 0, 1, -1 and 2 written
    // here do.
    const exponent = ((bit >>> 23) & 255) - 112;
    return ((bit >>> 16) & 0x8000) | (exponent <= 0 ? 0 : (exponent << 10) | ((bit >>> 13) & 1023));
  });
}

function latin(word: string): string {
  return Buffer.from(word).toString('latin1');
}
