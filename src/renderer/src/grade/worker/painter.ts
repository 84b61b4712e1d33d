// Draws graded pictures on a thread of its own. On the window's, one film without a graphics card would take nearly
// all of its refreshes.

import { isNeutralGrade } from '#shared/grade/activeGrade';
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
import type {
  Answer,
  FromPainter,
  KeyWish,
  Painted,
  PaintWish,
  Question,
  TableWish,
  ToPainter,
} from './messages';
import { readPixels } from './readPixels';
import { RecentTables, type Table } from './recentTables';

const KEEP_KEYS = 8;

/** Those that may ask for more. */
const surfaces = new Set<number>();
const tables = new GradeTables((table) => grader.forgetTable?.(table));
const keyTables = new RecentTables(KEEP_KEYS, (table) => keyer.forgetTable?.(table));
const resized = new OffscreenCanvas(1, 1);
let grader = newGrader();
let keyer = newKeyer();

addEventListener('message', ({ data }: MessageEvent<ToPainter>) => {
  if (data.kind === 'look') {
    tables.takeLook(data.path, data.lut);
  } else if (data.kind === 'forget') {
    surfaces.delete(data.surface);
    forget(data.surface);
  } else {
    void answer(data.id, data.question);
  }
});

async function answer(id: number, question: Question): Promise<void> {
  const answered = await answerTo(question).catch((error) => {
    console.warn('[grade] cannot draw the picture:', error);
    return null;
  });
  send({ kind: 'answer', id, answer: answered }, transferablesOf(answered));
}

async function answerTo(question: Question): Promise<Answer> {
  if (question.kind === 'paint') return paint(question.wish);
  const pixels = await readPixels(question.wish, tableOf);
  return question.kind === 'read' ? pixels : drawScope(question.scope, pixels);
}

async function paint(wish: PaintWish): Promise<Painted> {
  const { surface, table, backdrop } = wish;
  surfaces.add(surface);
  try {
    const picture = await draw(wish);
    const { grade } = table;
    return { picture, backdrop: backdrop && gradeHexFull(grade, tables.lookOf(grade), backdrop) };
  } finally {
    if (!surfaces.has(surface)) forget(surface);
  }
}

function tableOf(wish: TableWish): Table {
  return tables.get(wish, surfaces.size);
}

function transferablesOf(answered: Answer | null): Transferable[] {
  if (!answered || answered instanceof ImageData) return [];
  return [answered instanceof ImageBitmap ? answered : answered.picture];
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
  // This clears it, too.
  Object.assign(resized, { width, height });
  resized.getContext('2d')?.drawImage(picture, 0, 0, width, height);
  return resized.transferToImageBitmap();
}

/** In more pixels than show: what the key takes would else have run into what it leaves. */
function drawKeyed(surface: number, { key, showsMatte, scale }: KeyWish): OffscreenCanvas {
  const table = keyTables.get(keyLutKey(key), surfaces.size, () => bakeKeyLut(key));
  return keyer.draw(surface, table, keyEdgeOf(key, scale), showsMatte);
}

function forget(surface: number): void {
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
  send({ kind: 'lost' });
}

function send(message: FromPainter, transfer: Transferable[] = []): void {
  postMessage(message, transfer);
}
