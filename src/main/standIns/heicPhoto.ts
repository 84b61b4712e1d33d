// The pictures of a HEIC or AVIF photo, and how they are to be shown.

import { Fields } from './boxes';
import { type HeicItem, type HeicItems, readItems } from './heicItems';

const START_CODE = Buffer.from([0, 0, 0, 1]);
/** Stands before each picture of an AV1 film. */
const NEXT_PICTURE = Buffer.from([0x12, 0]);

export interface HeicPicture {
  readonly columns: number;
  readonly rows: number;
  readonly width: number;
  readonly height: number;
  /** The pictures of all tiles one after another, as FFmpeg reads a film. */
  readonly tiles: Buffer;
}

export interface HeicPhoto extends HeicPicture {
  /** The format in which FFmpeg reads the tiles. */
  readonly format: 'hevc' | 'obu';
  /** White where the photo covers what is behind it. */
  readonly alpha: HeicPicture | null;
  readonly isOverBlack: boolean;
  /** FFmpeg's filters that turn it for showing. */
  readonly turn: readonly string[];
  readonly profile: Buffer | null;
  /** Null where only the pictures themselves tell. */
  readonly colors: StoredColors | null;
}

/** How a photo keeps its colours, in FFmpeg's words. */
export interface StoredColors {
  readonly way: string;
  readonly range: string;
}

/** Ways of keeping colours, by the numbers that files have for them. */
const WAYS: Readonly<Record<number, string>> = { 1: 'bt709', 5: 'smpte170m', 6: 'smpte170m', 9: 'bt2020nc' };
/** How photos keep their colours that don't say it. */
export const USUAL_COLORS: StoredColors = { way: 'smpte170m', range: 'pc' };
const HDR_LIGHT = [16, 18];

/** Null for a file that FFmpeg reads right: an AVIF photo of one picture that is shown as it is stored. */
export function readHeicPhoto(file: Buffer): HeicPhoto | null {
  const items = readItems(file);
  if (!items) return null;
  const { photoId, alphaId, isOverBlack, get } = items;
  const photo = get(photoId);
  const types = [photo, ...photo.partIds.map(get)].map(({ type }) => type);
  const turn = photo.properties.flatMap(({ name, content }) => turnFilters(name, content[0] ?? 0));
  const colors = [photo, ...photo.partIds.slice(0, 1).map(get)].flatMap((item) => all(item, 'colr'));
  const profile = colors.find((color) => /^(prof|rICC)$/.test(color.toString('latin1', 0, 4)));
  const isPlain = photo.type === 'av01' && alphaId === null && turn.length === 0 && !profile;
  const format = types.includes('hvc1') ? 'hevc' : 'obu';
  if (format === 'obu' && (isPlain || !types.includes('av01'))) return null;

  const stored = colors.find((color) => color.toString('latin1', 0, 4) === 'nclx');
  return {
    ...readPicture(photo, items, file.length),
    format,
    alpha: alphaId === null ? null : readPicture(get(alphaId), items, file.length),
    isOverBlack,
    turn,
    profile: profile?.subarray(4) ?? null,
    colors: stored ? readColors(stored) : null,
  };
}

function readPicture(picture: HeicItem, { get }: HeicItems, fileSize: number): HeicPicture {
  const tiles = picture.partIds.length > 0 ? picture.partIds.map(get) : [picture];
  const grid =
    picture.type === 'grid' ? readGrid(picture.content) : { columns: 1, rows: 1, ...sizeOf(picture) };
  if (tiles.length !== grid.columns * grid.rows) throw new Error('Some tiles are missing.');
  // One that names the same bytes again and again would fill the memory.
  if (tiles.reduce((sum, { content }) => sum + content.length, 0) > fileSize)
    throw new Error('Tiles overlap.');
  return { ...grid, tiles: Buffer.concat(tiles.flatMap(asStream)) };
}

function readGrid(content: Buffer): Omit<HeicPicture, 'tiles'> {
  const fields = new Fields(content, 1);
  const size = (fields.number(1) & 1) === 1 ? 4 : 2;
  const [rows, columns] = [fields.number(1) + 1, fields.number(1) + 1];
  return { rows, columns, width: fields.number(size), height: fields.number(size) };
}

function sizeOf(photo: HeicItem): { width: number; height: number } {
  const fields = new Fields(all(photo, 'ispe')[0] ?? Buffer.alloc(0), 4);
  return { width: fields.number(4), height: fields.number(4) };
}

function all({ properties }: HeicItem, name: string): Buffer[] {
  return properties.filter((property) => property.name === name).map(({ content }) => content);
}

/** What a decoder has to know first, and then the picture: each piece behind a mark in place of its length. */
function asStream(tile: HeicItem): Buffer[] {
  if (tile.type === 'av01') {
    const isMarked = tile.content.subarray(0, 2).equals(NEXT_PICTURE);
    return [...(isMarked ? [] : [NEXT_PICTURE]), tile.content];
  }
  const [setup = Buffer.alloc(0)] = all(tile, 'hvcC');
  const pieces: Buffer[] = [];
  const fields = new Fields(setup, 21);
  const lengthSize = (fields.number(1) & 3) + 1;
  for (let kinds = fields.number(1); kinds > 0; kinds--) {
    fields.number(1);
    for (let left = fields.number(2); left > 0; left--) pieces.push(fields.bytes(fields.number(2)));
  }
  const picture = new Fields(tile.content);
  for (let left = tile.content.length; left > lengthSize; ) {
    const length = picture.number(lengthSize);
    pieces.push(picture.bytes(length));
    left -= lengthSize + length;
  }
  return pieces.flatMap((piece) => [START_CODE, piece]);
}

function readColors(stored: Buffer): StoredColors {
  const fields = new Fields(stored, 6);
  const [light, way, range] = [fields.number(2), fields.number(2), fields.number(1)];
  if (HDR_LIGHT.includes(light)) throw new Error('Its HDR colours are not known.');
  return { way: WAYS[way] ?? USUAL_COLORS.way, range: range >= 128 ? 'pc' : 'tv' };
}

/** Quarter turns go against the clock. */
function turnFilters(name: string, value: number): string[] {
  if (name === 'imir') return [(value & 1) === 0 ? 'vflip' : 'hflip'];
  if (name !== 'irot') return [];
  return [[], ['transpose=cclock'], ['hflip', 'vflip'], ['transpose=clock']][value & 3] ?? [];
}
