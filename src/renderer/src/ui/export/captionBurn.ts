import { captionsInTurn, timelineCaptions } from '#shared/captions/timelineCaptions';
import { folderOf } from '#shared/paths';
import type { CaptionFrame } from '#shared/types/exportJob';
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

/** Answers the list by which FFmpeg shows the captions, or nothing when none are to be burned in. */
export async function prepareBurnedCaptions(
  project: Project,
  totalSec: number,
  signal: AbortSignal,
  onLine: (done: number, total: number) => void,
): Promise<string | undefined> {
  const cues = burnCaptionsOn() ? captionsInTurn(timelineCaptions(project)) : [];
  if (cues.length === 0) return undefined;
  const { canvas } = project;
  const { main } = ports;
  const picture = new OffscreenCanvas(canvas.width, canvas.height);
  const surface = picture.getContext('2d');
  if (!surface) return undefined;
  const blank = await pngBytes(picture);
  await loadCaptionFaces(cues.map(({ text }) => text).join(''));

  let list: string | undefined;
  try {
    for (let first = 0; first < cues.length; first += BATCH) {
      onLine(first, cues.length);
      const frames: CaptionFrame[] = [];
      for (const { text, startSec, endSec } of cues.slice(first, first + BATCH)) {
        signal.throwIfAborted();
        drawCaption(surface, text, canvas);
        frames.push({ png: await pngBytes(picture), startSec, endSec });
      }
      list = await main.writeCaptionFrames(frames, blank, totalSec, list);
    }
    signal.throwIfAborted();
    return list;
  } catch (error) {
    if (list) await main.removeDrawnFrames(folderOf(list));
    throw error;
  }
}
