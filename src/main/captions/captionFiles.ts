/*
 * Reads caption files, and saves captions or plain text where the user chooses. Both save
 * functions are built by `saver` from a file filter and a rule for the name. Each call asks for a
 * place, corrects the name, and writes only once the user has agreed to replace a file of the
 * corrected name.
 */
import { basename } from 'node:path';
import type { DesktopWindow, Dialogs, FileFilter } from '#desktop/host/types';
import { ensureSrtSuffix, ensureTxtSuffix } from '#shared/captions/fileNames';
import { exists } from '../files/exists';
import { writeWholeFile } from '../files/partFile';
import { readForeignTextFile } from '../files/textFile';

const SRT_FILTER = { name: 'SubRip captions', extensions: ['srt'] };
const TEXT_FILTER = { name: 'Text', extensions: ['txt'] };

export async function readSrt(path: string): Promise<string> {
  if (!/\.srt$/i.test(path)) throw new Error('Not an .srt file.');
  return readForeignTextFile(path);
}

type Save = (
  dialogs: Dialogs,
  window: DesktopWindow,
  defaultPath: string,
  text: string,
) => Promise<string | null>;

/** Both answer the path written, or null when that was cancelled. */
export const saveSrt = saver(SRT_FILTER, ensureSrtSuffix);
export const saveCaptionText = saver(TEXT_FILTER, ensureTxtSuffix);

/**
 * A function declaration, so the constants above can call it already; the filters they pass must
 * be defined before them.
 */
function saver(filter: FileFilter, nameFor: (path: string) => string): Save {
  return async (dialogs, window, defaultPath, text) => {
    let startPath = defaultPath;
    for (;;) {
      const chosen = await dialogs.saveFile({ filters: [filter], startPath }, window);
      if (chosen === null) return null;
      const path = nameFor(chosen);
      // The dialog has asked about the name that was chosen, not about this one.
      if (path === chosen || !(await exists(path)) || (await mayReplace(dialogs, path))) {
        await writeWholeFile(path, text);
        return path;
      }
      // Declining opens the dialog again at the corrected path; cancelling that dialog answers
      // null.
      startPath = path;
    }
  };
}

function mayReplace(dialogs: Dialogs, path: string): Promise<boolean> {
  return dialogs.ask(`"${basename(path)}" exists already. Replace it?`, 'Replace', 'Cancel');
}
