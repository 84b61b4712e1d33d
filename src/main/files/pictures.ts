/*
 * Takes pictures from the window as base64, or from the clipboard, and keeps them in the data
 * folder, in one subfolder for each kind. The handlers build a name from the time, and
 * `writeNewFile` makes the folder, finds a free name and answers the path, which goes back to the
 * caller. Picking files and copying to the clipboard write nothing there.
 */
import { join } from 'node:path';
import { timeStamp } from '#shared/timeStamp';
import type { Program } from '../program';
import { writeNewFile } from './partFile';

// The pictures that the window makes and uses as media. None is ever removed: projects and their copies share them.

const IMAGE_FILTERS = [{ name: 'Pictures', extensions: ['png', 'jpg', 'jpeg', 'gif', 'webp', 'bmp'] }];

export function registerStoryboardIpc({ bridge, dataFolder }: Program): void {
  // Two with the same stamp still get files of their own: `writeNewFile` puts "-1" before the
  // ending of the second.
  const newStoryboardPath = () => join(dataFolder, 'storyboards', `Storyboard ${timeStamp()}.png`);

  bridge.install({
    writeStoryboard: (_caller, pngBase64) =>
      writeNewFile(newStoryboardPath(), Buffer.from(pngBase64, 'base64')),
  });
}

export function registerTitleIpc({ bridge, dataFolder }: Program): void {
  const nextNumber = counter();
  const newTitlePath = () =>
    join(dataFolder, 'titles', `Title ${timeStamp()}-${process.pid}-${nextNumber()}.png`);

  bridge.install({
    writeTitle: (_caller, pngBase64) => writeNewFile(newTitlePath(), Buffer.from(pngBase64, 'base64')),
  });
}

export function registerPictureIpc({ bridge, desktop, dataFolder }: Program): void {
  const nextNumber = counter();
  const writePicture = (bytes: Uint8Array, ext: string) => {
    // The ending becomes part of a path, so whatever is not on this list, such as "svg" or "a/b",
    // turns into "png", while "JPG" becomes "jpg".
    const ending = /^(png|jpe?g|gif|webp)$/i.test(ext) ? ext.toLowerCase() : 'png';
    const name = `Pasted ${timeStamp()}-${nextNumber()}.${ending}`;
    return writeNewFile(join(dataFolder, 'pictures', name), bytes);
  };

  bridge.install({
    pickImageFiles: ({ window }) => desktop.dialogs.openFiles({ filters: IMAGE_FILTERS }, window),
    writePastedPicture: (_caller, base64, ext) => writePicture(Buffer.from(base64, 'base64'), ext),
    pasteClipboardPicture: async ({ window }) => {
      const png = await desktop.clipboard.read(window);
      return png && writePicture(png, 'png');
    },
    copyPictureToClipboard: ({ window }, pngBase64) =>
      desktop.clipboard.write(window, Buffer.from(pngBase64, 'base64')),
  });
}

/** Tells pictures of one second apart. */
function counter(): () => number {
  let number = 0;
  return () => {
    // Counts from 1, and 0 follows 999999.
    number = (number + 1) % 1_000_000;
    return number;
  };
}
