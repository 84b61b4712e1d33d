// Draws graded pictures on a thread of its own. On the window's, one film without a graphics card would take nearly
// all of its refreshes.

import { moved } from '#desktop/page/threads/messages';
import { serve, tellPage } from '#desktop/page/threads/serve';
import { isNeutralGrade } from '#shared/grade/activeGrade';
import type { CubeLut } from '#shared/grade/cubeLut';
import { gradeHexFull } from '#shared/grade/gradeLut';
import { bakeKeyLut, keyLutKey } from '#shared/key/chromaKeyMath';
import { keyEdgeOf } from '#shared/key/keyEdge';
import { drawScope } from './drawScope';
import { GradeGl } from './gradeGl';
import type { Grader } from './grader';
import { GradeTables } from './gradeTables';
import type { Keyer } from './keyer';
import { KeyGl } from './keyGl';
import { MemoryGrader } from './memoryGrader';
import { MemoryKeyer } from './memoryKeyer';
import type { KeyWish, Painted, PaintWish, ReadWish, ScopeWish, TableWish } from './messages';
import { readPixels } from './readPixels';
import { RecentTables, type Table } from './recentTables';

const KEEP_KEYS = 8;

/** The surfaces on screen, which may ask for more pictures. */
const surfaces = new Set<number>();
const tables = new GradeTables((table) => grader.forgetTable?.(table));
const keyTables = new RecentTables(KEEP_KEYS, (table) => keyer.forgetTable?.(table));
const resized = new OffscreenCanvas(1, 1);
let grader = newGrader();
let keyer = newKeyer();

const jobs = {
  paint,
  read: (wish: ReadWish): Promise<ImageData> => readPixels(wish, tableOf),
  async scope(wish: ReadWish, scope: ScopeWish): Promise<ImageBitmap> {
    return moved(drawScope(scope, await readPixels(wish, tableOf)));
  },
  /** Null when the file is of no use any more. */
  takeLook(path: string, lut: CubeLut | null): void {
    tables.takeLook(path, lut);
  },
  /** Nothing more is wanted for the surface. */
  forget(surface: number): void {
    surfaces.delete(surface);
    forgetPictures(surface);
  },
};
export type PainterJobs = typeof jobs;

/** Pictures that were sent before are gone, and so may be those on screen. */
export type PicturesLost = 'lost';

serve(jobs);

async function paint(wish: PaintWish): Promise<Painted> {
  const { surface, table, backdrop } = wish;
  surfaces.add(surface);
  try {
    const picture = await draw(wish);
    const { grade } = table;
    const painted = { picture, backdrop: backdrop && gradeHexFull(grade, tables.lookOf(grade), backdrop) };
    return moved(painted, [picture]);
  } finally {
    if (!surfaces.has(surface)) forgetPictures(surface);
  }
}

function tableOf(wish: TableWish): Table {
  return tables.get(wish, surfaces.size);
}

async function draw({ surface, picture, key, table, widthPx, heightPx }: PaintWish): Promise<ImageBitmap> {
  if (picture) {
    const taker = key ? keyer : grader;
    const size = key ?? { widthPx, heightPx };
    const source =
      typeof picture === 'string' ? await readPhoto(picture, size.widthPx, size.heightPx) : picture;
    await taker.take(surface, source, size.widthPx, size.heightPx).finally(() => source.close());
  }
  if (key) {
    const keyed = drawKeyed(surface, key);
    if (!table.showsSkin && isNeutralGrade(table.grade)) return inSize(keyed, widthPx, heightPx);
    await grader.take(surface, keyed, widthPx, heightPx);
  }
  return grader.draw(surface, tableOf(table));
}

function inSize(picture: OffscreenCanvas, width: number, height: number): ImageBitmap {
  if (picture.width === width && picture.height === height) return picture.transferToImageBitmap();
  // A new size clears the canvas, too.
  Object.assign(resized, { width, height });
  resized.getContext('2d')?.drawImage(picture, 0, 0, width, height);
  return resized.transferToImageBitmap();
}

/** In more pixels than show: in fewer, the colours that the key takes out would have run into those that stay. */
function drawKeyed(surface: number, { key, showsMatte, scale }: KeyWish): OffscreenCanvas {
  const table = keyTables.get(keyLutKey(key), surfaces.size, () => bakeKeyLut(key));
  return keyer.draw(surface, table, keyEdgeOf(key, scale), showsMatte);
}

function forgetPictures(surface: number): void {
  grader.forget(surface);
  keyer.forget(surface);
}

async function readPhoto(address: string, resizeWidth: number, resizeHeight: number): Promise<ImageBitmap> {
  const response = await fetch(address);
  return await createImageBitmap(await response.blob(), {
    resizeWidth,
    resizeHeight,
    resizeQuality: 'medium',
  });
}

function newGrader(): Grader {
  try {
    return new GradeGl(startAnew);
  } catch (error) {
    console.info('[grade] colours are looked up in memory:', error);
    return new MemoryGrader();
  }
}

function newKeyer(): Keyer {
  try {
    return new KeyGl(startAnew);
  } catch {
    return new MemoryKeyer();
  }
}

/** The graphics card was taken away, as by a new driver or another program, and with it all that was drawn. */
function startAnew(): void {
  console.warn('[grade] The drawing context was lost. Pictures are drawn anew.');
  grader = newGrader();
  keyer = newKeyer();
  tellPage('lost' satisfies PicturesLost);
}
