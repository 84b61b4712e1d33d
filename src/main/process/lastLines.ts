const SHOWN_LINES = 4;
/** FFmpeg's word for lines that it leaves out. */
const REPEATED = /^Last message repeated \d+ times$/;

/** The end of what FFmpeg said before it stopped, as one line for the user. */
export function lastLines(errorText: string): string {
  return linesOf(errorText).slice(-SHOWN_LINES).join(' | ') || 'ffmpeg stopped without saying why.';
}

/** Where programs say what stopped them. */
export function lastLine(errorText: string): string {
  return linesOf(errorText).at(-1) ?? '';
}

function linesOf(errorText: string): string[] {
  const lines = errorText.split('\n').map((line) => line.trim());
  return lines.filter((line) => line && !REPEATED.test(line));
}
