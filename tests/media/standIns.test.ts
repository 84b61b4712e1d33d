/*
 * Checks media that cannot be used just as they come: each test makes or damages a file, then
 * looks at what probing says or what the readable version and the decoded sound contain. Most
 * files come from FFmpeg, and some are then changed at single bytes, so that only the one property
 * in question differs. Refusals are recognised by a part of their message, which tells the user
 * what to do or what is wrong. The files share one folder, so each test uses names of its own.
 */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { readPngColors } from '#main/colors/pngColors';
import { findAnimation } from '#main/media/animation';
import { decodeSound } from '#main/media/decodeSound';
import { partOf } from '#main/media/partialFiles';
import { probeMedia } from '#main/media/probe';
import { findReadable } from '#main/standIns/readable';
import { clip } from '../support/clips';
import { runFfmpeg } from '../support/ffmpeg';
import { heicPhoto } from '../support/heicPhoto';
import { phoneSpeech } from '../support/phoneSpeech';

let folder: string;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
});
afterAll(() => rm(folder, { recursive: true }));
// Runs after a failure too, so a replaced FFmpeg cannot reach the next test.
afterEach(() => void vi.unstubAllEnvs());

test('a HEIC photo is put together from its tiles and stands upright', async () => {
  const path = join(folder, 'IMG_0001.HEIC');
  await writeFile(path, await heicPhoto(['red', 'lime', 'blue', 'white'], 100, 90));
  // Made 100 wide and 90 high, it is reported as 90 by 100: the quarter turn is already counted
  // in.
  expect(await probeMedia(path)).toMatchObject({ path, kind: 'image', width: 90, height: 100 });
  const { readPath } = await findReadable(path);
  // Reduced to two by two pixels without blending, one for each tile, at three bytes a pixel.
  const corners = await runFfmpeg([
    '-i',
    readPath,
    '-vf',
    'scale=2:2:flags=neighbor',
    '-f',
    'rawvideo',
    'pipe:1',
  ]);
  // Each row is six bytes, turned into ones and zeros to allow for losses in the colours: blue 001
  // and red 100 give '001100', white 111 and green 010 give '111010'.
  const [above, below] = [corners.subarray(0, 6), corners.subarray(6)].map((row) =>
    [...row].map((value) => (value > 128 ? 1 : 0)).join(''),
  );
  // Blue and red stand above white and green.
  expect([above, below]).toEqual(['001100', '111010']);
  // It has the colours of an ordinary screen now, and must not tell browsers otherwise.
  expect(await readPngColors(readPath)).toBeNull();
  // With its end cut off the photo can no longer be put together, and the message must offer a way
  // out.
  await writeFile(path, (await readFile(path)).subarray(0, -200));
  await expect(probeMedia(path)).rejects.toThrow('save them as JPEG');
});

test('through an AVIF picture is seen what is behind it', async () => {
  const path = join(folder, 'logo.avif');
  const color = ['-f', 'lavfi', '-i', 'color=red@0.4:s=64x64:r=1:d=1,format=rgba'];
  // AVIF stores transparency as a second picture, so the filter yields two streams: the whole and
  // its alpha alone.
  const split = 'format=yuva420p,split[whole],alphaextract[alpha]';
  const apart = ['-filter_complex', split, '-map', '[whole]', '-map', '[alpha]'];
  const redAndAlpha = async () => {
    const { readPath } = await findReadable(path);
    const pixel = ['-vf', 'crop=1:1', '-f', 'rawvideo', '-pix_fmt', 'rgba', 'pipe:1'];
    const [red = 0, green, , alpha = 0] = await runFfmpeg(['-i', readPath, ...pixel]);
    // Alpha is rounded to tenths: 0.4 × 255 = 102, and 102 / 25.5 = 4. Small losses from the
    // encoding thus do not matter.
    return [red > 250, green, Math.round(alpha / 25.5)];
  };
  await runFfmpeg([...color, ...apart, path]);
  expect(await redAndAlpha()).toEqual([true, 0, 4]);

  // Some programs store the colours as they look over black, and say so: here in place of a name of the same length.
  await runFfmpeg([
    ...color,
    '-filter_complex',
    `premultiply=inplace=1,${split}`,
    ...apart.slice(2),
    '-y',
    path,
  ]);
  const picture = await readFile(path);
  // 14 bytes, as many as 'PictureHandler' has letters. The file keeps its length, so positions
  // stored elsewhere in it still point to the right data.
  const note = Buffer.from('0000000e7072656d000100010002', 'hex');
  const lengthen = (box: string, bytes: number) => {
    // A box starts with its size in four bytes, followed by its name, so the size is found four
    // bytes before the name.
    const at = picture.indexOf(box) - 4;
    picture.writeUInt32BE(picture.readUInt32BE(at) + bytes, at);
  };
  // One box shrinks by 14 and the other grows by 14, which leaves the size of the box around them
  // correct.
  lengthen('hdlr', -note.length);
  lengthen('iref', note.length);
  const name = picture.indexOf('PictureHandler');
  // The note goes in just before this box, which makes it the last entry of 'iref'. All that lies
  // between moves forward by 14 bytes.
  const next = picture.indexOf('iprp') - 4;
  const between = picture.subarray(name + note.length, next);
  await writeFile(path, Buffer.concat([picture.subarray(0, name), between, note, picture.subarray(next)]));
  // Taken as they are stored, the colours would give a red of about 102 instead of one above 250.
  expect(await redAndAlpha()).toEqual([true, 0, 4]);
});

test('a TIFF picture of which FFmpeg would make a black one is refused', async () => {
  const path = join(folder, 'scan.tif');
  await runFfmpeg(['-i', await clip('png'), '-frames:v', '1', path]);
  // The picture is accepted before the change, so the refusal below can come only from the two
  // bytes that are overwritten.
  expect(await probeMedia(path)).toMatchObject({ kind: 'image' });
  const picture = await readFile(path);
  const compression = Buffer.from('0301030001000000', 'hex');
  picture.writeUInt16LE(7, picture.indexOf(compression) + compression.length);
  await writeFile(path, picture);
  await expect(probeMedia(path)).rejects.toThrow('save them as PNG');
});

test('an animated WebP may have many frames', async () => {
  const path = join(folder, 'sticker.webp');
  await runFfmpeg(['-f', 'lavfi', '-i', 'testsrc=s=32x32:r=20:d=10', '-c:v', 'libwebp_anim', path]);
  const animation = await findAnimation(path);
  // 20 frames a second for 10 seconds make 200; number 150 starts at 150 / 20 = 7.5 s.
  expect(animation?.startsSec).toHaveLength(200);
  expect(animation?.startsSec[150]).toBeCloseTo(7.5);
});

test('an animated WebP for whose copy the disk has no room says so', async () => {
  const path = join(folder, 'large.webp');
  await runFfmpeg(['-f', 'lavfi', '-i', 'testsrc=s=320x320:r=20:d=5', '-c:v', 'libwebp_anim', path]);
  const ffmpeg = join(folder, 'ffmpeg.sh');
  // It stops reading before it tells why.
  const full = 'exec 0<&-; sleep 0.5; echo "a.apng: No space left on device" >&2; exit 1';
  // Only the call with 'final_delay' among its arguments fails; all others are handed on to the
  // real FFmpeg. As the input closes half a second before the message, the broken pipe is noticed
  // first, yet the reason from the message is what has to be reported.
  await writeFile(ffmpeg, `#!/bin/sh\ncase "$*" in *final_delay*) ${full};; esac\nexec ffmpeg "$@"\n`, {
    mode: 0o755,
  });
  vi.stubEnv('VELLOC_FFMPEG', ffmpeg);
  await expect(probeMedia(path)).rejects.toThrow('The disk is full.');
});

test('an animated WebP with a frame beside its canvas is refused', async () => {
  const path = join(folder, 'damaged.webp');
  await runFfmpeg(['-i', await clip('h264'), '-frames:v', '2', '-c:v', 'libwebp_anim', path]);
  const picture = await readFile(path);
  // In a WebP frame the width, less one, follows the name, the size and the two offsets: 4 + 4 + 3
  // + 3 = 14 bytes. It becomes 5001, which reaches far beyond the canvas.
  picture.writeUIntLE(5000, picture.indexOf('ANMF') + 14, 3);
  await writeFile(path, picture);
  await expect(probeMedia(path)).rejects.toThrow('beside its canvas');
});

test('speech from an old phone is heard without gaps', async () => {
  const path = join(folder, 'phone.3gp');
  await writeFile(path, phoneSpeech(20));
  const pieces: Uint8Array[] = [];
  await decodeSound(path, 8000, (piece) => void pieces.push(piece));
  // Copied into an array of its own, because a Buffer may be a section of a larger shared block,
  // and its buffer would then bring in foreign bytes.
  const samples = new Int16Array(new Uint8Array(Buffer.concat(pieces)).buffer);
  expect(samples.length).toBe(2 * 8000);
  // Two seconds at 8000 samples each are cut into 100 stretches of 160, or 20 ms. One in which no
  // sample reaches 10 counts as a gap.
  const frames = Array.from({ length: 100 }, (_, at) => samples.subarray(at * 160, (at + 1) * 160));
  expect(frames.filter((frame) => frame.every((value) => Math.abs(value) < 10))).toHaveLength(0);
});

test('recordings that were joined into one Ogg file play one after another, but for one that had only begun', async () => {
  const recording = (hz: number) => runFfmpeg(['-f', 'lavfi', '-i', `sine=${hz}:d=1`, '-f', 'ogg', 'pipe:1']);
  // The first 1000 bytes are only the beginning of a recording, which must neither count towards
  // the length nor cause a failure.
  const begun = (await recording(500)).subarray(0, 1000);
  const path = join(folder, 'radio.ogg');
  await writeFile(
    path,
    Buffer.concat([await recording(400), await recording(800), await recording(600), begun]),
  );
  // An import only looks at them.
  vi.stubEnv('VELLOC_FFMPEG', '/bin/false');
  // Three whole recordings of a second each. With a program in FFmpeg's place that only fails, the
  // length has to come from reading the file itself.
  expect(await probeMedia(path)).toMatchObject({ kind: 'audio', durationSec: expect.closeTo(3, 2) });
  vi.unstubAllEnvs();
  let loudest = 0;
  await decodeSound(path, 8000, (piece) => {
    // The highest sample of all pieces is kept. Each piece is copied first, so that its samples
    // start at the beginning of a buffer.
    for (const sample of new Int16Array(new Uint8Array(piece).buffer)) loudest = Math.max(loudest, sample);
  });
  // FFmpeg's tones have an eighth of the full level.
  expect(loudest / 4096).toBeCloseTo(1, 1);
});

test('of a film whose sound is damaged the pictures are taken', async () => {
  const path = join(folder, 'damaged.webm');
  const film = await readFile(await clip('vp9'));
  // The header of the sound is overwritten with zeros of the same length, so everything around it
  // keeps its place and the pictures stay readable.
  film.fill(0, film.indexOf('OpusHead'), film.indexOf('OpusHead') + 19);
  await writeFile(path, film);
  expect(await probeMedia(path)).toMatchObject({ path, hasVideo: true, hasAudio: false, width: 320 });
  // The loss is also reported by itself, so that the film is not taken for one that never had
  // sound.
  expect(await partOf(path)).toMatchObject({ lost: 'sound' });
});

test('an encrypted film is refused', async () => {
  const path = join(folder, 'bought.mp4');
  const key = '76a6c65c5ea762046bd749a2e632ccbb';
  const encrypted = ['-encryption_scheme', 'cenc-aes-ctr', '-encryption_key', key, '-encryption_kid', key];
  // The streams are copied without encoding them anew, so encryption is all that sets this film
  // apart from the clip.
  await runFfmpeg(['-i', await clip('h264'), '-c', 'copy', ...encrypted, path]);
  await expect(probeMedia(path)).rejects.toThrow('Encrypted films');
});

test('a sound of an unknown kind is refused', async () => {
  const path = join(folder, 'song.wav');
  const song = await readFile(await clip('wav'));
  // The kind of sound stands right after the chunk's name and size, 4 + 4 = 8 bytes in. The rest
  // of the file stays valid, so it is the unknown number that is refused.
  song.writeUInt16LE(0x1234, song.indexOf('fmt ') + 8);
  await writeFile(path, song);
  await expect(probeMedia(path)).rejects.toThrow('does not know the codec');
});
