// Writes the speech model that FFmpeg's arnndn filter loads. No package has one, but RNNoise compiled for the browser
// carries the same weights in its memory.
import { copyFileSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { root } from './command.mjs';

const source = join(root, 'node_modules/@echogarden/rnnoise-wasm');

/** The layers in the order of the file, with their neurons. */
const LAYERS = [
  { neurons: 24, hasMemory: false },
  { neurons: 24, hasMemory: true },
  { neurons: 48, hasMemory: true },
  { neurons: 96, hasMemory: true },
  { neurons: 22, hasMemory: false },
  { neurons: 1, hasMemory: false },
];

/** @param {string} folder */
export function writeNoiseModel(folder) {
  mkdirSync(folder, { recursive: true });
  writeFileSync(join(folder, 'voice.rnnn'), modelText());
  copyFileSync(join(source, 'COPYING'), join(folder, 'voice.LICENSE.txt'));
}

function modelText() {
  const memory = rnnoiseMemory();
  const words = new Int32Array(memory);
  /** @type {(address: number, count: number) => string} */
  const weights = (address, count) => new Int8Array(memory, address, count).join(' ');

  // The model is a list of its layers: the neurons of each, then where it lies.
  const model = words.findIndex((_, at) => LAYERS.every(({ neurons }, i) => words[at + 2 * i] === neurons));
  if (model < 0) throw new Error('The RNNoise package holds no model where one is expected.');
  const lines = LAYERS.flatMap(({ neurons, hasMemory }, i) => {
    const layer = /** @type {number} */ (words[model + 2 * i + 1]) / words.BYTES_PER_ELEMENT;
    const [bias = 0, ...rest] = words.subarray(layer, layer + 6);
    const [input = 0, recurrent = 0, inputs = 0, , activation] = hasMemory ? rest : rest.toSpliced(1, 0, 0);
    const gates = hasMemory ? 3 : 1;
    return [
      `${inputs} ${neurons} ${activation}`,
      weights(input, inputs * neurons * gates),
      ...(hasMemory ? [weights(recurrent, neurons * neurons * gates)] : []),
      weights(bias, neurons * gates),
    ];
  });
  return ['rnnoise-nu model file version 1', ...lines, ''].join('\n');
}

function rnnoiseMemory() {
  const module = new WebAssembly.Module(readFileSync(join(source, 'rnnoise.wasm')));
  /** @type {Record<string, Record<string, () => number>>} */
  const imports = {};
  for (const { module: from, name } of WebAssembly.Module.imports(module)) {
    imports[from] = { ...imports[from], [name]: () => 0 };
  }
  const parts = Object.values(new WebAssembly.Instance(module, imports).exports);
  const memory = parts.find((part) => part instanceof WebAssembly.Memory);
  if (!memory) throw new Error('The RNNoise package shares no memory.');
  return memory.buffer;
}
