// The list from which FFmpeg reads burned captions: one picture after another over the whole edit.

import { frameFrom } from '../project/frameSpan';

/** The step in which times are written, and so the shortest stretch. */
const MIN_SEC = 0.001;

export interface TimedPicture {
  /** A bare name: the pictures lie beside the list. */
  file: string;
  /** Timeline seconds. */
  startSec: number;
  endSec: number;
}

/** The blank picture stands wherever no caption does. */
export function buildCaptionConcat(
  frames: readonly TimedPicture[],
  blankFile: string,
  totalSec: number,
): string {
  const lines = ['ffconcat version 1.0'];
  let atSec = 0;
  const show = (file: string, untilSec: number) => {
    // Not the lengths are rounded: over thousands of captions they would add up to another time.
    const durMs = Math.round(1000 * untilSec) - Math.round(1000 * atSec);
    if (durMs < 1) return;
    lines.push(`file '${file}'`, `duration ${durMs / 1000}`);
    atSec = untilSec;
  };
  for (const { file, startSec, endSec } of frames.toSorted((a, b) => a.startSec - b.startSec)) {
    const fromSec = Math.max(atSec, Math.min(startSec, totalSec));
    const untilSec = Math.min(endSec, totalSec);
    if (untilSec - fromSec < MIN_SEC) continue;
    show(blankFile, fromSec);
    show(file, untilSec);
  }
  show(blankFile, totalSec);
  return [...lines, `file '${blankFile}'`, ''].join('\n');
}

/**
 * The list for a part of the edit, with times that count from the part's start. Each caption comes and goes with the
 * very frame at which it does so in the preview.
 */
export function cutCaptionConcat(list: string, fromSec: number, durSec: number, fps: number): string {
  const { frames, blankFile } = readCaptionConcat(list);
  const inPart = (sec: number) => frameFrom(sec - MIN_SEC, fps) / fps - fromSec;
  const moved = frames.map(({ file, startSec, endSec }) => ({
    file,
    startSec: inPart(startSec),
    endSec: inPart(endSec),
  }));
  return buildCaptionConcat(moved, blankFile, durSec);
}

/** The captions of a list that was built here. */
export function readCaptionConcat(list: string): { frames: TimedPicture[]; blankFile: string } {
  const blankFile = /file '(.*)'\n$/.exec(list)?.[1] ?? '';
  let endSec = 0;
  const shown = [...list.matchAll(/^file '(.*)'\nduration (.*)$/gm)].map(([, file = '', duration]) => {
    const startSec = endSec;
    endSec += Number(duration);
    return { file, startSec, endSec };
  });
  return { frames: shown.filter(({ file }) => file !== blankFile), blankFile };
}
