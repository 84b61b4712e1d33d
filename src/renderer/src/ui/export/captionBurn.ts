/*
 * Draws the captions of the edit as PNG pictures, one for each cue, and writes them in batches to
 * a folder made by the main process. The answer pairs that folder with the cues' times, in the
 * same order as the pictures. One canvas serves for all of them, so drawing and encoding go
 * strictly one after the other. A failure or an abort removes the folder before the error goes on.
 */
import { captionsInTurn, timelineCaptions } from '#shared/captions/timelineCaptions';
import type { BurnedCaptions } from '#shared/types/exportJob';
import type { Project } from '#shared/types/project';
import { drawCaption, loadCaptionFaces } from '../../captions/drawCaption';
import { pngBytes } from '../../drawn/png';
import { appChoice } from '../../state/appSettingsStore';
import { ports } from '../../state/ports';

/** Captions for each hand-over to the main process, after which the window hears how far it is. */
const BATCH = 20;

export function burnCaptionsOn(): boolean {
  return appChoice('burnCaptions') === 'burn';
}

/** Answers where the drawn captions lie, or nothing when none are to be burned in. The export removes them. */
export async function prepareBurnedCaptions(
  project: Project,
  signal: AbortSignal,
  onLine: (done: number, total: number) => void,
): Promise<BurnedCaptions | undefined> {
  // With burning switched off the list is empty, so both cases leave through the same return.
  const cues = burnCaptionsOn() ? captionsInTurn(timelineCaptions(project)) : [];
  if (cues.length === 0) return undefined;
  const { canvas } = project;
  const { main } = ports;
  const picture = new OffscreenCanvas(canvas.width, canvas.height);
  const surface = picture.getContext('2d');
  if (!surface) return undefined;
  // Taken while the canvas is still untouched, so it is a fully transparent picture.
  const blank = await pngBytes(picture);
  // The faces are loaded for the text of all cues at once, and before the first one is drawn.
  await loadCaptionFaces(cues.map(({ text }) => text).join(''));

  // The size handed over is an estimate from the blank picture: 1000 bytes and 50 cues give 50000.
  const dir = await main.makeDrawnFolder(blank.length * cues.length);
  try {
    await main.writeDrawnFrames(dir, 0, 0, [blank]);
    // The blank took number 0, so cue n is written as number n + 1. With 45 cues the batches start
    // at cues 0, 20 and 40 and are written from 1, 21 and 41.
    for (let first = 0; first < cues.length; first += BATCH) {
      onLine(first, cues.length);
      const pngs: Uint8Array[] = [];
      for (const { text } of cues.slice(first, first + BATCH)) {
        // Looked at before each picture, so an abort does not wait for the rest of the batch.
        signal.throwIfAborted();
        drawCaption(surface, text, canvas);
        pngs.push(await pngBytes(picture));
      }
      await main.writeDrawnFrames(dir, 0, first + 1, pngs);
    }
    // Catches an abort during the last write, while the catch below can still remove the folder.
    signal.throwIfAborted();
    return { dir, times: cues.map(({ startSec, endSec }) => ({ startSec, endSec })) };
  } catch (error) {
    await main.removeDrawnFrames(dir);
    throw error;
  }
}
