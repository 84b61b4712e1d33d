import { readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';

/** Where the user's system keeps videos. */
export async function videosFolder(): Promise<string> {
  const home = homedir();
  if (process.platform === 'darwin') return join(home, 'Movies');
  if (process.platform === 'win32') return join(home, 'Videos');
  const settings = process.env.XDG_CONFIG_HOME || join(home, '.config');
  const folders = await readFile(join(settings, 'user-dirs.dirs'), 'utf8').catch(() => '');
  return videosFolderIn(folders, home) ?? join(home, 'Videos');
}

/** As a Linux desktop notes it: "XDG_VIDEOS_DIR="$HOME/Videos"". The home folder itself stands for none. */
export function videosFolderIn(userDirs: string, home: string): string | null {
  const noted = /^\s*XDG_VIDEOS_DIR="(.+)"/m.exec(userDirs)?.[1]?.replace(/^\$HOME/, () => home);
  const folder = noted?.replace(/\/+$/, '');
  return folder?.startsWith('/') && folder !== home ? folder : null;
}
