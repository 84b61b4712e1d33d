import { newId } from '#shared/ids';
import { titleName } from '#shared/titles/titleLayout';
import type { MediaAsset } from '#shared/types/project';
import { cloneTitle, defaultTitle, TITLE_SEC, type TitleDoc } from '#shared/types/title';
import { logError } from '../../log';
import { ports } from '../../ports';
import type { ProjectStore } from '../../projectStore';
import { type TitleFile, titleFileFor, writeTitleFile } from '../../titlePictures';
import { trackOverPicture } from '../clips/tracks';
import { insertAsset } from '../lay/insert';

export const TITLE_NOT_WRITTEN = 'Title: could not write its picture file.';

let bursts = 0;

/** Changes of a title that carry the same burst are one undo step, as long as no other edit comes between. */
export function newBurst(): string {
  bursts += 1;
  return `b${bursts}`;
}

/** Adds a title and its clip, over the picture there, and selects that. */
function addTitle(
  store: ProjectStore,
  doc: TitleDoc,
  file: TitleFile,
  durationSec: number,
  startSec: number,
): MediaAsset {
  const asset: MediaAsset = {
    id: newId('asset'),
    path: file.path,
    name: titleName(doc),
    kind: 'image',
    durationSec,
    width: file.width,
    height: file.height,
    fps: null,
    hasVideo: true,
    hasAudio: false,
    title: cloneTitle(doc),
    version: file.version ?? store.nowMs(),
  };
  store.edit(() => {
    const { project } = store;
    const atSec = store.snapToFrame(startSec);
    project.assets.push(asset);
    const trackId = trackOverPicture(project, atSec, atSec + durationSec);
    store.changeView({ selectedClipIds: insertAsset(project, asset, atSec, trackId) });
    return true;
  });
  return asset;
}

function changeTitle(
  store: ProjectStore,
  assetId: string,
  doc: TitleDoc,
  file: TitleFile,
  newUndoStep: boolean,
): boolean {
  const asset = store.getAsset(assetId);
  if (!asset) return false;
  return store.edit(() => {
    showTitle(asset, doc, file);
    return true;
  }, newUndoStep);
}

/** Inside an edit. */
export function showTitle(asset: MediaAsset, doc: TitleDoc, file: TitleFile): void {
  delete asset.version;
  Object.assign(asset, { title: cloneTitle(doc), name: titleName(doc) }, file);
}

/** The words change at once, their picture follows. */
export function editTitle(store: ProjectStore, assetId: string, doc: TitleDoc, burst: string): boolean {
  const asset = store.getAsset(assetId);
  if (!asset || JSON.stringify(doc) === JSON.stringify(asset.title)) return false;
  const file = titleFileFor(asset, doc, store.project.canvas);
  return store.gesture.run(`title ${assetId} ${burst}`, (newUndoStep) =>
    changeTitle(store, assetId, doc, file, newUndoStep),
  );
}

/** A title comes at the playhead, over the picture; a card at the end of the edit. False when there is none. */
export async function newTitle(store: ProjectStore, isCard: boolean): Promise<boolean> {
  const { feedback } = ports;
  // While playing, the playhead goes on as the picture is made.
  const { opened, playheadSec } = store;
  const key = feedback.uiEl(isCard ? 'titleCardNew' : 'titleNew');
  const doc = defaultTitle(isCard);
  // Captions would lie over its words.
  if (!isCard && hasCaptions(store, playheadSec, playheadSec + TITLE_SEC)) doc.place = 'top';
  let file: TitleFile;
  try {
    file = await writeTitleFile(doc, store.project.canvas);
  } catch (error) {
    logError('Title: could not write its picture', error);
    feedback.refuse(key, TITLE_NOT_WRITTEN);
    return false;
  }
  if (opened.isClosed) return false;
  addTitle(store, doc, file, TITLE_SEC, isCard ? store.timelineDurationSec() : playheadSec);
  feedback.complete(feedback.uiEl('inspectorTitle') ?? key, 'fw-drop');
  feedback.status(
    isCard
      ? 'New title card at the end of the edit. Change its words in the Title panel.'
      : 'New title at the playhead, over the picture. Change its words in the Title panel.',
  );
  return true;
}

function hasCaptions(store: ProjectStore, fromSec: number, toSec: number): boolean {
  return store.captions().some(({ startSec, endSec }) => startSec < toSec && endSec > fromSec);
}
