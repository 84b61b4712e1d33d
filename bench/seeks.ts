/*
 * Times seeks in a large video, in the program and in a bare browser, and then counts how often
 * the program still holds that file open. Both pages keep one video element from opening through
 * all timed rounds. The hurried seeks have to come last, because they remove the program's
 * element, and the count makes sense only after that.
 */
import { readdir, readlink } from 'node:fs/promises';
import type { Page } from 'puppeteer-core';
import { clip } from '../tests/support/clips';
import { median, ms, type Row, type Subject } from './row';

const ROUNDS = 4;
const SEEKS_A_ROUND = 10;
const HURRIED_SEEKS = 460;

export const seeks: Subject = async (program, bare) => {
  const path = await clip('large');
  await openVideo(program.page, `/media/${encodeURIComponent(path)}`);
  await openVideo(bare.page, `/${encodeURIComponent(path)}`);
  const ours: number[] = [];
  const best: number[] = [];
  // Taking turns, so that a busy moment of the machine meets both.
  for (let round = 0; round < ROUNDS; round += 1) {
    ours.push(...(await timedSeeks(program.page, round)));
    best.push(...(await timedSeeks(bare.page, round)));
  }
  await hurriedSeeks(program.page);
  return [
    {
      what: 'seek in a video of 3 GB',
      figure: ms(median(ours)),
      bar: ms(median(best) + 10),
      best: ms(median(best)),
    },
    await openFiles(program.process.pid, path),
  ];
};

/**
 * Waits until the video can play, so that opening it is not part of the first seek's time.
 */
async function openVideo(page: Page, address: string): Promise<void> {
  await page.evaluate(async (address) => {
    const video = document.createElement('video');
    video.id = 'bench';
    video.muted = true;
    video.preload = 'auto';
    video.src = address;
    document.body.append(video);
    await new Promise((resolve, reject) => {
      video.oncanplay = resolve;
      video.onerror = () => reject(new Error(video.error?.message));
    });
  }, address);
}

/**
 * Numbering goes on from round to round, 1 to 10 and then 11 to 20, so no place repeats and both
 * pages get the same ones. Seeks 1, 2 and 3 go to 0.618, 0.236 and 0.854 of the length.
 */
function timedSeeks(page: Page, round: number): Promise<number[]> {
  return page.$eval(
    'video#bench',
    async (video, first, count) => {
      const times: number[] = [];
      for (let seek = first; seek < first + count; seek += 1) {
        const start = performance.now();
        // Steps of the golden ratio's share never come near an earlier place.
        video.currentTime = ((seek * 0.618) % 1) * video.duration;
        // Listening after the seek was asked for misses nothing, as the event comes in a later
        // task.
        await new Promise((resolve) => video.addEventListener('seeked', resolve, { once: true }));
        times.push(performance.now() - start);
      }
      return times;
    },
    1 + round * SEEKS_A_ROUND,
    SEEKS_A_ROUND,
  );
}

/** As when the user drags the playhead: each comes before the last is answered. Then the video is let go. */
async function hurriedSeeks(page: Page): Promise<void> {
  await page.$eval(
    'video#bench',
    async (video, count) => {
      for (let seek = 1; seek <= count; seek += 1) {
        video.currentTime = ((seek * 0.618) % 1) * video.duration;
        await new Promise((soon) => setTimeout(soon, 10));
      }
      // Loading without a source makes the element let go of its file; taking it out of the page
      // would not be enough.
      video.removeAttribute('src');
      video.load();
      video.remove();
    },
    HURRIED_SEEKS,
  );
}

/**
 * Looks at the descriptors of this one process, not at those of its children. Linux gives resolved
 * paths, so the path must hold no symbolic link to match.
 */
async function openFiles(processId: number | undefined, path: string): Promise<Row> {
  const row = {
    what: `files left open after ${ROUNDS * SEEKS_A_ROUND + HURRIED_SEEKS} seeks`,
    bar: '0',
    best: '0',
  };
  if (process.platform !== 'linux') return { ...row, figure: 'only told on Linux' };
  await new Promise((settled) => setTimeout(settled, 500));
  const folder = `/proc/${processId}/fd`;
  // A descriptor may close between the listing and the reading of its link; the catch keeps that
  // from failing the whole count.
  const links = (await readdir(folder)).map((link) => readlink(`${folder}/${link}`).catch(() => ''));
  return { ...row, figure: String((await Promise.all(links)).filter((link) => link === path).length) };
}
