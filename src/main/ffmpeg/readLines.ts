import { LineReader } from '../process/lineReader';
import { runProgram } from '../process/runProgram';
import { getFfprobePath } from './programs';

/** Has FFprobe write lines, and answers what it complained of. */
export async function readLines(args: readonly string[], take: (line: string) => void): Promise<string> {
  const lines = new LineReader(take);
  const { errorText } = await runProgram(getFfprobePath(), ['-v', 'error', ...args], {
    urgency: 'soon',
    onOutput: (piece) => lines.add(piece),
  });
  lines.end();
  return errorText;
}
