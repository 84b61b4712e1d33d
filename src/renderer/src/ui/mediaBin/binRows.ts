/*
 * Builds the rows of the media list, one kind for media and one for caption files, and renames a
 * row in place. Both kinds share one skeleton of icon, name and lines of figures. On top of it
 * each builder sets the data id by which the list's listeners tell what a row stands for. Figures
 * are fixed when a row is built, so a change in them takes a new row, while a new name is written
 * into the old one.
 */
import type { CaptionFile } from '#shared/types/captions';
import type { MediaAsset, MediaKind } from '#shared/types/project';
import { formatDuration, plural } from '#shared/words';
import { fw } from '../../faywick/fw';
import { make } from '../../parts/make';
import { captionRowWords } from '../../project/makeCaptions';
import { missingFile } from '../../project/missingMedia';
import { captionJob } from '../../state/captionJob';

const KIND_ICON: Readonly<Record<MediaKind, string>> = {
  video: 'media-video',
  audio: 'media-audio',
  image: 'media-image',
};

/** Parts the figures of a row's second line; none of the browser's own blanks would stay three. */
const GAP = '\u00a0\u00a0\u00a0';

export function buildAssetRow(asset: MediaAsset): HTMLElement {
  const { id, name, path, width, height } = asset;
  const missing = missingFile(asset);
  // Both sides must be known and above zero: 1920 and 1080 give the gap and `1920 x 1080`, a
  // medium without a picture size gives nothing.
  const size = width && height ? `${GAP}${width} x ${height}` : '';
  const lines = [formatDuration(asset.durationSec) + size];
  // A running job goes before finished captions, so a file whose captions are being made again
  // shows the job's words and not CC.
  const job = captionJob();
  if (job?.assetId === id) lines.push(captionRowWords(job));
  else if (asset.captions?.length) lines.push('CC');
  const row = buildRow(asset.title ? 'media-title' : KIND_ICON[asset.kind], name, lines);
  row.dataset.assetId = id;
  row.draggable = true;
  row.classList.toggle('media-item--missing', missing !== undefined);
  // Passed as a function so that the name is read from the row at each call. `renameRow` changes
  // it after the row was built, and a fixed text would keep the old one.
  fw()?.attachTip(row, () => ({
    name: nameIn(row).textContent,
    desc: missing
      ? `Missing: ${missing.path} is not there any more. Right-click and pick Locate to relink it.`
      : `${path}. Double-click to add it to the end of the timeline, or drag it onto a track. Right-click for more.`,
  }));
  return row;
}

/** A title is called by its words. A new row for each letter would cut their undo into letters, too. */
export function renameRow(row: HTMLElement, name: string): void {
  const { firstChild } = nameIn(row);
  if (!(firstChild instanceof Text) || firstChild.data === name) return;
  // Writing into the text node leaves the row element alone, so its focus, its listeners and a
  // drag in progress survive each letter typed.
  firstChild.data = name;
  row.ariaLabel = name;
}

/**
 * The cast holds for rows made by `buildRow`, which puts a name element into each of them.
 */
function nameIn(row: HTMLElement): HTMLElement {
  return row.querySelector('.media-item__name') as HTMLElement;
}

export function buildCaptionFileItem({ id, name, path, cues }: CaptionFile): HTMLElement {
  // The end of the last cue counts as the length. A file without cues shows zero.
  const length = formatDuration(cues.at(-1)?.endSec ?? 0);
  const row = buildRow('media-captions', name, [`${plural(cues.length, 'line')}${GAP}${length}`]);
  row.dataset.captionFileId = id;
  row.classList.add('media-item--captions');
  fw()?.attachTip(row, {
    name,
    desc: `${path}. Captions timed to the edit. Double-click to put them in place of the captions on the timeline (asks first). Right-click for more.`,
  });
  return row;
}

function buildRow(iconName: string, name: string, lines: readonly string[]): HTMLElement {
  const row = make('div', 'media-item');
  row.role = 'listitem';
  // Makes the row focusable, without which Enter and Delete would never reach the list from it.
  row.tabIndex = 0;
  // Has to come before the append: setting `innerHTML` throws away whatever children are there.
  row.innerHTML = fw()?.icon(iconName) ?? '';
  const facts = lines.map((text) => make('div', 'media-item__facts', text));
  row.append(make('div', 'media-item__words', make('div', 'media-item__name', name), ...facts));
  return row;
}
