/*
 * Checks which media the window plays as they are and which need a copy. Tables first compare the
 * verdict of playability on bare facts, for which no file is needed. Then real clips are played in
 * a running program, and the picture number on its screen is compared with the one that FFmpeg
 * finds at the same second. These tests share one page, so a new player has to replace the one
 * that the last call left there.
 */
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { probeMedia } from '#main/media/probe';
import { type MediaFacts, playability } from '#shared/media/playability';
import { clip } from '../support/clips';
import { frameNumberOnScreen, frameNumbers } from '../support/frameNumber';
import { dropFiles, placeIn } from '../support/gestures';
import { playedPath } from '../support/playedPath';
import { type RunningProgram, startProgram } from '../support/program';
import type { ClipKind } from '../support/recipes';

const MOV = 'mov,mp4,m4a,3gp,3g2,mj2';
/**
 * Video is given as codec and pixel format in one string; without a format it is yuv420p. 'hevc
 * yuv420p10le' becomes { codec: 'hevc', pixFmt: 'yuv420p10le' }. A stream that is not given leaves
 * no key at all, as spreading undefined adds nothing.
 */
const facts = (container: string, video?: string, audio?: string): MediaFacts => {
  const [codec = '', pixFmt = 'yuv420p'] = video?.split(' ') ?? [];
  return { container, ...(video && { video: { codec, pixFmt } }), ...(audio && { audio: { codec: audio } }) };
};

test.each([
  facts(MOV, 'h264', 'aac'),
  facts(MOV, 'hevc yuv420p10le', 'aac'),
  facts('matroska,webm', 'vp9 yuva420p', 'opus'),
  facts('ogg', undefined, 'opus'),
  facts('wav', undefined, 'pcm_s24le'),
  facts('flac', undefined, 'flac'),
])('$container with $video.codec $audio.codec plays as it is', (facts) => {
  expect(playability(facts)).toEqual({ ok: true });
});

const REENCODED = { mode: 'av', videoCopy: false, alpha: false };
/**
 * The sound is copied too, unless the fault lies in the sound itself, as in the row about its
 * gaps.
 */
const remux = (extension: string, soundCopy = true) => ({ mode: 'remux', soundCopy, extension });

// Each row holds the facts, the reason told to the user and the plan. A codec that does not play
// is named before the container: AVI with H.264 gives 'AVI file', with MPEG4 'MPEG4 video'. The
// container can be the reason and the video still be encoded anew, as for HEVC in MPEGTS.
test.each([
  [facts(MOV, 'prores yuv422p10le', 'pcm_s16le'), 'ProRes video and PCM sound', REENCODED],
  [facts(MOV, 'h264 yuv422p10le', 'aac'), 'yuv422p10le H.264 video', REENCODED],
  [facts('avi', 'h264', 'mp3'), 'AVI file', REENCODED],
  [facts('avi', 'mpeg4', 'mp3'), 'MPEG4 video', REENCODED],
  [facts('mpegts', 'h264', 'ac3'), 'Dolby Digital (AC-3) sound', { ...REENCODED, videoCopy: true }],
  [facts('aiff', undefined, 'pcm_s16be'), 'PCM sound', { mode: 'audio' }],
  [facts('asf', undefined, 'wmav2'), 'WMA sound', { mode: 'audio' }],
  [
    { container: MOV, audio: { codec: 'aac', channels: 8 } },
    '8 channels of sound',
    { mode: 'audio', isMixed: true },
  ],
  [facts('mp3', undefined, 'mp3'), 'MP3 file', remux('.mp4')],
  [facts('ogg', undefined, 'vorbis'), 'OGG file', remux('.mkv')],
  [facts('mpegts', 'h264', 'aac'), 'MPEGTS file', remux('.mp4')],
  [facts('mpegts', 'hevc', 'aac'), 'MPEGTS file', REENCODED],
  [{ ...facts('matroska,webm', 'vp9', 'opus'), fault: 'late start' as const }, 'late start', remux('.mkv')],
  [
    { ...facts(MOV, 'h264', 'aac'), fault: 'gaps in its sound' as const },
    'gaps in its sound',
    remux('.mkv', false),
  ],
  [{ container: 'tiff_pipe', still: { codec: 'tiff' } }, 'TIFF picture', { mode: 'still' }],
  [facts(MOV, 'qtrle argb'), 'QuickTime Animation video', { ...REENCODED, alpha: true }],
])('%o needs a copy because of its %s', (facts, why, plan) => {
  expect(playability(facts)).toEqual({ ok: false, why, plan });
});

let program: RunningProgram;
beforeAll(async () => {
  program = await startProgram();
});
// The program is undefined when its start has failed; the `?.` keeps that first error from being
// followed by a second one.
afterAll(() => program?.stop());

/** The number of the picture at two seconds, null for none; the reason when the player cannot read the file. */
async function playFromTwoSeconds(page: Page, path: string): Promise<number | string | null> {
  // This function runs in the page and sees no variable of this module, so the address is handed
  // over as an argument.
  const fault = await page.evaluate(
    async (address) => {
      document.querySelector('#player')?.remove();
      const player = document.createElement('video');
      player.id = 'player';
      player.style.cssText = 'position: fixed; inset: 0 auto auto 0; z-index: 9999';
      // Browsers let a muted player start without a click of the user.
      player.muted = true;
      player.src = address;
      document.body.append(player);
      // An error resolves with its message instead of rejecting, so it comes back as an answer
      // that can be compared. A file that plays yields undefined.
      const failed = new Promise<string>((resolve) => {
        player.onerror = () => resolve(player.error?.message ?? 'failed');
      });
      const played = (async () => {
        await new Promise((resolve) => player.addEventListener('canplay', resolve, { once: true }));
        await player.play();
        await new Promise((resolve) => player.addEventListener('timeupdate', resolve, { once: true }));
        player.pause();
        // At 30 pictures a second one begins at 2.000 and the next at 2.033, so 2.02 falls inside
        // the first and not on an edge.
        player.currentTime = 2.02;
        await new Promise((resolve) => player.addEventListener('seeked', resolve, { once: true }));
      })();
      // On a file that cannot be read the wait for 'canplay' would last for good; the race lets
      // the error end it.
      return Promise.race([failed, played]);
    },
    `/media/${encodeURIComponent(path)}`,
  );
  if (fault) return fault;
  // A file with sound only has a width of 0. Its null matches the null that the test expects where
  // the probe finds no video.
  const hasPicture = await page.$eval('video#player', (player) => player.videoWidth > 0);
  return hasPicture ? frameNumberOnScreen(page, 'video#player') : null;
}

const KINDS: readonly ClipKind[] = [
  ...(['h264', 'phone', 'hevc', 'prores', 'vp9', 'vp9Alpha', 'liveWebm', 'transportStream', 'avi'] as const),
  ...(['wav', 'aiff', 'flac', 'mp3', 'm4a', 'mp3WithCover'] as const),
];

test.each(KINDS)('a %s file plays in the window, itself or as a copy, as FFmpeg sees it', async (kind) => {
  const { page } = program;
  const path = await clip(kind);
  const hasPicture = (await probeMedia(path)).hasVideo;
  // The search starts a little before 2.000, so that rounding cannot skip the picture that begins
  // there, the same one that the player shows at 2.02.
  const [picture = null] = hasPicture ? await frameNumbers(path, { startSec: 1.99, count: 1 }) : [];
  const played = await playedPath(page, path);
  let seen = await playFromTwoSeconds(page, played);
  // A machine without a decoder of its own shows no picture of an HEVC file.
  if (seen !== picture && played === path) {
    // The second try is for a file that was played itself. A copy that shows a wrong picture gets
    // none and fails the test.
    seen = await playFromTwoSeconds(page, await playedPath(page, path, path));
  }
  expect(seen).toBe(picture);
});

test('a film that only some machines play has its copy before anybody looks at it', async () => {
  const { page } = program;
  const path = await clip('hevc', { seconds: 5 });
  // A message as well as null, for no picture, count as not playing; only a picture number tells
  // that the machine decodes the film.
  const playsItself = typeof (await playFromTwoSeconds(page, path)) === 'number';
  await dropFiles(page, await placeIn(page, '#media-bin'), [await clip('h264', { seconds: 30 }), path]);
  const state = () => page.evaluate((file) => velloc.preparePlayback(file), path);
  // Polled, since a copy takes time to make. Which of the two kinds is right depends on the
  // machine and was found out by playing the film above.
  await expect.poll(async () => (await state()).kind).toBe(playsItself ? 'native' : 'proxy');
});
