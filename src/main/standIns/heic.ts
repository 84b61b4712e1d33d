// HEIC, the usual photo of iPhones: a file of HEVC pictures, mostly small tiles of a large one. Older versions of FFmpeg
// don't read it, newer ones take a tile for the whole, and few browsers show it. AVIF photos are laid out in the same way;
// of those, browsers show all, and FFmpeg only the plain ones.

import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { askDisk } from '#desktop/host/mediaDisks';
import { inRunFolder } from '#desktop/host/runFolders';
import { HEIC_IS_UNREADABLE } from '#shared/media/importFaults';
import { profileFilter } from '../colors/photoColors';
import { WITH_SCREEN_COLORS } from '../colors/pngColors';
import { EXACT_COLORS } from '../ffmpeg/exactColors';
import { readLines } from '../ffmpeg/readLines';
import {
  type HeicPhoto,
  type HeicPicture,
  readHeicPhoto,
  type StoredColors,
  USUAL_COLORS,
} from './heicPhoto';
import { standIn, writeWithFfmpeg } from './standIn';

const HEIC_BRANDS = ['heic', 'heix', 'heim', 'heis', 'hevc', 'hevx', 'mif1', 'msf1'];
const AVIF = 'avif';

/** A copy of such a photo in the colours of an ordinary screen; null for any other file, and where none is needed. */
export async function heicAsPng(path: string, head: Buffer): Promise<string | null> {
  const brand = head.toString('latin1', 4, 8) === 'ftyp' ? head.toString('latin1', 8, 12) : '';
  if (![...HEIC_BRANDS, AVIF].includes(brand)) return null;
  const photo = describePhoto(await askDisk(path, () => readFile(path)), brand);
  return photo && (await standIn(path, '.png', (part) => writePng(photo, part)));
}

function describePhoto(file: Buffer, brand: string): HeicPhoto | null {
  try {
    return readHeicPhoto(file);
  } catch (error) {
    // FFmpeg may still make something of it.
    if (brand === AVIF) return null;
    throw new Error(HEIC_IS_UNREADABLE, { cause: error });
  }
}

async function writePng(photo: HeicPhoto, part: string): Promise<void> {
  await inRunFolder('velloc-photo', async (folder) => {
    const { alpha, isOverBlack, turn, profile } = photo;
    const input = async (name: string, { tiles }: HeicPicture) => {
      const film = join(folder, name);
      await writeFile(film, tiles);
      return ['-f', photo.format, '-i', film];
    };
    const seen = await input('tiles', photo);
    const { way, range } = photo.colors ?? (await colorsOfFilm(seen));
    const colors = [`scale=in_color_matrix=${way}:in_range=${range}:${EXACT_COLORS}`, 'format=gbrp|gbrp10le'];
    const shown = [
      ...turn,
      (profile && (await profileFilter(profile, join(folder, 'profile.cube')))) ??
        `format=${alpha ? 'rgba' : 'rgb24'}`,
      WITH_SCREEN_COLORS,
    ];
    const merged = ['alphamerge', ...(isOverBlack ? ['unpremultiply=inplace=1'] : [])];
    const graph = alpha
      ? `[1:v]${together(alpha, ['format=gray'])}[alpha];` +
        `[0:v]${together(photo, [...colors, 'format=gbrap'])}[seen];[seen][alpha]${[...merged, ...shown].join()}`
      : `${together(photo, colors)},${shown.join()}`;
    const inputs = [...seen, ...(alpha ? await input('alpha', alpha) : [])];
    const output = ['-frames:v', '1', '-update', '1', '-compression_level', '1', '-pred', 'up', part];
    await writeWithFfmpeg([...inputs, '-filter_complex', graph, ...output], { folder });
  });
}

/** The last tiles reach beyond the picture. */
function together({ columns, rows, width, height }: HeicPicture, convert: readonly string[]): string {
  return [`tile=${columns}x${rows}`, ...convert, `crop=${width}:${height}:0:0`].join();
}

async function colorsOfFilm(input: readonly string[]): Promise<StoredColors> {
  const entries = ['-show_entries', 'stream=color_range,color_space', '-of', 'default=nk=0:nw=1'];
  const said: Record<string, string> = {};
  await readLines([...entries, ...input], (line) => {
    const [name = '', value = ''] = line.split('=');
    if (value !== 'unknown') said[name] = value;
  });
  return {
    way: said.color_space ?? USUAL_COLORS.way,
    range: said.color_range ?? USUAL_COLORS.range,
  };
}
