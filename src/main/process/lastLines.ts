const SHOWN_LINES = 4;

/** The end of what FFmpeg said before it stopped, as one line for the user. */
export function lastLines(errorText: string): string {
  const lines = errorText.split('\n').map((line) => line.trim());
  return lines.filter(Boolean).slice(-SHOWN_LINES).join(' | ') || 'ffmpeg stopped without saying why.';
}

/** Where programs say what stopped them. */
export function lastLine(errorText: string): string {
  return errorText.trimEnd().split('\n').at(-1)?.trim() ?? '';
}
