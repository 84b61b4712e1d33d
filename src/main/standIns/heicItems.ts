// A HEIC file holds several items: the photo's tiles, small versions of it and notes of the camera. A table tells where
// each of them lies, what it is and what describes it.

import { boxesIn, boxIn, Fields, type FileBox } from './boxes';

export interface HeicItem {
  readonly type: string;
  readonly content: Buffer;
  /** What describes it: its size, its colours, its turn. In the order in which they are to be followed. */
  readonly properties: readonly FileBox[];
  /** The items that it is put together from. */
  readonly partIds: readonly number[];
}

export interface HeicItems {
  readonly photoId: number;
  /** What shows through the photo, as a picture of its own; null where nothing does. */
  readonly alphaId: number | null;
  /** Whether the photo is stored as it looks over black. */
  readonly isOverBlack: boolean;
  readonly get: (id: number) => HeicItem;
}

/** Null for a file that isn't laid out so. */
export function readItems(file: Buffer): HeicItems | null {
  const meta = boxIn(file, 'meta')?.subarray(4);
  const [primary, infos, places, properties] = ['pitm', 'iinf', 'iloc', 'iprp'].map(
    (name) => meta && boxIn(meta, name),
  );
  if (!meta || !primary || !infos || !places || !properties) return null;
  const types = readTypes(infos);
  const contents = readContents(places, file, boxIn(meta, 'idat') ?? Buffer.alloc(0));
  const described = readProperties(properties);
  const references = boxIn(meta, 'iref');
  const parts = readReferences(references, 'dimg');
  const photoId = new Fields(primary, 4).number(primary[0] === 0 ? 2 : 4);
  const [alphaId = null] = [...readReferences(references, 'auxl')].flatMap(([id, besides]) =>
    besides.includes(photoId) && described.get(id)?.some(saysAlpha) ? [id] : [],
  );
  return {
    photoId,
    alphaId,
    isOverBlack: readReferences(references, 'prem').has(photoId),
    get: (id) => ({
      type: types.get(id) ?? '',
      content: contents.get(id) ?? Buffer.alloc(0),
      properties: described.get(id) ?? [],
      partIds: parts.get(id) ?? [],
    }),
  };
}

function readTypes(infos: Buffer): Map<number, string> {
  const types = new Map<number, string>();
  for (const { name, content } of boxesIn(infos.subarray(infos[0] === 0 ? 6 : 8))) {
    const version = content[0] ?? 0;
    if (name !== 'infe' || version < 2) continue;
    const fields = new Fields(content, 4);
    const id = fields.number(version === 2 ? 2 : 4);
    fields.number(2);
    types.set(id, fields.bytes(4).toString('latin1'));
  }
  return types;
}

/** An item may lie in pieces, in the file or in a box of the table's own. */
function readContents(places: Buffer, file: Buffer, own: Buffer): Map<number, Buffer> {
  const contents = new Map<number, Buffer>();
  const version = places[0] ?? 0;
  const fields = new Fields(places, 4);
  const [offsetAndLength, baseAndIndex] = [fields.number(1), fields.number(1)];
  const idSize = version < 2 ? 2 : 4;
  let copiedBytes = 0;
  for (let left = fields.number(idSize); left > 0; left--) {
    const id = fields.number(idSize);
    const source = version > 0 && (fields.number(2) & 15) === 1 ? own : file;
    fields.number(2);
    const base = fields.number(baseAndIndex >> 4);
    const pieceCount = fields.number(2);
    // Without a length each of them goes on to the end.
    if (pieceCount > 1 && (offsetAndLength & 15) === 0) throw new Error('Pieces overlap.');
    const pieces = Array.from({ length: pieceCount }, () => {
      if (version > 0) fields.number(baseAndIndex & 15);
      const start = base + fields.number(offsetAndLength >> 4);
      const length = fields.number(offsetAndLength & 15);
      return source.subarray(start, length > 0 ? start + length : undefined);
    });
    if (pieceCount > 1) copiedBytes += pieces.reduce((sum, { length }) => sum + length, 0);
    if (copiedBytes > file.length) throw new Error('Pieces overlap.');
    contents.set(id, pieces.length === 1 ? (pieces[0] as Buffer) : Buffer.concat(pieces));
  }
  return contents;
}

function readProperties(properties: Buffer): Map<number, FileBox[]> {
  const all = [...boxesIn(boxIn(properties, 'ipco') ?? Buffer.alloc(0))];
  const described = new Map<number, FileBox[]>();
  const links = boxIn(properties, 'ipma') ?? Buffer.alloc(8);
  const fields = new Fields(links, 4);
  const isWide = ((links[3] ?? 0) & 1) === 1;
  for (let left = fields.number(4); left > 0; left--) {
    const id = fields.number(links[0] === 0 ? 2 : 4);
    const numbers = Array.from({ length: fields.number(1) }, () =>
      isWide ? fields.number(2) & 0x7fff : fields.number(1) & 0x7f,
    );
    described.set(
      id,
      numbers.flatMap((number) => all[number - 1] ?? []),
    );
  }
  return described;
}

/** Cameras also store how far away things are, and how bright. */
function saysAlpha({ name, content }: FileBox): boolean {
  return name === 'auxC' && /:alpha\0|:auxid:1\0/.test(content.toString('latin1'));
}

/** The items that others name for one purpose. */
function readReferences(references: Buffer | null, purpose: string): Map<number, number[]> {
  const named = new Map<number, number[]>();
  if (!references) return named;
  const idSize = references[0] === 0 ? 2 : 4;
  for (const { name, content } of boxesIn(references.subarray(4))) {
    if (name !== purpose) continue;
    const fields = new Fields(content);
    const id = fields.number(idSize);
    named.set(
      id,
      Array.from({ length: fields.number(2) }, () => fields.number(idSize)),
    );
  }
  return named;
}
