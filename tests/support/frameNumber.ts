import type { Page } from 'puppeteer-core';
import { runFfmpeg } from './ffmpeg';

/**
 * Every picture of a test clip carries its number as black and white cells in its middle, where neither a
 * crop to another shape nor a scaled preview loses them. The first cell is always white and the last always
 * black; the others hold the number, lowest bit first.
 */
const COLUMNS = 5;
const ROWS = 4;
const BITS = COLUMNS * ROWS - 2;
/** The cells fill the middle quarter of the width and of the height. */
const BLOCK = { start: 3 / 8, size: 1 / 4 };

/** Where a picture stands in a larger one, in shares of the larger one's width and height. */
export interface Place {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

const WHOLE: Place = { x: 0, y: 0, width: 1, height: 1 };

/** FFmpeg filters that draw the number of each frame, the first one being `first`. */
export function drawFrameNumber(first: number): string {
  const box = (column: number, row: number, columns: number, rows: number, color: string) =>
    `drawbox=x=iw*${BLOCK.start + (column / COLUMNS) * BLOCK.size}:y=ih*${BLOCK.start + (row / ROWS) * BLOCK.size}` +
    `:w=iw*${(columns / COLUMNS) * BLOCK.size}:h=ih*${(rows / ROWS) * BLOCK.size}:color=${color}:t=fill:replace=1`;
  const cell = (index: number) => box(index % COLUMNS, Math.floor(index / COLUMNS), 1, 1, 'white');
  const bits = Array.from(
    { length: BITS },
    (_, bit) => `${cell(bit + 1)}:enable='mod(floor((n+${first})/${2 ** bit}),2)'`,
  );
  return [box(0, 0, COLUMNS, ROWS, 'black'), cell(0), ...bits].join(',');
}

/** The numbers of a video's frames, or of a still. Null stands for a picture without a readable number. */
export async function frameNumbers(
  media: string | Uint8Array,
  { startSec = 0, count = Infinity, place = WHOLE } = {},
): Promise<(number | null)[]> {
  const x = place.x + place.width * BLOCK.start;
  const y = place.y + place.height * BLOCK.start;
  const size = `iw*${place.width * BLOCK.size}:ih*${place.height * BLOCK.size}`;
  const cells = await runFfmpeg(
    [
      ...(startSec > 0 ? ['-ss', String(startSec)] : []),
      ...['-i', typeof media === 'string' ? media : 'pipe:0', '-map', '0:v:0', '-fps_mode', 'passthrough'],
      ...(Number.isFinite(count) ? ['-frames:v', String(count)] : []),
      '-vf',
      `format=gray,crop=${size}:iw*${x}:ih*${y}:exact=1,scale=${COLUMNS}:${ROWS}:flags=area`,
      ...['-f', 'rawvideo', 'pipe:1'],
    ],
    typeof media === 'string' ? undefined : media,
  );
  const perFrame = COLUMNS * ROWS;
  return Array.from({ length: cells.length / perFrame }, (_, frame) =>
    readCells(cells.subarray(frame * perFrame, (frame + 1) * perFrame)),
  );
}

/** The number in the cells of one picture, null when there is none. */
export function readCells(brightness: Uint8Array): number | null {
  if (brightness.some((value) => value > 95 && value < 160)) return null;
  const bits = Array.from(brightness, (value) => value >= 160);
  if (!bits[0] || bits.at(-1)) return null;
  return bits.slice(1, -1).reduce((number, bit, index) => number + (bit ? 2 ** index : 0), 0);
}

/** The number that the user sees in an element of the page: a video, a picture or a canvas of any kind. */
export async function frameNumberOnScreen(
  page: Page,
  selector: string,
  place: Place = WHOLE,
): Promise<number | null> {
  const box = await (await page.$(selector))?.boundingBox();
  if (!box) throw new Error(`Nothing is shown at "${selector}".`);
  const shot = await page.screenshot({ clip: box, captureBeyondViewport: false });
  const [number = null] = await frameNumbers(shot, { place });
  return number;
}
