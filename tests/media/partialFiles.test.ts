/*
 * Builds media files that stop half-way, or only look as if they did, and checks what partOf,
 * requirePicture and an export say of them. Whole clips are cut or glued together byte by byte,
 * written into one folder that all the tests share, and then judged. Each judgement is paired with
 * a case that must pass, so a check that complained of everything would fail here too.
 */
import { utimesSync } from 'node:fs';
import { copyFile, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { partOf } from '#main/media/partialFiles';
import { requirePicture } from '#main/media/requirePicture';
import { runFfprobe } from '#main/standIns/readable';
import { clip } from '../support/clips';
import { aClip, anAsset, aProject } from '../support/documents';
import { newExportRunner } from '../support/exportRunner';
import { runFfmpeg } from '../support/ffmpeg';

let folder: string;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
});
afterAll(() => rm(folder, { recursive: true }));

/** Its list of pictures stands in front, as cameras and web sites write it, so that half of it still opens. */
async function halfCopied(ending: string): Promise<string> {
  const whole = join(folder, `whole.${ending}`);
  const source = await clip('h264', { seconds: 20 });
  // The streams are copied as they are. `+faststart` moves the index of an MP4 file in front of
  // its pictures; at the end it would be lost with the second half. `-y` is needed because two
  // tests build whole.mp4 in the same folder.
  await runFfmpeg(['-i', source, '-c', 'copy', '-movflags', '+faststart', '-y', whole]);
  expect(await partOf(whole)).toBeNull();
  const content = await readFile(whole);
  const half = join(folder, `half.${ending}`);
  await writeFile(half, content.subarray(0, content.length / 2));
  return half;
}

test.each(['mp4', 'mkv'])('a film of which half was copied is found out: %s', async (ending) => {
  const part = await partOf(await halfCopied(ending));
  // A precision of 0 digits allows less than half a second of difference. Half the bytes need not
  // hold half the seconds, hence the wide range from 7 to 13 below.
  expect(part?.wholeSec).toBeCloseTo(20, 0);
  expect(part?.thereSec).toBeGreaterThan(7);
  expect(part?.thereSec).toBeLessThan(13);
});

test('a photo that was cut off is told from one with more behind its end', async () => {
  const photo = await readFile(await clip('jpeg', { width: 1280, height: 720 }));
  const thumbnail = await readFile(await clip('jpeg'));
  // A JPEG segment tells its length in two bytes, the high one first, and counts these two bytes
  // but not the marker. A thumbnail of 5000 bytes gives 5002, written as 0x13 0x8a.
  const exif = Buffer.from([0xff, 0xe1, (thumbnail.length + 2) >> 8, (thumbnail.length + 2) & 255]);
  // The segment goes right behind the two bytes that open the photo. The thumbnail brings an end
  // marker of its own, so whoever stops at the first one takes it for the end of the photo.
  const whole = Buffer.concat([photo.subarray(0, 2), exif, thumbnail, photo.subarray(2)]);
  const path = join(folder, 'photo.jpg');
  const partIs = async (content: Buffer) => {
    await writeFile(path, content);
    return partOf(path);
  };
  expect(await partIs(Buffer.concat([whole, Buffer.from('a film of the moment')]))).toBeNull();
  // The cut removes the photo's own end but leaves the thumbnail's. A picture has no length to
  // tell, so both numbers are 0.
  expect(await partIs(whole.subarray(0, -2000))).toEqual({ thereSec: 0, wholeSec: 0 });
});

test('a song that only seems to be longer is whole', async () => {
  const path = join(folder, 'song.mp3');
  // Its first packets are small, from which FFprobe guesses the length of the file.
  const noise = 'aevalsrc=d=20:s=44100:exprs=gt(t\\,5)*(random(0)-0.5)';
  // `gt(t,5)` is 0 for the first five seconds, which makes them silent and small, and 1 for the
  // noise after them. Without the Xing header nothing in the file tells its length.
  await runFfmpeg(['-f', 'lavfi', '-i', noise, '-q:a', '2', '-write_xing', '0', path]);
  expect(await partOf(path)).toBeNull();
});

test('an export says so when it needed the missing half, and only then', async () => {
  const project = aProject();
  Object.assign(project.canvas, { width: 64, height: 64 });
  project.assets.push(anAsset({ id: 'film', path: await halfCopied('mp4'), durationSec: 20 }));
  const exportFrom = async (sourceInSec: number) => {
    // The one clip is replaced for each export: from 1 it needs the film's seconds 1 to 2, which
    // are there, from 17 the seconds 17 to 18, which are not.
    project.clips = [aClip({ assetId: 'film', sourceInSec, sourceOutSec: sourceInSec + 1 })];
    return newExportRunner().start(project, { outputPath: join(folder, 'talk.mp4'), crf: 30 }, () => {});
  };
  expect(await exportFrom(1)).not.toHaveProperty('message');
  const { status, message, outputPath } = await exportFrom(17);
  expect([status, message]).toEqual([
    'done',
    expect.stringMatching(/^half\.mp4 was copied only in part: 0:\d\d of 0:20 are there\./),
  ]);
  // The missing part does not shorten the result: picture and sound both last the full second of
  // the clip.
  const { streams = [] } = await runFfprobe(outputPath);
  expect(streams.map(({ codec_name, duration }) => [codec_name, Number(duration)])).toEqual([
    ['h264', 1],
    ['aac', 1],
  ]);
});

test('an export says which of its files were written anew while it read them', async () => {
  const path = join(folder, 'changing.mp4');
  await copyFile(await clip('h264'), path);
  const project = aProject([aClip({ assetId: 'film', sourceOutSec: 4 })]);
  project.assets.push(anAsset({ id: 'film', path }));
  const settings = { outputPath: join(folder, 'edit.mp4'), crf: 30 };
  // The callback runs while the export is under way and changes nothing but the file's times, so
  // the new time alone must be enough for the message.
  const { message } = await newExportRunner().start(project, settings, () => utimesSync(path, 1, 1));
  expect(message).toBe('Changed during the export: changing.mp4. Export again to have it as it is now.');
});

test('half a picture, and a web page that is called one, are no pictures', async () => {
  const picture = await clip('png');
  // The whole picture has to pass first, or a check that refuses all files would satisfy the rest.
  await requirePicture(picture);
  const content = await readFile(picture);
  const fakes = {
    'half.png': content.subarray(0, content.length / 2),
    'page.png': '<!doctype html>Not found',
  };
  for (const [name, fake] of Object.entries(fakes)) {
    await writeFile(join(folder, name), fake);
    await expect(requirePicture(join(folder, name))).rejects.toThrow(`${name} is damaged or no picture`);
  }
});
