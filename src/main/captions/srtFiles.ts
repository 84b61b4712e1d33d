/*
 * Installs a single call, which answers the text of a file if its name ends in .srt, in whatever
 * case.
 */
import { readTextFile } from '../files/textFile';
import type { Program } from '../program';

export function registerCaptionsIpc({ bridge }: Program): void {
  bridge.install({
    readSrt: async (_caller, path) => {
      if (!/\.srt$/i.test(path)) throw new Error('Not an .srt file.');
      return readTextFile(path);
    },
  });
}
