/*
 * Installs the caption calls on the bridge: what is ready, making and canceling captions, the
 * share of speech, and reading and saving files. The handlers share one whisper folder and one
 * `CaptionMaker`. Since the bridge refuses a name that it has already, this can run only once for
 * each bridge.
 */
import { join } from 'node:path';
import type { DesktopWindow, FileDialogOptions } from '#desktop/host/types';
import { ensureTxtSuffix, typedSrtName } from '#shared/captions/fileNames';
import { whisperModel } from '#shared/types/captions';
import { writeWholeFile } from '../files/partFile';
import { readForeignTextFile } from '../files/textFile';
import type { Program } from '../program';
import { CaptionMaker } from './captionMaker';
import { findEngine } from './engine';
import { hasModel } from './models';
import { speechShare } from './speechShare';

/**
 * Has no `savedAs`, unlike the text files: the name of an .srt depends on the start path, so the
 * handler adds it for each call.
 */
const SRT_FILE = { filters: [{ name: 'SubRip captions', extensions: ['srt'] }] };
const TEXT_FILE = { filters: [{ name: 'Text', extensions: ['txt'] }], savedAs: ensureTxtSuffix };

export function registerCaptionsIpc({ bridge, desktop, dataFolder }: Program): void {
  const whisperRoot = join(dataFolder, 'whisper');
  // One for all windows, so a second window that asks while a job runs gets the "failed" status.
  const maker = new CaptionMaker(whisperRoot);

  /** Answers the path written, or null when that was cancelled. */
  async function save(
    text: string,
    options: FileDialogOptions,
    window: DesktopWindow,
  ): Promise<string | null> {
    const path = await desktop.dialogs.saveFile(options, window);
    // Without a path nothing is written, and the null goes back to the page.
    if (path !== null) await writeWholeFile(path, text);
    return path;
  }

  bridge.install({
    // Only looks and fetches nothing; outside Windows, looking may start an installed engine to
    // see whether it runs.
    captionsReadiness: async (_caller, modelId) => ({
      engine: (await findEngine(whisperRoot)) !== null,
      model: await hasModel(whisperRoot, whisperModel(modelId)),
    }),
    // Progress goes only to the window that asked. Failures come back as a status, but what
    // `whisperModel` may throw on an id makes the call itself fail.
    captionsMake: ({ push }, mediaPath, modelId) =>
      maker.make(mediaPath, whisperModel(modelId), (progress) => push('onCaptionsProgress', progress)),
    // Stops the running job whichever window began it; without one it does nothing.
    captionsCancel: () => maker.cancel(),
    speechShare: (_caller, path, ranges) => speechShare(path, ranges),
    saveSrt: ({ window }, startPath, text) => {
      const savedAs = (typed: string) => typedSrtName(typed, startPath);
      return save(text, { ...SRT_FILE, startPath, savedAs }, window);
    },
    saveCaptionText: ({ window }, startPath, text) => save(text, { ...TEXT_FILE, startPath }, window),
    readSrt: (_caller, path) => {
      if (!/\.srt$/i.test(path)) throw new Error('Not an .srt file.');
      return readForeignTextFile(path);
    },
  });
}
