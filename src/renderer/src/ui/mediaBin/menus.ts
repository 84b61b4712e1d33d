/*
 * Builds the context menus of the bin's media and caption files and carries out what is picked in
 * them. Menus and actions get an id and look the file up in the store, so one that is gone by then
 * ends them quietly. Removing a caption file happens at once, while removing a medium asks first
 * if clips were made from it. What came of a removal or of showing a folder is told through the
 * feedback port.
 */
import type { MediaAsset } from '#shared/types/project';
import { plural } from '#shared/words';
import { fileManager } from '../../parts/fileManager';
import { showContextMenu } from '../../parts/menus/contextMenu';
import type { MenuItem } from '../../parts/menus/menuItems';
import { ask } from '../../project/ask';
import { downloadNote, makeCaptions, stopCaptions } from '../../project/makeCaptions';
import { missingFile } from '../../project/missingMedia';
import { locateAsset } from '../../project/relink';
import { saveAssetSrt } from '../../project/saveCaptions';
import { captionJob } from '../../state/captionJob';
import type { EditedTimeline } from '../../state/editContext';
import { removeCaptionFile } from '../../state/ops/captions/files';
import { ports } from '../../state/ports';
import type { ProjectStore } from '../../state/projectStore';

/** What the bin asks of the timeline on screen. */
export interface BinTimeline extends Pick<EditedTimeline, 'danger'> {
  /** Scrolls until the track shows. */
  revealTrackContent(trackId: string): void;
}

/**
 * The part that media and caption files have in common, so that both can use the same item for
 * showing a file.
 */
type NamedFile = Pick<MediaAsset, 'name' | 'path'>;

export async function showMediaItemMenu(
  store: ProjectStore,
  timeline: BinTimeline,
  assetId: string,
  x: number,
  y: number,
): Promise<void> {
  // Awaited before the medium is read, because it may be removed or go missing during the wait.
  // The lookup below then sees the present state.
  const captionItems = await captionItemsFor(store, assetId);
  const asset = store.getAsset(assetId);
  if (!asset) return;
  const { name } = asset;
  const lost = missingFile(asset);
  // A missing file cannot be shown in its folder, so the first item offers to locate it instead.
  const findFile: MenuItem = lost
    ? {
        icon: 'media-relink',
        label: `Locate ${lost.name}...`,
        onPick: () => void locateAsset(store, assetId),
      }
    : revealItem(asset);
  showContextMenu(
    [
      findFile,
      ...captionItems,
      'divider' as const,
      removeItem(name, () => requestRemoveAsset(store, timeline, assetId)),
    ],
    { x, y },
  );
}

/** What can be done with the speech of a file with sound. */
async function captionItemsFor(store: ProjectStore, assetId: string): Promise<MenuItem[]> {
  const asset = store.getAsset(assetId);
  if (!asset?.hasAudio) return [];
  // Only a job for this very medium turns the items into a single stop. While another medium is
  // being worked on, the usual items are shown.
  if (captionJob()?.assetId === assetId) {
    return ['divider', { icon: 'captions-stop', label: 'Stop Making Captions', onPick: stopCaptions }];
  }
  // An empty list of captions counts as none: the label then has no "Again", and there is nothing
  // to save.
  const hasCaptions = (asset.captions?.length ?? 0) > 0;
  const make: MenuItem = {
    icon: 'captions-show',
    label: `Make Captions${hasCaptions ? ' Again' : ''}${await downloadNote()}`,
    onPick: () => void makeCaptions(store, assetId),
  };
  const save: MenuItem = {
    icon: 'captions-save',
    label: 'Save Captions As SRT...',
    onPick: () => void saveAssetSrt(store, assetId),
  };
  // The divider comes along with the items, so a medium without sound adds neither to the menu.
  return ['divider', make, ...(hasCaptions ? [save] : [])];
}

export function showCaptionFileMenu(store: ProjectStore, fileId: string, x: number, y: number): void {
  const file = store.project.captionFiles.find(({ id }) => id === fileId);
  if (!file) return;
  const remove = () => deleteCaptionFile(store, fileId);
  showContextMenu([revealItem(file), 'divider', removeItem(file.name, remove)], { x, y });
}

export function deleteCaptionFile(store: ProjectStore, fileId: string): void {
  const file = store.project.captionFiles.find(({ id }) => id === fileId);
  // The file was looked up before the removal, as its name is needed for the message afterwards.
  // If nothing was removed, no message appears.
  if (!file || !removeCaptionFile(store, fileId)) return;
  ports.feedback.status(`Removed ${file.name} from the project. The file on disk is untouched.`);
}

function revealItem(file: NamedFile): MenuItem {
  return {
    icon: 'export-reveal',
    label: `Show In ${fileManager()}`,
    onPick: () => void showInFolder(file),
  };
}

function removeItem(name: string, onPick: () => void): MenuItem {
  return { icon: 'delete-clip', label: `Remove ${name} From Project`, danger: true, onPick };
}

async function showInFolder({ name, path }: NamedFile): Promise<void> {
  const { feedback, main } = ports;
  try {
    // The message waits for the call to succeed. A rejected call ends in the refusal below, so the
    // `void` at the call site leaves no unhandled rejection from it.
    await main.revealFile(path);
    feedback.status(`Showing ${name} in its folder.`);
  } catch {
    feedback.refuse(
      feedback.uiEl('mediaBin'),
      `Show: could not open the folder of ${name}. The file may have moved.`,
    );
  }
}

/** Asks first when clips on the timeline would go along. */
export async function requestRemoveAsset(
  store: ProjectStore,
  timeline: BinTimeline,
  assetId: string,
): Promise<void> {
  const asset = store.getAsset(assetId);
  if (!asset) return;
  const { name } = asset;
  // Looks through all clips of the project, not just the selected ones, so the count in the
  // question covers each clip made from this medium.
  const clips = store.project.clips.filter((clip) => clip.assetId === assetId);
  if (clips[0]) {
    // Scrolls to the track of the first clip before the question covers the window's attention, so
    // that a marked clip can be seen while the user decides.
    timeline.revealTrackContent(clips[0].trackId);
    timeline.danger.mark(clips.map(({ id }) => id));
    const answer = await ask({
      question: `Remove ${name}\nand its ${plural(clips.length, 'clip')} on the timeline?`,
      info:
        'The media leaves the project and every clip made from it, marked in red, leaves the timeline. The file ' +
        'on disk is not touched. Undo brings them back.',
      destructiveLabel: 'Remove',
    });
    // Stops the marking before the answer is looked at, so the red goes away after a cancel as
    // well as after a removal.
    timeline.danger.stop();
    if (answer !== 'destructive') return;
  }
  // The question may have stood open for a while, so the removal is checked again here. Only one
  // that really happened is reported as done.
  if (!store.removeAsset(assetId)) return;
  const { feedback } = ports;
  feedback.complete(feedback.uiEl('mediaBin'), null, 'settle');
  feedback.status(`Removed ${name} from the project. Undo brings it back; the file is not touched.`);
}
