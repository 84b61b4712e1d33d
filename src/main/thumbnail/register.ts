/*
 * Connects the windows' thumbnail calls to one log and one maker, created here and shared by all
 * windows. Each new log entry is pushed to every window, while `thumbnailLog` answers those
 * already kept. Shots drawn in a window are first written under the data folder, so that `make`
 * gets paths for them as it does for picked files.
 */
import { join } from 'node:path';
import { requireAwake } from '#desktop/host/mediaDisks';
import { KEY_PAGE } from '#shared/google/hosts';
import { fileNameOf } from '#shared/paths';
import { isPictureName } from '#shared/thumbnail/pictureFile';
import { finishBeforeEnd } from '../closing';
import { freeFilePath } from '../files/freeNames';
import { writeWholeFile } from '../files/partFile';
import type { Program } from '../program';
import { ThumbnailLog } from './thumbnailLog';
import { ThumbnailMaker } from './thumbnailMaker';

const SHOTS = {
  title: 'Screenshots for the thumbnail',
  filters: [{ name: 'Pictures', extensions: ['png', 'jpg', 'jpeg', 'webp'] }],
};
const THUMBNAIL = { filters: [{ name: 'PNG picture', extensions: ['png'] }], replacesNothing: true };

export function registerThumbnailIpc({ bridge, desktop, dataFolder, apiKey }: Program): void {
  const log = new ThumbnailLog((entry) => bridge.pushToEveryWindow('onThumbnailLog', entry));
  const maker = new ThumbnailMaker(apiKey, log, join(dataFolder, 'thumbnails'));

  bridge.install({
    nanoBananaKeyState: () => apiKey.state(),
    nanoBananaKeySave: (_caller, key, model) => apiKey.save(key, model),
    nanoBananaKeyClear: () => apiKey.clear(),
    nanoBananaKeyPage: () => desktop.openAddress(KEY_PAGE),
    // The names are filtered again after the dialog, so the answer may be empty although files
    // were picked.
    pickThumbnailShots: async ({ window }) =>
      (await desktop.dialogs.openFiles(SHOTS, window)).filter(isPictureName),
    writeThumbnailShot: async (_caller, pngBase64, name) => {
      const path = join(dataFolder, 'thumbnail-shots', shotName(name));
      await writeWholeFile(path, Buffer.from(pngBase64, 'base64'));
      return path;
    },
    pickThumbnailPath: async ({ window }, wanted) => {
      // The disk has to be awake before a free name is looked for on it. Without a wanted path the
      // dialog gets no start path.
      if (wanted) await requireAwake(wanted);
      const start = wanted ? { startPath: freeFilePath(wanted) } : {};
      return desktop.dialogs.saveFile({ ...THUMBNAIL, ...start }, window);
    },
    thumbnailMake: (_caller, request) => finishBeforeEnd(maker.make(request)),
    thumbnailCancel: () => maker.cancel(),
    thumbnailLog: () => log.entries,
    thumbnailLogClear: () => log.clear(),
  });
}

/**
 * Makes one plain PNG file name of what was wanted: `shot 1?` becomes `shot 1_.png`, and an empty
 * name becomes `Frame` with the time in milliseconds. The same name gives the same path again.
 */
function shotName(wanted: string): string {
  const name = fileNameOf(wanted).replace(/[<>:"/\\|?*]/g, '_') || `Frame ${Date.now()}.png`;
  return /\.png$/i.test(name) ? name : `${name}.png`;
}
