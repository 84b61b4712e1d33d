import { runProgram } from './runProgram';

const versions = new Map<string, Promise<string>>();

/** What a program says of its version: whole lines, which differ from one build to the next. */
export function programVersion(path: string): Promise<string> {
  const version = versions.get(path) ?? askVersion(path);
  versions.set(path, version);
  // Whoever installs it after a failure needs not start this program again.
  version.catch(() => versions.delete(path));
  return version;
}

async function askVersion(path: string): Promise<string> {
  let text = '';
  const { errorText } = await runProgram(path, ['--version'], {
    urgency: 'soon',
    onOutput: (piece) => {
      text += piece;
    },
  });
  // FFmpeg doesn't know this option, and says its version all the same.
  return text + errorText;
}
