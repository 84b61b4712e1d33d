/*
 * Finds a speech model below the whisper folder and downloads it when it is missing. Looking and
 * fetching build the path in the same way, so a file that `ensureModel` has put there is one that
 * `hasModel` finds.
 */
import { mkdir } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import type { WhisperModel } from '#shared/types/captions';
import { exists } from '../files/exists';
import { type DownloadOptions, downloadFile } from './downloadFile';
import { modelDownload, modelFileName } from './downloads';

export function hasModel(whisperRoot: string, model: WhisperModel): Promise<boolean> {
  return exists(modelPath(whisperRoot, model));
}

/** A model that is there already is taken as it is: the user may have put it there. */
export async function ensureModel(
  whisperRoot: string,
  model: WhisperModel,
  options: DownloadOptions,
): Promise<string> {
  const path = modelPath(whisperRoot, model);
  if (await exists(path)) return path;
  const download = modelDownload(model);
  const folder = dirname(path);
  await mkdir(folder, { recursive: true });
  await downloadFile(download, path, options).catch((error: Error) => {
    // A cancel is passed on as such, without the advice below.
    options.signal.throwIfAborted();
    // Adds a full stop unless the message ends in one or in a question mark: "Are you online?"
    // stays as it is.
    const why = error.message.replace(/(?<![.?])$/, '.');
    throw new Error(`${why} You can also put ${basename(path)} into ${folder} yourself.`);
  });
  return path;
}

/**
 * The id base.en gives models/ggml-base.en.bin.
 */
function modelPath(whisperRoot: string, model: WhisperModel): string {
  return join(whisperRoot, 'models', modelFileName(model));
}
