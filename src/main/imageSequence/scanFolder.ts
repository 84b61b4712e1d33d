/*
 * Lists a folder and lets the shared sequence rules choose which names form one video. Failures
 * come back as an answer with `ok: false`, so callers check that instead of catching.
 */
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { askDisk } from '#desktop/host/mediaDisks';
import { pickFrames } from '#shared/imageSequence/sequenceRules';
import type { SequenceScan } from '#shared/types/sequence';

/** Finds the pictures of a folder that can be the frames of one video. */
export async function scanSequenceFolder(folder: string): Promise<SequenceScan> {
  const nothing = { folder, files: [], ext: '', skipped: 0 };
  try {
    const entries = await askDisk(folder, () => readdir(folder, { withFileTypes: true }));
    // Folders and symbolic links are dropped before the choice, so `skipped` does not count them.
    const { names, type, skipped } = pickFrames(
      entries.filter((entry) => entry.isFile()).map(({ name }) => name),
    );
    if (names.length > 0) {
      return { ok: true, folder, files: names.map((name) => join(folder, name)), ext: type, skipped };
    }
    const why = 'No pictures in this folder (PNG, JPG, BMP, TIFF, WebP, TGA, EXR or DPX).';
    return { ok: false, why, ...nothing };
  } catch (error) {
    return { ok: false, why: `Could not read the folder (${(error as Error).message}).`, ...nothing };
  }
}
