// The list from which FFmpeg reads burned captions: one picture after another over the whole edit.

/** The shortest stretch that is written, in seconds. */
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
    const durSec = untilSec - atSec;
    if (durSec < MIN_SEC) return;
    lines.push(`file '${file}'`, `duration ${Math.round(durSec * 1000) / 1000}`);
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

/** The list for a part of the edit, with times that count from the part's start. */
export function cutCaptionConcat(list: string, fromSec: number, durSec: number): string {
  const { frames, blankFile } = readCaptionConcat(list);
  const moved = frames.map(({ file, startSec, endSec }) => ({
    ...{ file, startSec: startSec - fromSec, endSec: endSec - fromSec },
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
