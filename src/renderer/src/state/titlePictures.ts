// The picture files of titles. Each picture is a new file, so that an undo finds the earlier one.

import { titleName } from '#shared/titles/titleLayout';
import type { Canvas, MediaAsset } from '#shared/types/project';
import type { TitleDoc } from '#shared/types/title';
import { ports } from './ports';

/** Without a version, the file shows the title as it was before. */
export type TitleFile = Pick<MediaAsset, 'path' | 'width' | 'height' | 'version'>;

/** Larger pictures can't be exported. */
const MAX_SIDE_PX = 32_000;

/** By what they show: what comes back, as by an undo, needs no new one. */
const written = new Map<string, TitleFile>();

/** The file that shows this; until there is one, the present one with the size of the next. */
export function titleFileFor(asset: MediaAsset, doc: TitleDoc, canvas: Canvas): TitleFile {
  const { title, path, width, height, version } = asset;
  if (title && version !== undefined && fitsCanvas(asset, canvas)) {
    written.set(nameOf(title, canvas), { path, width, height, version });
  }
  const known = written.get(nameOf(doc, canvas));
  if (known) return known;
  const size = ports.pictures.titleSize(doc, canvas.width, canvas.height);
  return { path, width: size.width, height: size.height };
}

export async function writeTitleFile(doc: TitleDoc, canvas: Canvas): Promise<TitleFile> {
  const name = nameOf(doc, canvas);
  const known = written.get(name);
  if (known) return known;
  const why = tooLong(doc, canvas);
  if (why) throw new Error(why);
  const { pngBase64, width, height } = await ports.pictures.title(doc, canvas.width, canvas.height);
  const path = await ports.main.writeTitle(pngBase64);
  const file = { path, width, height, version: Date.now() };
  written.set(name, file);
  return file;
}

/** Says of a title that is too long for a picture how much has room; null for the others. */
export function tooLong(doc: TitleDoc, canvas: Canvas): string | null {
  const { width, height } = ports.pictures.titleSize(doc, canvas.width, canvas.height);
  if (Math.max(width, height) <= MAX_SIDE_PX) return null;
  const isCrawl = doc.motion === 'crawl';
  const share = MAX_SIDE_PX / (isCrawl ? width : height);
  const count = Math.floor((share * (isCrawl ? doc.text.length : doc.text.split('\n').length)) / 10) * 10;
  const room = `about ${count} ${isCrawl ? 'letters' : 'lines'} of this size`;
  return `"${titleName(doc)}" is too long for one title, which has room for ${room}. Go on in another one.`;
}

/** To be called for files that are gone from disk. */
export function forgetTitleFiles(paths: ReadonlySet<string>): void {
  for (const [name, { path }] of written) if (paths.has(path)) written.delete(name);
}

/** Whether a title's picture was laid out for this canvas. A crawl is as long as its words on any. */
export function fitsCanvas({ title, width, height }: MediaAsset, canvas: Canvas): boolean {
  if (title?.motion === 'crawl') return true;
  return width === canvas.width && (title?.motion === 'roll' || height === canvas.height);
}

function nameOf(doc: TitleDoc, { width, height }: Canvas): string {
  return JSON.stringify([doc, width, height]);
}
