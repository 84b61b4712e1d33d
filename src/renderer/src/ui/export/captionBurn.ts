import { CAPTION_STYLE, layoutCaption } from '#shared/captions/captionLayout';
import { timelineCaptions } from '#shared/captions/timelineCaptions';
import type { CaptionFrame } from '#shared/types/exportJob';
import type { Project } from '#shared/types/project';
import { pngBase64 } from '../../drawn/png';
import { appChoice } from '../../state/appSettingsStore';
import { ports } from '../../state/ports';

/** The window gets a turn, and hears how far it is, after as many captions. */
const TOLD_EVERY = 20;

export function burnCaptionsOn(): boolean {
  return appChoice('burnCaptions') === 'burn';
}

export function captionFont(): string {
  return getComputedStyle(document.body).fontFamily || '"Segoe UI", system-ui, sans-serif';
}

/** Answers the list by which FFmpeg shows the captions, or nothing when none are to be burned in. */
export async function prepareBurnedCaptions(
  project: Project,
  totalSec: number,
  signal: AbortSignal,
  onLine: (done: number, total: number) => void,
): Promise<string | undefined> {
  const cues = burnCaptionsOn() ? timelineCaptions(project) : [];
  if (cues.length === 0) return undefined;
  const { width, height } = project.canvas;
  const canvas = new OffscreenCanvas(width, height);
  const surface = canvas.getContext('2d');
  if (!surface) return undefined;
  const blank = await pngBase64(canvas);
  const family = captionFont();
  // A letter whose face has not come yet would be drawn in another one.
  const text = cues.map((cue) => cue.text).join('');
  await document.fonts.load(`${CAPTION_STYLE.fontWeight} 16px ${family}`, text);

  const frames: CaptionFrame[] = [];
  for (const [index, cue] of cues.entries()) {
    signal.throwIfAborted();
    drawCaption(surface, cue.text, width, height, family);
    frames.push({ pngBase64: await pngBase64(canvas), startSec: cue.startSec, endSec: cue.endSec });
    if (index % TOLD_EVERY === 0) {
      onLine(index, cues.length);
      await ports.wait(0);
    }
  }
  signal.throwIfAborted();
  return await ports.main.writeCaptionFrames(frames, blank, totalSec);
}

export function drawCaption(
  surface: OffscreenCanvasRenderingContext2D,
  text: string,
  width: number,
  height: number,
  family: string,
): void {
  const { boxColor, textColor, fontWeight } = CAPTION_STYLE;
  surface.clearRect(0, 0, width, height);
  const { lines } = layoutCaption(text, width, height, (line, fontPx) => {
    surface.font = `${fontWeight} ${fontPx}px ${family}`;
    return surface.measureText(line).width;
  });
  for (const { text: words, boxX, boxY, boxW, boxH, textX, baselineY } of lines) {
    surface.fillStyle = boxColor;
    surface.fillRect(boxX, boxY, boxW, boxH);
    surface.fillStyle = textColor;
    surface.fillText(words, textX, baselineY);
  }
}
