// Draws graded pictures on a thread of its own. On the window's, one film without a graphics card would take nearly
// all of its refreshes.

import { gradeHexFull } from '#shared/grade/gradeLut';
import { GradeGl } from './gradeGl';
import type { Grader } from './grader';
import { GradeTables } from './gradeTables';
import { MemoryGrader } from './memoryGrader';
import type { FromPainter, PaintWish, ToPainter } from './messages';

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
    surfaces.add(data.wish.surface);
    void answer(data.id, data.wish);
  }
});

async function answer(id: number, wish: PaintWish): Promise<void> {
  const { surface, grade, backdrop } = wish;
  try {
    await takeShot(wish);
    const picture = grader.draw(surface, tables.get(wish.tableKey, grade, surfaces.size));
    const gradedBackdrop = backdrop && gradeHexFull(grade, tables.lookOf(grade), backdrop);
    send({ kind: 'painted', id, picture, backdrop: gradedBackdrop }, [picture]);
  } catch (error) {
    console.warn('[grade] cannot draw the picture:', error);
    send({ kind: 'failed', id });
  }
  if (!surfaces.has(surface)) grader.forget(surface);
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
