const SHOWN_LINES = 4;
/** FFmpeg's word for lines that it leaves out. */
const REPEATED = /^Last message repeated \d+ times$/;

/** The end of what FFmpeg said before it stopped, as one line for the user. */
export function lastLines(errorText: string, count = SHOWN_LINES): string {
  return linesOf(errorText).slice(-count).join(' | ') || 'ffmpeg stopped without saying why.';
}

/** Where programs say what stopped them. */
export function lastLine(errorText: string): string {
  return linesOf(errorText).at(-1) ?? '';
}

/** What made a job fail, for the user. FFmpeg tells of a full disk in many words, for each file that it had open. */
export function reasonOf({ message }: Error): string {
  return /no space left on device/i.test(message) ? 'The disk is full.' : message;
}

function linesOf(errorText: string): string[] {
  const lines = errorText.split('\n').map((line) => line.trim());
  return lines.filter((line) => line && !REPEATED.test(line));
}
