import type { Page } from 'puppeteer-core';
import { clip } from '../tests/support/clips';
import { aClip, anAsset, aProject } from '../tests/support/documents';
import { median, ms, type Subject } from './row';

const CLIPS = 20;
const ROUNDS = 4;
const MOVES_A_ROUND = 10;

/** From the playhead's move until the picture is there, in an edit of one phone video with many cuts. */
export const scrubbing: Subject = async (program, bare) => {
  const path = await clip('phone', { seconds: 60, width: 1080, height: 1920 });
  const inSec = (at: number) => ((at * 7) % CLIPS) * 3;
  const clips = Array.from({ length: CLIPS }, (_, at) =>
    aClip({ assetId: 'phone', timelineStartSec: at, sourceInSec: inSec(at), sourceOutSec: inSec(at) + 1 }),
  );
  const project = aProject(clips);
  project.assets.push(anAsset({ id: 'phone', path, width: 1080, height: 1920 }));
  await program.page.evaluate(`vellocDebug.store.loadProject(${JSON.stringify(project)}, null)`);
  await program.page.waitForFunction(`${PLAYER}?.readyState > 2`);
  // The pictures and the sound on the timeline are made once for each file: until then FFmpeg has the processor.
  const file = JSON.stringify(path);
  await program.page.evaluate(
    `Promise.all([velloc.getFilmstrip(${file}, 60), velloc.getWaveform(${file})]).then(() => {})`,
  );
  const heightPx = await program.page.$eval('.preview-frame', ({ clientHeight }) => clientHeight);
  await bare.page.evaluate(`(() => {
    const video = Object.assign(document.createElement('video'), { src: '/${encodeURIComponent(path)}', muted: true });
    video.id = 'scrubbed';
    video.style.height = '${heightPx}px';
    document.body.append(video);
    return new Promise((done) => { video.oncanplay = done; });
  })()`);

  const ours: number[] = [];
  const best: number[] = [];
  const moves = Array.from({ length: ROUNDS * MOVES_A_ROUND }, (_, at) => ((at * 0.618) % 1) * CLIPS);
  for (let round = 0; round < ROUNDS; round += 1) {
    const secs = moves.slice(round * MOVES_A_ROUND, (round + 1) * MOVES_A_ROUND);
    const sourceSecs = secs.map((sec) => inSec(Math.floor(sec)) + (sec % 1));
    const turns = [
      async () =>
        ours.push(...(await timedMoves(program.page, PLAYER, 'vellocDebug.store.setPlayhead(sec)', secs))),
      async () =>
        best.push(...(await timedMoves(bare.page, 'scrubbed', 'scrubbed.currentTime = sec', sourceSecs))),
    ];
    // Whoever comes to a place of the file first waits longer for it.
    for (const move of round % 2 === 0 ? turns : turns.reverse()) await move();
  }
  await bare.page.evaluate('scrubbed.remove()');
  return [
    {
      what: `scrubbing over ${CLIPS} clips of a phone video`,
      figure: ms(median(ours)),
      bar: ms(median(best) + 10),
      best: ms(median(best)),
    },
  ];
};

/** The player that shows the picture under the playhead. */
const PLAYER = `[...document.querySelectorAll('.preview-layer video')]
  .find((video) => video.parentElement.style.zIndex === '1')`;

/** `player` names the video that ends up showing the picture, `move` asks for one. */
function timedMoves(page: Page, player: string, move: string, secs: readonly number[]): Promise<number[]> {
  return page.evaluate(`(async () => {
    const times = [];
    for (const sec of ${JSON.stringify(secs)}) {
      const from = performance.now();
      ${move};
      while (!(${player}) || (${player}).seeking) await new Promise((soon) => setTimeout(soon));
      times.push(performance.now() - from);
      await new Promise((soon) => setTimeout(soon, 50));
    }
    return times;
  })()`) as Promise<number[]>;
}
