// HEIC, the usual photo of iPhones: a file of HEVC pictures, mostly small tiles of a large one. Older versions of FFmpeg
// don't read it, newer ones take a tile for the whole, and few browsers show it.

import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { askDisk } from '#desktop/host/mediaDisks';
import { inRunFolder } from '#desktop/host/runFolders';
import { HEIC_IS_UNREADABLE } from '#shared/media/importFaults';
import { profileFilter } from '../colors/photoColors';
import { EXACT_COLORS } from '../ffmpeg/exactColors';
import { readLines } from '../media/measure';
import { Fields } from './boxes';
import { type HeicItem, type HeicItems, readItems } from './heicItems';
import { standIn, writeWithFfmpeg } from './standIn';

const HEIC_BRANDS = ['heic', 'heix', 'heim', 'heis', 'hevc', 'hevx', 'mif1', 'msf1'];
const START_CODE = Buffer.from([0, 0, 0, 1]);

interface Photo {
  readonly columns: number;
  readonly rows: number;
  readonly width: number;
  readonly height: number;
  /** One after another, as FFmpeg reads a film. */
  readonly tiles: Buffer;
  /** FFmpeg's filters that turn it for showing. */
  readonly turn: readonly string[];
  readonly profile: Buffer | null;
  /** Null where only the pictures themselves tell. */
  readonly colors: StoredColors | null;
}

/** In FFmpeg's words. */
interface StoredColors {
  readonly way: string;
  readonly range: string;
}

/** By the numbers that files have for them. */
const WAYS: Readonly<Record<number, string>> = { 1: 'bt709', 5: 'smpte170m', 6: 'smpte170m', 9: 'bt2020nc' };
/** Of photos that don't say. */
const USUAL_COLORS: StoredColors = { way: 'smpte170m', range: 'pc' };
const HDR_LIGHT = [16, 18];

/** A copy of a HEIC photo in the colours of an ordinary screen; null for any other file. */
export async function heicAsPng(path: string, head: Buffer): Promise<string | null> {
  const start = head.toString('latin1', 0, 12);
  if (start.slice(4, 8) !== 'ftyp' || !HEIC_BRANDS.includes(start.slice(8))) return null;
  const photo = describePhoto(await askDisk(path, () => readFile(path)));
  return photo && (await standIn(path, '.png', (part) => writePng(photo, part)));
}

function describePhoto(file: Buffer): Photo | null {
  try {
    const items = readItems(file);
    return items && isHevc(items) ? readPhoto(items, file.length) : null;
  } catch (error) {
    throw new Error(HEIC_IS_UNREADABLE, { cause: error });
  }
}

/** AVIF photos are laid out in the same way. */
function isHevc({ photoId, get }: HeicItems): boolean {
  const photo = get(photoId);
  return [photo.type, ...photo.partIds.map((id) => get(id).type)].includes('hvc1');
}

function readPhoto({ photoId, get }: HeicItems, fileSize: number): Photo {
  const photo = get(photoId);
  const tiles = photo.type === 'hvc1' ? [photo] : photo.partIds.map(get);
  const grid = photo.type === 'grid' ? readGrid(photo.content) : { columns: 1, rows: 1, ...sizeOf(photo) };
  if (tiles.length !== grid.columns * grid.rows) throw new Error('Some tiles are missing.');
  // One that names the same bytes again and again would fill the memory.
  if (tiles.reduce((sum, { content }) => sum + content.length, 0) > fileSize)
    throw new Error('Tiles overlap.');
  const colors = [photo, ...tiles.slice(0, 1)].flatMap((item) => all(item, 'colr'));
  const profile = colors.find((color) => /^(prof|rICC)$/.test(color.toString('latin1', 0, 4)));
  const stored = colors.find((color) => color.toString('latin1', 0, 4) === 'nclx');
  return {
    ...grid,
    tiles: Buffer.concat(tiles.flatMap(asStream)),
    turn: photo.properties.flatMap(({ name, content }) => turnFilters(name, content[0] ?? 0)),
    profile: profile?.subarray(4) ?? null,
    colors: stored ? readColors(stored) : null,
  };
}

function readGrid(content: Buffer): Pick<Photo, 'columns' | 'rows' | 'width' | 'height'> {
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

async function writePng(photo: Photo, part: string): Promise<void> {
  await inRunFolder('velloc-photo', async (folder) => {
    const tiles = join(folder, 'tiles.hevc');
    await writeFile(tiles, photo.tiles);
    const { way, range } = photo.colors ?? (await colorsOfFilm(tiles));
    const { columns, rows, width, height, turn, profile } = photo;
    const filters = [
      `tile=${columns}x${rows}`,
      `scale=in_color_matrix=${way}:in_range=${range}:${EXACT_COLORS}`,
      'format=gbrp|gbrp10le',
      `crop=${width}:${height}:0:0`,
      ...turn,
      (profile && (await profileFilter(profile, join(folder, 'profile.cube')))) ?? 'format=rgb24',
    ];
    const output = ['-frames:v', '1', '-update', '1', '-compression_level', '1', '-pred', 'up', part];
    await writeWithFfmpeg(['-f', 'hevc', '-i', tiles, '-vf', filters.join(), ...output], { folder });
  });
}

async function colorsOfFilm(path: string): Promise<StoredColors> {
  const entries = [
    '-f',
    'hevc',
    '-show_entries',
    'stream=color_range,color_space',
    '-of',
    'default=nk=0:nw=1',
  ];
  const said: Record<string, string> = {};
  await readLines([...entries, path], (line) => {
    const [name = '', value = ''] = line.split('=');
    if (value !== 'unknown') said[name] = value;
  });
  return {
    way: said.color_space ?? USUAL_COLORS.way,
    range: said.color_range ?? USUAL_COLORS.range,
  };
}

/** Quarter turns go against the clock. */
function turnFilters(name: string, value: number): string[] {
  if (name === 'imir') return [(value & 1) === 0 ? 'vflip' : 'hflip'];
  if (name !== 'irot') return [];
  return [[], ['transpose=cclock'], ['hflip', 'vflip'], ['transpose=clock']][value & 3] ?? [];
}
