import type { Page } from 'puppeteer-core';
import { frameNumbers, type Place } from '../support/frameNumber';

const CELL_PX = 20;
const CELLS = { left: 700, top: 300, width: 5 * CELL_PX, height: 4 * CELL_PX };
const VIEW = { width: 1100, height: 700 };
/** How finely the playhead is written on the page. */
const STEPS_A_SECOND = 100;

/** One refresh of the screen. */
export interface Shot {
  /** Where the playhead was shown. */
  readonly sec: number;
  /** The number of the picture in the preview; null where there is no readable one. */
  readonly frame: number | null;
}

/** Writes the playhead on the page as test clips write their frame numbers, so that one shot has both. */
export async function showPlayhead(page: Page): Promise<void> {
  await page.setViewport(VIEW);
  await page.evaluate(`(() => {
    const canvas = Object.assign(document.createElement('canvas'), ${JSON.stringify(CELLS)});
    canvas.style.cssText = 'position: fixed; z-index: 9999; left: ${CELLS.left}px; top: ${CELLS.top}px';
    document.body.append(canvas);
    const cells = canvas.getContext('2d');
    vellocDebug.store.subscribe(() => {
      const number = Math.floor(vellocDebug.store.playheadSec * ${STEPS_A_SECOND});
      for (let at = 0; at < 20; at += 1) {
        cells.fillStyle = at === 0 || (at < 19 && (number >> (at - 1)) & 1) ? 'white' : 'black';
        cells.fillRect((at % 5) * ${CELL_PX}, Math.floor(at / 5) * ${CELL_PX}, ${CELL_PX}, ${CELL_PX});
      }
    });
  })()`);
}

/** What the screen shows while something goes on in the page. The canvas must be filled by one picture. */
export async function recordScreen(page: Page, action: () => Promise<unknown>): Promise<Shot[]> {
  const frame = await (await page.waitForSelector('.preview-frame'))?.boundingBox();
  if (!frame) throw new Error('There is no preview.');
  const pictures: Buffer[] = [];
  const session = await page.createCDPSession();
  session.on('Page.screencastFrame', ({ data, sessionId }) => {
    pictures.push(Buffer.from(data, 'base64'));
    // The last one may come when the recording is over.
    session.send('Page.screencastFrameAck', { sessionId }).catch(() => {});
  });
  await session.send('Page.startScreencast', { format: 'jpeg', quality: 90 });
  await action();
  await session.send('Page.stopScreencast');
  await session.detach();

  const film = Buffer.concat(pictures);
  const place: Place = {
    x: frame.x / VIEW.width,
    y: frame.y / VIEW.height,
    width: frame.width / VIEW.width,
    height: frame.height / VIEW.height,
  };
  const frames = await frameNumbers(film, { place });
  const playheads = await frameNumbers(film, { place: aroundCells() });
  return frames.map((frame, at) => ({ frame, sec: (playheads[at] ?? Number.NaN) / STEPS_A_SECOND }));
}

/** A number fills the middle quarter of its picture's width and height. */
function aroundCells(): Place {
  const { left, top, width, height } = CELLS;
  return {
    x: (left - 1.5 * width) / VIEW.width,
    y: (top - 1.5 * height) / VIEW.height,
    width: (4 * width) / VIEW.width,
    height: (4 * height) / VIEW.height,
  };
}
