/*
 * Lets the page pick a teleprompter script in a dialog or read one again by its path. Both ways
 * pass the same checks of size and content.
 */
import { stat } from 'node:fs/promises';
import { readForeignTextFile } from '../files/textFile';
import type { Program } from '../program';

const MAX_BYTES = 2 * 1024 * 1024;

const TEXT_FILE = {
  title: 'Teleprompter Text',
  filters: [
    { name: 'Text', extensions: ['txt', 'md', 'srt'] },
    { name: 'All files', extensions: ['*'] },
  ],
};

export function registerPrompterIpc({ bridge, desktop }: Program): void {
  bridge.install({
    prompterPickText: async ({ window }) => {
      const path = await desktop.dialogs.openFile(TEXT_FILE, window);
      return path === null ? null : { path, text: await readScript(path) };
    },
    // A file that is gone, too large or not plain text gives null here, while a pick rejects with
    // the reason.
    prompterReadText: (_caller, path) => readScript(path).catch(() => null),
  });
}

async function readScript(path: string): Promise<string> {
  // Asked before reading, so that a huge file never gets into memory.
  if ((await stat(path)).size > MAX_BYTES) {
    throw new Error('the file is over 2 MB; a teleprompter script should be plain words');
  }
  const { text } = await readForeignTextFile(path);
  // Documents of word processors.
  if (text.includes('\0') || text.startsWith('{\\rtf')) {
    throw new Error('it is no plain text; save it as .txt first');
  }
  return text;
}
