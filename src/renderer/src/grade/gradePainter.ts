// The window's side of the thread that draws graded pictures.

import { moved } from '#desktop/page/threads/messages';
import { Thread } from '#desktop/page/threads/thread';
import type { CubeLut } from '#shared/grade/cubeLut';
import type { Painted, PaintWish, ReadWish, ScopeWish, ShotPicture } from './worker/messages';
import type { PainterJobs, PicturesLost } from './worker/painter';

const lostListeners = new Set<() => void>();
const painter = new Thread<PainterJobs, PicturesLost>(
  () => new Worker(new URL('./worker/painter.ts', import.meta.url), { type: 'module' }),
  () => {
    for (const listener of lostListeners) listener();
  },
);

/** Calls back when pictures that were sent, and maybe those on screen, are gone. Answers how to stop that. */
export function onPicturesLost(listener: () => void): () => void {
  lostListeners.add(listener);
  return () => lostListeners.delete(listener);
}

// Null stands for what can't be done, as with a picture that can't be read.

export function paintGraded(wish: PaintWish): Promise<Painted | null> {
  return painter.ask('paint', withPicture(wish)).catch(nothing);
}

export function readPixels(wish: ReadWish): Promise<ImageData | null> {
  return painter.ask('read', withPicture(wish)).catch(nothing);
}

export function drawScope(wish: ReadWish, scope: ScopeWish): Promise<ImageBitmap | null> {
  return painter.ask('scope', withPicture(wish), scope).catch(nothing);
}

export function forgetSurface(surface: number): void {
  painter.tell('forget', surface);
}

/** Has the painter mix the look into every grade that names its file; null takes it out again. */
export function takeLook(path: string, lut: CubeLut | null): void {
  painter.tell('takeLook', path, lut && moved(lut, [lut.data.buffer]));
}

/** A `VideoFrame` goes over to the painter, or it would have to be closed here. */
function withPicture<Wish extends { readonly picture: ShotPicture | null }>(wish: Wish): Wish {
  return wish.picture instanceof VideoFrame ? moved(wish, [wish.picture]) : wish;
}

function nothing(error: Error): null {
  console.warn('[grade] cannot draw the picture:', error);
  return null;
}
