import { basename } from 'node:path';
import { mediaInput } from '../ffmpeg/mediaInput';
import { getFfmpegPath } from '../ffmpeg/programs';
import { lastLine } from '../process/lastLines';
import { runProgram } from '../process/runProgram';
import { findReadable } from '../standIns/readable';

/** Fails on a file of which only the name or the first bytes are a picture's. */
export async function requirePicture(path: string): Promise<void> {
  const { readPath } = await findReadable(path);
  const args = ['-v', 'error', ...mediaInput(readPath), '-frames:v', '1', '-f', 'null', '-'];
  const { exitCode, errorText } = await runProgram(getFfmpegPath(), args, { urgency: 'soon' });
  if (exitCode !== 0) throw new Error(`${basename(path)} is damaged or no picture: ${lastLine(errorText)}`);
}
