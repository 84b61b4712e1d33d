/*
 * Makes tiny films and photos whose colours are stored in unusual ways and checks what becomes of
 * them in exports, and for films also in preview copies and filmstrips. Each path ends in one
 * pixel from the middle of a picture, which may stray by 3 from the colour expected. Profiles and
 * PNG parts are put together byte by byte, so a case can also be damaged on purpose. Many cases
 * run at once in one shared folder, so each needs a file name of its own.
 */
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { deflateSync } from 'node:zlib';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { readyPlan } from '#main/export/readyPlan';
import { renderSequence } from '#main/imageSequence/renderSequence';
import { Filmstrips } from '#main/media/filmstrip';
import { PreviewCopies } from '#main/media/previewCopies';
import { probeMedia } from '#main/media/probe';
import { buildExportPlan } from '#shared/export/exportPlan';
import type { ProxyProgress } from '#shared/types/media';
import type { Clip, MediaAsset } from '#shared/types/project';
import { aClip, anAsset, anEvent, aProject } from '../support/documents';
import { runFfmpeg } from '../support/ffmpeg';
import { renderPicture } from './render';

// Files that don't hold their colours as an ordinary screen shows them. The colours expected of photos and HDR
// films are those that Chromium showed of the same files.

let folder: string;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
});
afterAll(() => rm(folder, { recursive: true }));

type Rgb = [number, number, number];

/** Players take movies with fewer lines for older ones. */
const SIZE = { width: 64, height: 720 };

/**
 * Sends one clip through the same plan and renderer as a real export and reads the result back.
 * The asset's fields come after the size and the clip's after the defaults, so a case can override
 * either.
 */
async function exported(path: string, asset: Partial<MediaAsset>, clip: Partial<Clip> = {}): Promise<Rgb> {
  const project = aProject();
  project.canvas = { ...project.canvas, width: 64, height: 36 };
  project.assets.push(anAsset({ id: 'media', path, ...SIZE, ...asset }));
  project.clips.push(aClip({ assetId: 'media', sourceOutSec: 0.1, ...clip }));
  const { signal } = new AbortController();
  // Exports run at the same time, so each gets its own folder for what the plan needs; FFmpeg
  // works in it too.
  const tables = await mkdtemp(join(folder, 'tables-'));
  const plan = await readyPlan(buildExportPlan(project), tables, signal);
  const output = ['-c:v', 'ffv1', '-f', 'nut', 'pipe:1'];
  return await shown('pipe:0', await renderPicture(plan, output, { workingFolder: tables }));
}

/** The middle of the first picture, read as players read HD video. */
async function shown(path: string, input?: Buffer, matrix = 'bt709'): Promise<Rgb> {
  // The matrix is named because the answer depends on it: the same YUV numbers read with another
  // one give other colours.
  const exactly = `scale=in_color_matrix=${matrix}:flags=accurate_rnd+full_chroma_int,format=rgb24`;
  const middle = ['-frames:v', '1', '-vf', `${exactly},crop=2:2`, '-f', 'rawvideo', 'pipe:1'];
  // The crop leaves four pixels, 12 bytes; the first three are the red, green and blue of one
  // pixel.
  return [...(await runFfmpeg(['-i', path, ...middle], input)).subarray(0, 3)] as Rgb;
}

/**
 * Judges by the worst channel, so one that is far off can't hide behind two good ones.
 */
function expectNear(found: Rgb, wanted: Rgb) {
  const off = found.map((value, channel) => Math.abs(value - (wanted[channel] as number)));
  expect(Math.max(...off), `${found} instead of ${wanted}`).toBeLessThanOrEqual(3);
}

/**
 * Converts with the BT.2020 matrix itself. The options for x265 below merely label the stream, so
 * without this the label and the numbers would disagree.
 */
const HDR = 'scale=out_color_matrix=bt2020:flags=accurate_rnd+full_chroma_int,format=yuv420p10le';
const hdr = (transfer: string) =>
  `-c:v libx265 -x265-params log-level=none:colorprim=bt2020:transfer=${transfer}:colormatrix=bt2020nc`;

test.concurrent.each<[string, string, string, string, string, Rgb]>([
  ['an HLG film', 'hlg.mp4', '0xa08c78', HDR, hdr('arib-std-b67'), [142, 109, 93]],
  ['a PQ film', 'pq.mp4', '0x828282', HDR, hdr('smpte2084'), [136, 136, 136]],
  ['an RGB film', 'rgb.mov', '0xc8501e', 'format=rgb24', '-c:v qtrle', [200, 80, 30]],
  ['Motion JPEG', 'photos.avi', 'black', 'format=yuvj422p,lutyuv=110:83:192', '-q:v 1', [200, 80, 30]],
])('%s has the same colours in its preview copy, on the timeline and in an export', async (...theCase) => {
  const [, name, color, filter, options, wanted] = theCase;
  const path = join(folder, name);
  // The colour becomes RGB before the case's filter sees it. Motion JPEG sets its YUV numbers
  // directly: 110, 83 and 192 give red 110 + 1.402 x 64 = 200, and likewise green 80 and blue 30.
  const source = `color=${color}:s=64x720:r=30:d=0.2,format=gbrp,${filter}`;
  // FFmpeg would choose another codec for AVI by itself.
  const codec = name.endsWith('avi') ? ['-c:v', 'mjpeg'] : [];
  await runFfmpeg(['-f', 'lavfi', '-i', source, ...codec, ...options.split(' '), path]);
  // The finished copy is announced through the callback, so this waits for that. A failed state
  // and a rejected call both have to end the wait, or the test would hang until its time is up.
  const copy = await new Promise<string>((resolve, reject) => {
    const tell = ({ state }: ProxyProgress) => {
      if (state.kind === 'proxy') resolve(state.proxyPath);
      if (state.kind === 'failed') reject(new Error(state.why));
    };
    const copies = new PreviewCopies(join(folder, 'copies'), tell, { hasGraphicsCard: async () => false });
    copies.prepare(path, path).catch(reject);
  });
  expectNear(await shown(copy), wanted);
  const { frames } = await new Filmstrips(join(folder, 'strips')).get(path, 0.2);
  // Pictures of the strip are read with the older matrix, unlike the videos before and after.
  expectNear(await shown(frames[0] as string, undefined, 'bt601'), wanted);
  expectNear(await exported(path, { durationSec: 0.2 }), wanted);
  // Exports the same film once more with a slight movement, which must not change its colours.
  const glide = { events: [anEvent(0, 1, { x: 1 })] };
  expectNear(await exported(path, { durationSec: 0.2 }, glide), wanted);
});

/**
 * Nine numbers are X, Y and Z of red, then of green, then of blue. The three Y add up to about 1,
 * the brightness of white: 0.2412 + 0.69225 + 0.06657.
 */
const DISPLAY_P3 = [0.51512, 0.2412, -0.00105, 0.29198, 0.69225, 0.04189, 0.1571, 0.06657, 0.78407];
const ADOBE_RGB = [0.60974, 0.31111, 0.01947, 0.20528, 0.62567, 0.06087, 0.14919, 0.06322, 0.74457];
const SRGB = [0.43607, 0.22249, 0.01392, 0.38515, 0.71687, 0.09708, 0.14307, 0.06061, 0.7141];

/**
 * Signed numbers with 16 bits after the point, as ICC profiles store them: 2.4 becomes 157286.
 * They have to be signed, since Display P3 has a Z just below zero.
 */
const fixed = (...values: number[]) => {
  const bytes = Buffer.alloc(4 * values.length);
  for (const [index, value] of values.entries()) bytes.writeInt32BE(Math.round(value * 65536), 4 * index);
  return bytes;
};
/**
 * Two bytes for each value, the high one first: 563 becomes 2 and 51.
 */
const words = (...values: number[]) => Buffer.from(values.flatMap((value) => [value >> 8, value & 255]));
/**
 * The same for four bytes: 264 becomes 0, 0, 1, 8.
 */
const bigSize = (size: number) => words(size >> 16, size & 0xffff);

/**
 * The sRGB curve as a formula: a power of 2.4 from 0.04045 on, and below that a straight line with
 * the slope 1 / 12.92.
 */
const SCREEN_CURVE = Buffer.concat([
  Buffer.from('para\0\0\0\0\0\x03\0\0', 'latin1'),
  fixed(2.4, 1 / 1.055, 0.055 / 1.055, 1 / 12.92, 0.04045),
]);
/**
 * A curve with a single entry is a power in 256ths: 563 / 256 is about 2.2. The zero fills the
 * part up to four bytes.
 */
const GAMMA_CURVE = Buffer.concat([Buffer.from('curv\0\0\0\0\0\0\0\x01', 'latin1'), words(563, 0)]);
/**
 * The same power written out as 1024 steps, so both forms must give the same photo. The number of
 * steps has to agree with the count in the bytes before the table.
 */
const powers = Array.from({ length: 1024 }, (_, at) => Math.round((at / 1023) ** (563 / 256) * 65535));
const TABLE_CURVE = Buffer.concat([Buffer.from('curv\0\0\0\0\0\0\x04\0', 'latin1'), words(...powers)]);

/** Only the parts that matter for converting. */
function profile(colors: readonly number[], curve: Buffer): Buffer {
  const parts = [0, 3, 6].map((at) =>
    Buffer.concat([Buffer.from('XYZ \0\0\0\0', 'latin1'), fixed(...colors.slice(at, at + 3))]),
  );
  // The offsets follow from the layout: 128 bytes of head, 4 for the count and 6 entries of 12
  // make 204, where the colours start. Three of them at 20 bytes end at 264, where the one curve
  // lies that all three channels point to. Another entry would shift every offset.
  const list = [...'rgb'].flatMap((color, index) => [
    { name: `${color}XYZ`, at: 204 + 20 * index, size: 20 },
    { name: `${color}TRC`, at: 264, size: curve.length },
  ]);
  const head = Buffer.alloc(128);
  head.write('mntrRGB XYZ ', 12, 'latin1');
  const tags = list.flatMap(({ name, at, size }) => [
    Buffer.from(name, 'latin1'),
    bigSize(at),
    bigSize(size),
  ]);
  return Buffer.concat([head, bigSize(list.length), ...tags, ...parts, curve]);
}

/**
 * 256 / 256 is a power of 1, so the numbers are light itself. The grey photos hold about 117,
 * which is 0.46 of full light and shows as 180 on an sRGB screen.
 */
const LINEAR_CURVE = Buffer.concat([Buffer.from('curv\0\0\0\0\0\0\0\x01', 'latin1'), words(256, 0)]);

function greyProfile(curve: Buffer): Buffer {
  const head = Buffer.alloc(128);
  head.write('mntrGRAYXYZ ', 12, 'latin1');
  // One entry, so the curve starts at 128 + 4 + 12 = 144.
  const tag = [Buffer.from('kTRC', 'latin1'), bigSize(144), bigSize(curve.length)];
  return Buffer.concat([head, bigSize(1), ...tag, curve]);
}

/** JPEG files may hold it in several pieces. */
function inJpeg(photo: Buffer, icc: Buffer): Buffer {
  // Cut at 200 bytes, each piece with its number and the total of 2. The length counts itself and
  // the 14 bytes of name and numbers, hence 16 more than the piece.
  const pieces = [icc.subarray(0, 200), icc.subarray(200)].flatMap((piece, index) => [
    words(0xffe2, piece.length + 16),
    Buffer.from(`ICC_PROFILE\0${String.fromCharCode(index + 1)}\x02`, 'latin1'),
    piece,
  ]);
  // The pieces go right after the two bytes that open every JPEG.
  return Buffer.concat([photo.subarray(0, 2), ...pieces, photo.subarray(2)]);
}

function inPng(photo: Buffer, icc: Buffer): Buffer {
  // The profile's name, its closing zero and a zero for the method come before the data, which PNG
  // wants deflated.
  return withPart(photo, 'iCCP', Buffer.concat([Buffer.from('own\0\0', 'latin1'), deflateSync(icc)]));
}

/** Its checksum is left out: FFmpeg doesn't look. */
function withPart(png: Buffer, name: string, data: Buffer): Buffer {
  const part = [bigSize(data.length), Buffer.from(name, 'latin1'), data, Buffer.alloc(4)];
  // The signature takes 8 bytes and the header part 25, so 33 is the first place for another part,
  // ahead of the image data.
  return Buffer.concat([png.subarray(0, 33), ...part, png.subarray(33)]);
}

// The photo is painted in 0xb96030, which is 185, 96, 48. Rows that expect just this say that the
// profile changes nothing: sRGB, one cut off at byte 280 amid its curve, which runs from 264 to
// 296, and one with colours nine times too strong.
test.concurrent.each<[string, string, Buffer, Rgb]>([
  ['Display P3', 'p3.jpg', profile(DISPLAY_P3, SCREEN_CURVE), [199, 90, 31]],
  ['Display P3', 'p3.png', profile(DISPLAY_P3, SCREEN_CURVE), [199, 90, 31]],
  ['Adobe RGB', 'adobe.jpg', profile(ADOBE_RGB, GAMMA_CURVE), [210, 96, 40]],
  ['Adobe RGB as a table', 'table.png', profile(ADOBE_RGB, TABLE_CURVE), [210, 96, 40]],
  ['sRGB', 'usual.png', profile(SRGB, SCREEN_CURVE), [185, 96, 48]],
  ['a grey of its own', 'grey.png', greyProfile(LINEAR_CURVE), [180, 180, 180]],
  ['a grey of its own', 'grey.jpg', greyProfile(LINEAR_CURVE), [180, 180, 180]],
  ['damaged colours', 'damaged.jpg', profile(DISPLAY_P3, SCREEN_CURVE).subarray(0, 280), [185, 96, 48]],
  [
    'impossible colours',
    'odd.png',
    profile(
      DISPLAY_P3.map((v) => v * 9),
      GAMMA_CURVE,
    ),
    [185, 96, 48],
  ],
])('a photo in %s (%s) is exported as browsers show it', async (_, name, icc, wanted) => {
  const path = join(folder, name);
  const isPng = name.endsWith('png');
  // A grey profile needs a photo with a single channel, so the file name decides the pixel format
  // along with the container.
  const format = name.startsWith('grey') ? 'gray' : isPng ? 'rgb24' : 'yuvj444p';
  const source = `color=0xb96030:s=64x720,format=gbrp,scale=out_range=full,format=${format}`;
  await runFfmpeg(['-f', 'lavfi', '-i', source, '-frames:v', '1', '-q:v', '1', path]);
  const photo = await readFile(path);
  await writeFile(path, isPng ? inPng(photo, icc) : inJpeg(photo, icc));
  expectNear(await exported(path, { kind: 'image', fps: null, hasAudio: false }), wanted);
});

/**
 * PNG stores these as whole numbers of 100000ths: 1 / 2.2 becomes 45455.
 */
const fractions = (...values: number[]) =>
  Buffer.concat(values.map((value) => bigSize(Math.round(value * 100_000))));
/**
 * The white point comes first, then x and y of red, green and blue.
 */
const WHITE_AND_P3 = fractions(0.3127, 0.329, 0.68, 0.32, 0.265, 0.69, 0.15, 0.06);

// Rows with two parts show which one wins: beside cICP or sRGB, a gAMA of plain light has no
// effect, though alone it gives 221, 165, 120.
test.concurrent.each<[string, Readonly<Record<string, Buffer>>, Rgb]>([
  ['Display P3 as films name it', { cICP: Buffer.of(12, 13, 0, 1), gAMA: fractions(1) }, [199, 90, 31]],
  ['Display P3 by its colours', { cHRM: WHITE_AND_P3, gAMA: fractions(1 / 2.2) }, [200, 89, 24]],
  ['HLG', { cICP: Buffer.of(9, 18, 0, 1) }, [196, 54, 19]],
  ['plain light', { gAMA: fractions(1) }, [221, 165, 120]],
  ['the usual power', { gAMA: fractions(1 / 2.2) }, [185, 96, 48]],
  ['sRGB, whatever else it says', { sRGB: Buffer.of(0), gAMA: fractions(1) }, [185, 96, 48]],
  ['damaged numbers', { cHRM: Buffer.alloc(32), gAMA: fractions(1 / 2.2) }, [185, 96, 48]],
])(
  'a PNG that tells its colours without a profile, %s, is exported as browsers show it',
  async (name, parts, wanted) => {
    const path = join(folder, `${name}.png`);
    await runFfmpeg(['-f', 'lavfi', '-i', 'color=0xb96030:s=64x720,format=rgb24', '-frames:v', '1', path]);
    for (const [part, data] of Object.entries(parts)) {
      // Reads the file anew each time, since the part before has already changed it.
      await writeFile(path, withPart(await readFile(path), part, data));
    }
    expectNear(await exported(path, { kind: 'image', fps: null, hasAudio: false }), wanted);
  },
);

test('a logo with a palette lets the canvas show through', async () => {
  const path = join(folder, 'logo.png');
  const palette = 'split[a][b];[a]palettegen=reserve_transparent=1[colors];[b][colors]paletteuse';
  const source = `color=red@0:s=64x720:r=1:d=1,format=rgba,${palette}`;
  await runFfmpeg(['-f', 'lavfi', '-i', source, '-frames:v', '1', path]);
  // Were the transparency of the palette lost, the invisible red would show here instead of the
  // canvas.
  expectNear(await exported(path, { kind: 'image', fps: null, hasAudio: false }), [0, 0, 0]);
});

test('a PNG whose profile would fill the memory is refused, also amid the pictures of a film', async () => {
  const pictures = join(folder, 'pictures');
  await mkdir(pictures);
  const [first, path] = [join(pictures, '1.png'), join(pictures, '2.png')];
  await runFfmpeg(['-f', 'lavfi', '-i', 'color=red:s=64x64', '-frames:v', '1', first]);
  // 65 MiB of zeros deflate to a small fraction of that, so the size of the file gives no hint and
  // the length shows when the profile is unpacked.
  await writeFile(path, inPng(await readFile(first), Buffer.alloc(65 * 1024 ** 2)));
  const why = '2.png is damaged: its colour profile is too long.';
  await expect(probeMedia(path)).rejects.toThrow(why);
  // The sequence tells the failure in its result, where probing throws. The first picture is
  // sound, so the message has to name the second.
  expect(await renderSequence({ folder: pictures, fps: 25, name: 'film' }, () => {})).toEqual({
    ok: false,
    why,
  });
});
