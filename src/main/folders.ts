import { existsSync } from 'node:fs';
import { homedir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';

/** The folder of package.json, which is also where the built program lies (build/main). */
export const programFolder = dirname(dirname(dirname(fileURLToPath(import.meta.url))));

/** What the program brings along besides its code. */
export const resourcesFolder = join(programFolder, 'build/resources');

/** A program that is handed on is built and has no sources beside it. */
export const isPackaged = !existsSync(join(programFolder, 'src'));

/** The application-data folder. `VELLOC_DATA_DIR` names another one. */
export function dataFolder(): string {
  if (process.env.VELLOC_DATA_DIR) return resolve(process.env.VELLOC_DATA_DIR);
  if (process.platform === 'darwin') return join(homedir(), 'Library/Application Support/Velloc');
  if (process.platform === 'win32') {
    return join(process.env.APPDATA || join(homedir(), 'AppData/Roaming'), 'Velloc');
  }
  return join(process.env.XDG_DATA_HOME || join(homedir(), '.local/share'), 'velloc');
}
