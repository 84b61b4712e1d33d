import { chmodSync, existsSync, mkdirSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';

const ownFolder = dirname(fileURLToPath(import.meta.url));

/** The folder of package.json. */
export const programFolder = folderWith('package.json', ownFolder);

const isFromSources = ownFolder === join(programFolder, 'src/main');

/** The build that this run belongs to, with the parts "main", "renderer" and "resources": a later one lies elsewhere. */
export const buildFolder = isFromSources ? join(programFolder, 'build') : dirname(ownFolder);

/** What the program brings along besides its code. */
export const resourcesFolder = join(buildFolder, 'resources');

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

/** All accounts write there, and each removes only what is its own. */
const EVERYBODYS = 0o1002;
const OTHER_FOLDER = 'Let VELLOC_DATA_DIR name a folder of your own.';

/** Makes it where it is missing. What lies there, such as frames of the user's films, is for no other account. */
export function openDataFolder(): string {
  const folder = dataFolder();
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
  } catch (error) {
    throw new Error(`${(error as Error).message}. ${OTHER_FOLDER}`);
  }
  // Such as the temporary folder. Others could lay out there what this program runs, reads and removes.
  if ((statSync(folder).mode & EVERYBODYS) === EVERYBODYS) {
    throw new Error(`Everybody may have files in ${folder}. ${OTHER_FOLDER}`);
  }
  try {
    chmodSync(folder, 0o700);
  } catch (error) {
    console.error('Velloc: other accounts may be able to read the application data:', error);
  }
  return folder;
}

/** Keeps the build where it is while this run needs it, whatever is built meanwhile. */
export function holdBuild(): void {
  if (isPackaged) return;
  const note = join(buildFolder, 'runs', `${process.pid}`);
  try {
    // Other accounts write there, too, and could have linked a file of the user's under that name.
    writeFileSync(note, '', { flag: 'wx' });
    // Somebody else soon has this run's id, and would keep the build for ever.
    process.once('exit', () => rmSync(note, { force: true }));
  } catch {
    // One that an earlier run has left says the same.
  }
}

function folderWith(name: string, folder: string): string {
  return existsSync(join(folder, name)) ? folder : folderWith(name, dirname(folder));
}
