import { accessSync, constants, existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, delimiter, join, resolve } from 'node:path';

/** The first of these programs that is there. Names are looked for along the search path, then among installed packages. */
export function findProgram(...namesOrPaths: readonly string[]): string | null {
  for (const name of namesOrPaths) {
    const isPath = name !== basename(name);
    const found = isPath
      ? programAt(resolve(name))
      : (programIn(searchPath(), name) ?? programIn(packageFolders(), name));
    if (found) return found;
  }
  return null;
}

function programIn(folders: readonly string[], name: string): string | null {
  for (const folder of folders) {
    const found = programAt(join(folder, name));
    if (found) return found;
  }
  return null;
}

function programAt(path: string): string | null {
  const places = process.platform === 'win32' ? [`${path}.exe`, path] : [path];
  return places.find(isProgram) ?? null;
}

/** Windows calls it "Path", and a copy of its environment tells capitals apart. */
function searchPath(): string[] {
  return (process.env.PATH ?? process.env.Path ?? '').split(delimiter).filter(Boolean);
}

/**
 * Where Homebrew, winget and Windows put programs. On a Mac only terminals have these folders on their search path, on
 * Windows only programs that were started after the first installation.
 */
function packageFolders(): string[] {
  if (process.platform === 'darwin') return ['/opt/homebrew/bin', '/usr/local/bin'];
  if (process.platform !== 'win32') return [];
  const { LOCALAPPDATA = join(homedir(), 'AppData/Local'), SystemRoot = 'C:/Windows' } = process.env;
  const winget = join(LOCALAPPDATA, 'Microsoft/WinGet');
  // Links to programs need a right that not everybody has: these lie in "<package>/<version>/bin" alone.
  const inPackages = subfolders(join(winget, 'Packages'))
    .flatMap(subfolders)
    .map((folder) => join(folder, 'bin'));
  // Windows' own, which other installers sometimes cut off the search path.
  const system = ['System32/WindowsPowerShell/v1.0', 'System32', ''].map((place) => join(SystemRoot, place));
  return [join(winget, 'Links'), ...inPackages, ...system];
}

function subfolders(folder: string): string[] {
  try {
    return readdirSync(folder).map((name) => join(folder, name));
  } catch {
    return [];
  }
}

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return statSync(path).isFile();
  } catch {
    return false;
  }
}

/** A browser of the Chromium family. `VELLOC_BROWSER` names another one than the first that is found. */
export function findBrowser(): string | null {
  for (const place of [process.env.VELLOC_BROWSER, ...browserPlaces()]) {
    const path = place ? findProgram(place) : null;
    if (path && !isEmptyPackage(path)) return path;
  }
  return null;
}

const SNAP_BROWSER = '/snap/bin/chromium';

/** Ubuntu's package holds a script that starts the snap, or asks for it when it is not installed. */
function isEmptyPackage(path: string): boolean {
  if (statSync(path).size > 10_000 || existsSync(SNAP_BROWSER)) return false;
  return readFileSync(path, 'utf8').includes(SNAP_BROWSER);
}

function browserPlaces(): string[] {
  if (process.platform === 'darwin') {
    const names = ['Google Chrome', 'Chromium', 'Microsoft Edge'];
    return ['/Applications', join(homedir(), 'Applications')].flatMap((folder) =>
      names.map((name) => join(folder, `${name}.app`, 'Contents/MacOS', name)),
    );
  }
  if (process.platform === 'win32') {
    const folders = [process.env.PROGRAMFILES, process.env['PROGRAMFILES(X86)'], process.env.LOCALAPPDATA];
    const places = ['Google/Chrome/Application/chrome.exe', 'Chromium/Application/chrome.exe'];
    return folders
      .filter((folder) => folder !== undefined)
      .flatMap((folder) =>
        [...places, 'Microsoft/Edge/Application/msedge.exe'].map((place) => join(folder, place)),
      );
  }
  return [
    'chromium',
    'chromium-browser',
    'google-chrome-stable',
    'google-chrome',
    'microsoft-edge-stable',
    'microsoft-edge',
  ];
}

export type DialogProgramName = 'zenity' | 'kdialog' | 'osascript' | 'powershell';

/** The program that shows the system's file dialogs. */
export function findDialogProgram(): { readonly kind: DialogProgramName; readonly path: string } | null {
  for (const kind of dialogPrograms()) {
    const path = findProgram(kind);
    if (path) return { kind, path };
  }
  return null;
}

/** On Linux the one that suits the user's desktop comes first. */
function dialogPrograms(): readonly DialogProgramName[] {
  if (process.platform === 'darwin') return ['osascript'];
  if (process.platform === 'win32') return ['powershell'];
  const isKde = /kde/i.test(process.env.XDG_CURRENT_DESKTOP ?? '');
  return isKde ? ['kdialog', 'zenity'] : ['zenity', 'kdialog'];
}
