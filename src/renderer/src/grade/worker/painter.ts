// Draws graded pictures on a thread of its own. On the window's, one film without a graphics card would take nearly
// all of its refreshes.

import { gradeHexFull } from '#shared/grade/gradeLut';
import { drawScope } from './drawScope';
import { GradeGl } from './gradeGl';
import type { Grader } from './grader';
import { type GradeTable, GradeTables } from './gradeTables';
import { MemoryGrader } from './memoryGrader';
import type { Answer, FromPainter, Painted, PaintWish, Question, TableWish, ToPainter } from './messages';
import { readPixels } from './readPixels';

/** Those that may ask for more. */
const surfaces = new Set<number>();
const tables = new GradeTables((table) => grader.forgetTable?.(table));
let grader = newGrader();

addEventListener('message', ({ data }: MessageEvent<ToPainter>) => {
  if (data.kind === 'look') {
    tables.takeLook(data.path, data.lut);
  } else if (data.kind === 'forget') {
    surfaces.delete(data.surface);
    grader.forget(data.surface);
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
    await takeShot(wish);
    const picture = grader.draw(surface, tableOf(table));
    const { grade } = table;
    return { picture, backdrop: backdrop && gradeHexFull(grade, tables.lookOf(grade), backdrop) };
  } finally {
    if (!surfaces.has(surface)) grader.forget(surface);
  }
}

function tableOf(wish: TableWish): GradeTable {
  return tables.get(wish, surfaces.size);
}

function transferablesOf(answered: Answer | null): Transferable[] {
  if (!answered || answered instanceof ImageData) return [];
  return [answered instanceof ImageBitmap ? answered : answered.picture];
}

async function takeShot({ surface, picture, widthPx, heightPx }: PaintWish): Promise<void> {
  if (!picture) return;
  const source = typeof picture === 'string' ? await readPhoto(picture, widthPx, heightPx) : picture;
  await grader.take(surface, source, widthPx, heightPx).finally(() => source.close());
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

/** The graphics card was taken away, as by a new driver or another program, and with it all that was drawn. */
function startAnew(): void {
  console.warn('[grade] The drawing context was lost. Pictures are drawn anew.');
  grader = newGrader();
  send({ kind: 'lost' });
}

function send(message: FromPainter, transfer: Transferable[] = []): void {
  postMessage(message, transfer);
}
