import { LineReader } from '../process/lineReader';
import { type ProgramOptions, runProgram } from '../process/runProgram';
import { type HostLine, hostError, parseHostLine } from './hostLines';
import { findPluginHost } from './hostProgram';

const KEPT_ERROR_CHARS = 4000;

type HostVerb = 'scan' | 'render' | 'edit';

interface HostOptions extends Pick<ProgramOptions, 'signal' | 'inputs'> {
  readonly onLine: (line: HostLine) => void;
}

/** Has the plug-in host do one job. Fails with a text for the user, or with the signal's reason. */
export async function runHost(
  verb: HostVerb,
  path: string,
  { onLine, ...options }: HostOptions,
): Promise<void> {
  const lines = new LineReader((line) => onLine(parseHostLine(line)));
  const { exitCode, errorText } = await runProgram(await findPluginHost(), [verb, path], {
    ...options,
    keptErrorChars: KEPT_ERROR_CHARS,
    onOutput: (piece) => lines.add(piece),
  });
  lines.end();
  if (exitCode !== 0) throw new Error(hostError(errorText));
}
