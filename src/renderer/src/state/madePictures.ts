// The pictures of titles and storyboard pages are files that the program draws from their documents, also anew where
// they are gone: a project takes its words along to another machine. A medium without a version waits for its picture.

import { traitsOf } from '#shared/compose/clipKinds';
import type { Canvas, MediaAsset, Project } from '#shared/types/project';
import { logError } from './log';
import { showTitle, TITLE_NOT_WRITTEN } from './ops/drawn/titles';
import { ports } from './ports';
import type { ProjectStore } from './projectStore';
import {
  fitsCanvas,
  forgetTitleFiles,
  type TitleFile,
  titleFileFor,
  tooLong,
  writeTitleFile,
} from './titlePictures';

/** Words are written to a picture once they have not changed for this long. */
const REST_MS = 300;

/** What could not be drawn or written, in this canvas: it is not tried again until it changes. */
const failed = new Set<string>();
let writing: Promise<void> | null = null;

export function isPictureDue(asset: MediaAsset): boolean {
  return traitsOf(asset).isRemade && asset.version === undefined;
}

/** Draws a title for a canvas, or a page in the size that it was made in, and writes its file. */
export async function writeMadePicture(asset: MediaAsset, canvas: Canvas): Promise<TitleFile> {
  const { title, storyboard } = asset;
  if (title) return await writeTitleFile(title, canvas);
  if (!storyboard) throw new Error(`${asset.name} is not drawn by the program.`);
  const { pngBase64, width, height } = await ports.pictures.storyboard(
    storyboard,
    asset.width || canvas.width,
    asset.height || canvas.height,
  );
  return { path: await ports.main.writeStoryboard(pngBase64), width, height, version: Date.now() };
}

/** Lays titles out anew for another canvas, and writes pictures when their words rest. */
export function keepMadePictures(store: ProjectStore): void {
  let changes = 0;
  store.subscribeToChanges(async (change) => {
    if (change !== 'document') return;
    const { assets, canvas } = store.project;
    for (const asset of assets) {
      if (asset.title && !fitsCanvas(asset, canvas)) {
        showTitle(asset, asset.title, titleFileFor(asset, asset.title, canvas));
      }
    }
    changes += 1;
    const rested = changes;
    await ports.wait(REST_MS);
    if (rested === changes) await writeDuePictures(store);
  });
}

/** Answers when every title and page has the picture of what it is now, or can't have it. */
export function writeDuePictures(store: ProjectStore): Promise<void> {
  writing ??= writeAll(store).finally(() => {
    writing = null;
  });
  return writing;
}

async function writeAll(store: ProjectStore): Promise<void> {
  for (;;) {
    const { assets, canvas } = store.project;
    const asset = assets.find((one) => isPictureDue(one) && !failed.has(lookOf(one, canvas)));
    if (!asset) return;
    const look = lookOf(asset, canvas);
    try {
      const picture = await writeMadePicture(asset, canvas);
      const now = store.getAsset(asset.id);
      // Words that were typed meanwhile wait for the next one.
      if (now && lookOf(now, store.project.canvas) === look) {
        store.followUp(() => Object.assign(now, picture));
      }
    } catch (error) {
      failed.add(look);
      logError('Title: could not write its picture', error);
      ports.feedback.refuse(null, notWritten(asset, canvas));
    }
  }
}

/** Draws pictures anew whose files are gone from disk. */
export async function redrawPictures(store: ProjectStore, assetIds: readonly string[]): Promise<void> {
  const gone = store.project.assets.filter(({ id }) => assetIds.includes(id));
  if (gone.length === 0) return;
  forgetTitleFiles(new Set(gone.map(({ path }) => path)));
  store.followUp(() => {
    for (const asset of gone) delete asset.version;
  });
  await writeDuePictures(store);
}

/** Draws what a copy of the edit needs and has not, so that it can be exported. `onNext` may fail to end that. */
export async function completePictures(
  { assets, clips, canvas }: Project,
  onNext: () => void = () => {},
): Promise<void> {
  const used = new Set(clips.map(({ assetId }) => assetId));
  const made = assets.filter((asset) => used.has(asset.id) && traitsOf(asset).isRemade);
  if (made.length === 0) return;
  const gone = new Set(await ports.main.mediaMissing(made.map(({ path }) => path)));
  forgetTitleFiles(gone);
  for (const asset of made.filter((one) => isPictureDue(one) || gone.has(one.path))) {
    onNext();
    try {
      Object.assign(asset, await writeMadePicture(asset, canvas));
    } catch (error) {
      throw new Error(notWritten(asset, canvas), { cause: error });
    }
  }
}

function notWritten({ title }: MediaAsset, canvas: Canvas): string {
  return title ? (tooLong(title, canvas) ?? TITLE_NOT_WRITTEN) : 'Storyboard: could not write its file.';
}

function lookOf({ title, storyboard }: MediaAsset, { width, height }: Canvas): string {
  return JSON.stringify([title ?? storyboard, width, height]);
}
