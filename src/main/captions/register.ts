import { join } from 'node:path';
import { whisperModel } from '#shared/types/captions';
import type { Program } from '../program';
import { readSrt, saveCaptionText, saveSrt } from './captionFiles';
import { CaptionMaker } from './captionMaker';
import { findEngine } from './engine';
import { hasModel } from './models';

export function registerCaptionsIpc({ bridge, desktop, dataFolder }: Program): void {
  const whisperRoot = join(dataFolder, 'whisper');
  const maker = new CaptionMaker(whisperRoot);

  bridge.install({
    captionsReadiness: async (_caller, modelId) => ({
      engine: (await findEngine(whisperRoot)) !== null,
      model: await hasModel(whisperRoot, whisperModel(modelId)),
    }),
    captionsMake: ({ push }, mediaPath, modelId) =>
      maker.make(mediaPath, whisperModel(modelId), (progress) => push('onCaptionsProgress', progress)),
    captionsCancel: () => maker.cancel(),
    saveSrt: ({ window }, defaultPath, text) => saveSrt(desktop.dialogs, window, defaultPath, text),
    saveCaptionText: ({ window }, defaultPath, text) =>
      saveCaptionText(desktop.dialogs, window, defaultPath, text),
    readSrt: (_caller, path) => readSrt(path),
  });
}
