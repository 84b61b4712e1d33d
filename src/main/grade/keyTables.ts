import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { bakeKeyLut, KEY_LUT_SIZE } from '#shared/key/chromaKeyMath';
import type { KeyTables } from '#shared/types/exportLayer';
import type { ChromaKey } from '#shared/types/key';
import { tableText } from './tableText';

/** FFmpeg takes long to read a large table, anew for each layer, and colours change more evenly than what stays. */
const COLOR_SIZE = (KEY_LUT_SIZE + 1) / 2;

/** Writes what a key does to colours, for FFmpeg: how much of each stays, and what it looks like then. */
export async function writeKeyTables(folder: string, key: ChromaKey, names: KeyTables): Promise<void> {
  const kept = channelsOf(bakeKeyLut(key), 3, 3, 3);
  const texts = new Map([[names.matte, tableText(kept, KEY_LUT_SIZE, 'Sorvane key matte', 1)]]);
  if (names.color) {
    const colors = channelsOf(bakeKeyLut(key, COLOR_SIZE), 0, 1, 2);
    texts.set(names.color, tableText(colors, COLOR_SIZE, 'Sorvane key colour'));
  }
  for (const [name, text] of texts) {
    await writeFile(join(folder, name), text).catch((error: Error) => {
      throw new Error(`Could not write the chroma key tables: ${error.message}`);
    });
  }
}

/** Three of each entry's four values. */
function channelsOf(table: Float32Array, ...channels: readonly [number, number, number]): Float32Array {
  const picked = new Float32Array((table.length / 4) * 3);
  for (let entry = 0, at = 0; entry < table.length; entry += 4) {
    for (const channel of channels) picked[at++] = table[entry + channel] as number;
  }
  return picked;
}
