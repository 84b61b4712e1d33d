import { readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { findProgram } from '#desktop/host/programs';
import { runProgram } from '../process/runProgram';

/** Where the user's system keeps videos. */
export async function videosFolder(): Promise<string> {
  const home = homedir();
  if (process.platform === 'darwin') return join(home, 'Movies');
  if (process.platform === 'win32') return (await askPowerShell()) || join(home, 'Videos');
  const settings = process.env.XDG_CONFIG_HOME || join(home, '.config');
  const folders = await readFile(join(settings, 'user-dirs.dirs'), 'utf8').catch(() => '');
  return videosFolderIn(folders, home) ?? join(home, 'Videos');
}

/** The answer goes out as UTF-8 bytes, since the console's own encoding loses letters. */
const MOVED_TO = `
$bytes = [Text.Encoding]::UTF8.GetBytes([Environment]::GetFolderPath('MyVideos'))
$output = [Console]::OpenStandardOutput()
$output.Write($bytes, 0, $bytes.Length)
$output.Flush()`;

let answer: Promise<string> | null = null;

/** Where the user of Windows has the folder. It takes a moment, so it is asked once. */
function askPowerShell(): Promise<string> {
  const pieces: Buffer[] = [];
  answer ??= runProgram(
    findProgram('powershell') ?? 'powershell',
    ['-NoProfile', '-NonInteractive', '-Command', MOVED_TO],
    {
      onOutput: (piece) => void pieces.push(piece),
    },
  ).then(
    () => Buffer.concat(pieces).toString(),
    () => '',
  );
  return answer;
}

/** As a Linux desktop notes it: "XDG_VIDEOS_DIR="$HOME/Videos"". The home folder itself stands for none. */
export function videosFolderIn(userDirs: string, home: string): string | null {
  const noted = /^\s*XDG_VIDEOS_DIR="(.+)"/m.exec(userDirs)?.[1]?.replace(/^\$HOME/, () => home);
  const folder = noted?.replace(/\/+$/, '');
  return folder?.startsWith('/') && folder !== home ? folder : null;
}
