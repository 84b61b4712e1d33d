/*
 * Loads a film into a player of its own in the page and brings back what it shows or sounds like
 * at given seconds. The work is done by two scripts kept as text, seePictures and hearSounds,
 * which are evaluated in the page with the address and the seconds written into the call. Their
 * answers cross over as plain data, brightness values or base64 text, and are turned into picture
 * numbers and samples on this side.
 */
import type { Page } from 'puppeteer-core';
import { INTO_PICTURE_SEC } from '#shared/types/timing';
import { readCells } from '../support/frameNumber';

/** What the window's player makes of a film's sound from one of its seconds on. */
export interface HeardPiece {
  /** The second of the film at which the player stood when the first sample was heard. */
  readonly sec: number;
  /**
   * One channel at SAMPLE_RATE: samples[4800] is heard 0.1 seconds after `sec`.
   */
  readonly samples: Float32Array;
}

/**
 * The page's audio context is made with this rate, so the samples have it whatever the file's own
 * rate is, and counts of samples can be turned into seconds.
 */
const SAMPLE_RATE = 48000;

/** The numbers of the pictures on which a player of this file stands, sought one after another. */
export async function picturesAt(
  page: Page,
  path: string,
  secs: readonly number[],
): Promise<(number | null)[]> {
  if (secs.length === 0) return [];
  const cells = (await page.evaluate(`(${seePictures})(${addressAnd(path, secs)})`)) as number[][];
  // A picture arrives as 20 values, five by four cells row by row, read from the middle quarter of
  // its width and height. In a film 320 wide the first cell is read around 320 * (3/8 + 0.5/20) =
  // 128.
  return cells.map((brightness) => readCells(Uint8Array.from(brightness)));
}

/**
 * The pieces come in the order of `secs`, one for each, all from the same player.
 */
export async function soundsAt(page: Page, path: string, secs: readonly number[]): Promise<HeardPiece[]> {
  const pieces = (await page.evaluate(`(${hearSounds})(${addressAnd(path, secs)})`)) as Piece[];
  // A Buffer may lie anywhere in a larger block of memory. Copying it into a new Uint8Array gives
  // a block that begins with the first sample and holds nothing else, as the Float32Array needs.
  return pieces.map(({ sec, pcm }) => ({
    sec,
    samples: new Float32Array(new Uint8Array(Buffer.from(pcm, 'base64')).buffer),
  }));
}

/**
 * A HeardPiece on its way out of the page: `pcm` holds the bytes of the 32-bit samples as base64,
 * since typed arrays do not survive the way as such.
 */
interface Piece {
  readonly sec: number;
  readonly pcm: string;
}

/**
 * Gives the two arguments as source text. The path becomes one part of the address, slashes
 * included, and JSON adds the quotes: '/a b.mp4' with [1, 2] gives "/media/%2Fa%20b.mp4", [1,2].
 */
function addressAnd(path: string, secs: readonly number[]): string {
  return `${JSON.stringify(`/media/${encodeURIComponent(path)}`)}, ${JSON.stringify(secs)}`;
}

// In the page. As the preview does, the player aims a little into the picture.
const seePictures = `async (address, secs) => {
  const video = Object.assign(document.createElement('video'), { muted: true, preload: 'auto', src: address });
  await new Promise((ready, failed) => Object.assign(video, { onloadeddata: ready, onerror: failed }));
  const canvas = new OffscreenCanvas(5, 4);
  const context = canvas.getContext('2d', { willReadFrequently: true });
  const { videoWidth: width, videoHeight: height } = video;
  const pictures = [];
  for (const sec of secs) {
    const there = new Promise((done) => (video.onseeked = done));
    const isNew = new Promise((done) => video.requestVideoFrameCallback(done));
    video.currentTime = sec + ${INTO_PICTURE_SEC};
    await there;
    // The old picture may stay for a moment, or for good where it is that of this second, too.
    await Promise.race([isNew, new Promise((done) => setTimeout(done, 60))]);
    const cells = [];
    for (let at = 0; at < 20; at += 1) {
      // The middle of each cell.
      const x = width * (3 / 8 + ((at % 5) + 0.5) / 20);
      const y = height * (3 / 8 + (Math.floor(at / 5) + 0.5) / 16);
      context.drawImage(video, x - 1, y - 1, 2, 2, at % 5, Math.floor(at / 5), 1, 1);
    }
    const { data } = context.getImageData(0, 0, 5, 4);
    pictures.push(Array.from({ length: 20 }, (_, at) => data[at * 4]));
  }
  video.src = '';
  return pictures;
}`;

/**
 * Plays about 0.4 seconds from each second on and gathers them in blocks of 256 samples. Each
 * block gives a guess of where the piece began: after 18 blocks, 0.096 seconds, a player at 2.1
 * began at 2.004. The middle guess is taken, as the player's clock is uneven. The first block is
 * dropped, and so is silence up to the first sample above 0.01; what is dropped is added to `sec`,
 * 480 samples being 0.01 seconds. The bytes become text in portions, as a call takes only so many
 * arguments.
 */
const hearSounds = `async (address, secs) => {
  const SIZE = 256;
  const context = (globalThis.listening ??= new AudioContext({ sampleRate: ${SAMPLE_RATE} }));
  const player = Object.assign(new Audio(), { preload: 'auto', src: address });
  await new Promise((ready, failed) => Object.assign(player, { onloadeddata: ready, onerror: failed }));
  const source = context.createMediaElementSource(player);
  const ear = context.createScriptProcessor(SIZE, 1, 1);
  source.connect(ear).connect(context.destination);
  const wait = (ms) => new Promise((done) => setTimeout(done, ms));
  const pieces = [];
  for (const sec of secs) {
    const there = new Promise((done) => (player.onseeked = done));
    player.currentTime = sec;
    await there;
    const chunks = [];
    const startSecs = [];
    ear.onaudioprocess = ({ inputBuffer }) => {
      chunks.push(inputBuffer.getChannelData(0).slice());
      if (player.currentTime > sec) startSecs.push(player.currentTime - (chunks.length * SIZE) / ${SAMPLE_RATE});
    };
    void player.play();
    for (let ms = 0; ms < 1000 && player.currentTime < sec + 0.4; ms += 10) await wait(10);
    ear.onaudioprocess = null;
    player.pause();
    startSecs.sort((a, b) => a - b);
    const samples = new Float32Array(await new Blob(chunks).arrayBuffer());
    // The ear stands still while nothing plays: its first buffer may begin with the end of the piece before.
    const first = Math.max(SIZE, samples.findIndex((value, at) => at >= SIZE && Math.abs(value) > 0.01));
    const bytes = new Uint8Array(samples.slice(first).buffer);
    let pcm = '';
    for (let at = 0; at < bytes.length; at += 8192) pcm += String.fromCharCode(...bytes.subarray(at, at + 8192));
    pieces.push({ sec: startSecs[startSecs.length >> 1] + first / ${SAMPLE_RATE}, pcm: btoa(pcm) });
  }
  ear.disconnect();
  player.src = '';
  return pieces;
}`;
