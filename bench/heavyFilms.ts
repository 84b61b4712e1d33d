/*
 * Measures the window under six large films that it has not met before. Their filmstrips are made
 * first, while refreshes and memory are counted; then a montage of half second shots is played,
 * once before and once after the preview copies are asked for. This order matters, as each step
 * would no longer find the files new if a later one had come first. The bare browser counts its
 * refreshes over the same time and plays the same montage for comparison.
 */
import { copyFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import type { Page } from 'puppeteer-core';
import { madeOnce } from '../tests/support/clips';
import { playedPath } from '../tests/support/playedPath';
import { openMontage, playMontage, playMontageBare, type Showing, shotsOf } from './montage';
import { peakMemory } from './peakMemory';
import type { Row, Subject } from './row';

const FILM_SEC = 10;
const SHOT_SEC = 0.5;
const SHOTS = 16;
const FILMS_OF_EACH = 3;
const SIZE = 'six 4K films of 70 Mbit/s';

/** What cameras write today, on the timeline for the first time, and cut into a quick montage. */
export const heavyFilms: Subject = async (program, bare) => {
  const kinds = [await camera('h264', 'libx264'), await camera('hevc', 'libx265')];
  // What is made of a file is kept: these are new ones.
  const paths = Array.from({ length: kinds.length * FILMS_OF_EACH }, (_, at) =>
    join(program.folder, `film ${at}.mp4`),
  );
  // The two kinds take turns: films 0, 2 and 4 are H.264, films 1, 3 and 5 are HEVC.
  await Promise.all(paths.map((path, at) => copyFile(kinds[at % kinds.length] as string, path)));
  const shots = shotsOf(paths, SHOTS, FILM_SEC);

  await openMontage(program.page, shots, SHOT_SEC);
  let refreshes: readonly number[] = [];
  const strips = `Promise.all(${JSON.stringify(paths)}.map((path) => velloc.getFilmstrip(path, ${FILM_SEC})))`;
  const peakMb = await peakMemory(async () => {
    // Not awaited here: the promise stays open until the strips are made, and the refreshes are
    // counted in the meantime. The flag it sets ends the count in the program's page.
    const isMade = program.page.evaluate(`${strips}.then(() => { globalThis.areStripsMade = true; })`);
    const isOver = 'globalThis.areStripsMade';
    const ours = refreshesASec(program.page, isOver);
    // This answer comes after the two calls above were sent to the same page, so the bare count
    // does not start ahead of them.
    await program.page.evaluate('void 0');
    const best = refreshesASec(bare.page, isOver);
    await isMade;
    // No strips are made in the bare page, so its flag is set from here; without it the count
    // there would never end.
    await bare.page.evaluate(`${isOver} = true`);
    refreshes = await Promise.all([ours, best]);
  }, program.process.pid);

  const before = await playMontage(program.page, shots, SHOT_SEC);
  // This showing is both bar and best for the first montage. With preview copies the bar is
  // everything seen and heard.
  const best = await playMontageBare(bare.page, shots, SHOT_SEC);
  for (const path of paths) await playedPath(program.page, path, path, true);
  // Until the players have gone over to them.
  await delay(2000);
  const after = await playMontage(program.page, shots, SHOT_SEC);
  // A missing rate would show as NaN and could not pass for a measured one.
  const [figure = Number.NaN, bareFigure = Number.NaN] = refreshes;
  return [
    {
      what: `refreshes a second while filmstrips of ${SIZE} are made`,
      figure: figure.toFixed(0),
      bar: '50',
      best: bareFigure.toFixed(0),
    },
    { what: 'memory for that', figure: `${peakMb.toFixed(0)} MB`, bar: '1000 MB', best: '' },
    montageRow(`${SIZE}, cut every half second`, before, words(best), best),
    montageRow('the same with their preview copies', after, words({ seen: 1, heard: 1 }), best),
  ];
};

function camera(name: string, encoder: string): Promise<string> {
  // The noise changes with each picture and compresses badly, so the encoder has real use for the
  // high bit rate.
  const pictures = `testsrc2=size=3840x2160:rate=30:duration=${FILM_SEC},noise=alls=12:allf=t`;
  // At 30 pictures a second, `-g 30` puts key frames at most one second apart.
  return madeOnce(`camera ${name}.mp4`, [
    ...['-f', 'lavfi', '-i', pictures, '-f', 'lavfi', '-i', `sine=frequency=330:duration=${FILM_SEC}`],
    ...['-c:v', encoder, '-preset', 'ultrafast', '-pix_fmt', 'yuv420p', '-g', '30'],
    ...['-b:v', '70M', '-maxrate', '80M', '-bufsize', '40M', '-c:a', 'aac'],
    ...(name === 'hevc' ? ['-x265-params', 'log-level=error', '-tag:v', 'hvc1'] : []),
  ]);
}

function refreshesASec(page: Page, isOver: string): Promise<number> {
  // `isOver` is put in as code and read anew at each refresh. A count of 600 over 10,000 ms gives
  // 60 a second.
  return page.evaluate(`(async () => {
    const startMs = performance.now();
    let count = 0;
    for (; !${isOver}; count += 1) await new Promise(requestAnimationFrame);
    return (count / (performance.now() - startMs)) * 1000;
  })()`) as Promise<number>;
}

function montageRow(what: string, showing: Showing, bar: string, best: Showing): Row {
  return { what, figure: words(showing), bar, best: words(best) };
}

function words({ seen, heard }: Pick<Showing, 'seen' | 'heard'>): string {
  // Both are shares of one: a `seen` of 0.987 reads "99 % seen".
  return `${Math.round(seen * 100)} % seen, ${Math.round(heard * 100)} % heard`;
}
