/*
 * Turns captions into files through the main process, either those of one media file or those of
 * the whole edit. The edit's two savers come from one factory and differ only in their wording and
 * write call. Without captions each refuses before writing; a null path means nothing was saved,
 * and an error thrown by the write ends in a refusal.
 */
import { srtNameFor } from '#shared/captions/fileNames';
import { captionsToPlainText } from '#shared/captions/plainText';
import { toSrt } from '#shared/captions/writeSrt';
import type { CaptionCue } from '#shared/types/captions';
import { plural } from '#shared/words';
import { showExportComplete } from '../parts/dialogs/exportComplete';
import { type Control, ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';

/** Saves a file's own captions, in its own seconds. */
export async function saveAssetSrt(store: ProjectStore, assetId: string): Promise<void> {
  const { main, feedback } = ports;
  const bin = feedback.uiEl('mediaBin');
  // An unknown asset id gives an empty list too, and so ends in the same refusal as a file without
  // captions.
  const { path = '', captions = [], captionsLanguage } = store.getAsset(assetId) ?? {};
  if (captions.length === 0) {
    feedback.refuse(bin, 'Save Captions: this file has no captions yet. Make them first.');
    return;
  }
  try {
    const saved = await main.saveSrt(srtNameFor(path, captionsLanguage), toSrt(captions));
    if (saved === null) return;
    feedback.complete(bin, null, 'confirm');
    feedback.status(`Saved ${plural(captions.length, 'caption line')} to ${saved}`);
    showExportComplete([saved]);
  } catch (error) {
    feedback.refuse(bin, `Save Captions: ${(error as Error).message}`);
  }
}

interface EditCaptionsFile {
  /** Begins every refusal. */
  readonly feature: string;
  readonly saved: string;
  readonly write: (cues: readonly CaptionCue[], path: string) => Promise<string | null>;
}

type SaveEdit = (store: ProjectStore, defaultPath: string, pressed: Control | null) => Promise<string | null>;

/** Saves the captions of the edit and answers the path, or null when nothing was saved. */
export const saveEditSrt = saver({
  feature: 'Save Captions',
  saved: 'Saved',
  // Reads ports.main when the user saves, not when this module loads.
  write: (cues, path) => ports.main.saveSrt(path, toSrt(cues)),
});
export const saveEditText = saver({
  feature: 'Save As Text',
  saved: 'Saved the words of',
  write: (cues, path) => ports.main.saveCaptionText(path, captionsToPlainText(cues)),
});

/**
 * Has to stay a function declaration: the constants above call it while the module loads, which
 * works only because declarations are hoisted.
 */
function saver({ feature, saved, write }: EditCaptionsFile): SaveEdit {
  return async (store, defaultPath, pressed) => {
    const { feedback } = ports;
    // Taken once, so the count in the message is that of the cues handed to the writer.
    const cues = store.captions();
    if (cues.length === 0) {
      const advice = 'Make them on a media file, or import an .srt, first.';
      feedback.refuse(pressed, `${feature}: the edit has no captions. ${advice}`);
      return null;
    }
    try {
      const path = await write(cues, defaultPath);
      if (path !== null) feedback.status(`${saved} ${plural(cues.length, 'line')} of captions to ${path}`);
      return path;
    } catch (error) {
      feedback.refuse(pressed, `${feature}: ${(error as Error).message}`);
      // Callers get null here as for a save that wrote nothing; the refusal has already told the
      // user why.
      return null;
    }
  };
}
