// Single frames of the edit at the canvas's full size, without what the preview lays over the picture. The main
// process draws them as it draws the frames of an export, from the media files themselves.

import { pictureLayersAt } from '#shared/compose/pictureLayers';
import { frameAt } from '#shared/project/frameSpan';
import type { DrawnFrame } from '#shared/types/exportJob';
import { createEmptyProject, type MediaAsset, type Project } from '#shared/types/project';
import { base64Of } from '../drawn/png';
import { writeDuePictures } from '../state/madePictures';
import { insertAsset } from '../state/ops/lay/insert';
import { type PictureSize, ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import { drawnFrames } from './drawnFrames';

interface Failed {
  readonly ok: false;
  /** A sentence that follows the name of a feature. */
  readonly why: string;
}

export type FrameCanvasResult = { readonly ok: true; readonly canvas: OffscreenCanvas } | Failed;
export type SnapshotResult = { readonly ok: true; readonly pngBase64: string } | Failed;

export async function renderFrameCanvas(
  store: ProjectStore,
  atSec = store.playheadSec,
): Promise<FrameCanvasResult> {
  return orWhy(async () => {
    const picture = await createImageBitmap(await renderFrame(store, atSec));
    const canvas = new OffscreenCanvas(picture.width, picture.height);
    const ctx = canvas.getContext('2d');
    if (!ctx) throw new Error('no drawing surface.');
    ctx.drawImage(picture, 0, 0);
    picture.close();
    return { ok: true, canvas };
  });
}

export async function snapshotFrame(store: ProjectStore, atSec = store.playheadSec): Promise<SnapshotResult> {
  return orWhy(async () => {
    const png = await renderFrame(store, atSec);
    return { ok: true, pngBase64: await base64Of(png) };
  });
}

/** A name for the picture of a moment, such as "Frame 1m01s15f k3x8.png"; no two pictures share one. */
export function snapshotName(sec: number, fps: number): string {
  const framesPerSec = Math.round(fps);
  const frames = Math.round(sec * fps);
  const wholeSec = Math.floor(frames / framesPerSec);
  const [s, f] = [wholeSec % 60, frames % framesPerSec].map((part) => String(part).padStart(2, '0'));
  return `Frame ${Math.floor(wholeSec / 60)}m${s}s${f}f ${Date.now().toString(36)}.png`;
}

async function renderFrame(store: ProjectStore, atSec: number): Promise<Blob> {
  await writeDuePictures(store);
  const { project } = store;
  const { fps } = project.canvas;
  const frame = frameAt(atSec, fps);
  const pictures = pictureLayersAt(project, frame / fps, store.index());
  if (pictures.length === 0) throw new Error('there is no picture under the playhead.');
  const drawn = await drawnFrames(pictures, frame / fps, project.canvas);
  return pngOf(project, frame, drawn);
}

/** What an export shows of a film at a second of its file, as shot. */
export function renderFilm(film: MediaAsset, sourceSec: number, size: PictureSize): Promise<Blob> {
  const project = createEmptyProject('', 'landscape_1080p');
  Object.assign(project.canvas, size);
  project.assets.push(film);
  insertAsset(project, film, 0, null);
  for (const clip of project.clips) clip.sourceInSec = sourceSec;
  return pngOf(project, 0, []);
}

async function pngOf(project: Project, frame: number, drawn: DrawnFrame[]): Promise<Blob> {
  const png = await ports.main.renderFrame(project, frame, drawn);
  return new Blob([png as Uint8Array<ArrayBuffer>], { type: 'image/png' });
}

async function orWhy<Result>(work: () => Promise<Result>): Promise<Result | Failed> {
  try {
    return await work();
  } catch (error) {
    return { ok: false, why: (error as Error).message };
  }
}
