import { accessSync, constants, existsSync, readFileSync, statSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, delimiter, join, resolve } from 'node:path';

/** The first of these programs that is there. Names are looked for along the search path. */
export function findProgram(...namesOrPaths: readonly string[]): string | null {
  const folders = searchPath().split(delimiter).filter(Boolean);
  const endings = process.platform === 'win32' ? ['.exe', ''] : [''];
  for (const name of namesOrPaths) {
    const places = name !== basename(name) ? [resolve(name)] : folders.map((folder) => join(folder, name));
    const found = places.flatMap((place) => endings.map((ending) => place + ending)).find(isProgram);
    if (found) return found;
  }
  return null;
}

/** Windows calls it "Path", and a copy of its environment tells capitals apart. */
function searchPath(): string {
  return process.env.PATH ?? process.env.Path ?? '';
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
