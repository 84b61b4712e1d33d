import { spawn } from 'node:child_process';
import { basename, dirname, resolve as resolvePath } from 'node:path';
import { pathToFileURL } from 'node:url';
import { statsSoon } from './mediaDisks';
import { findBrowser, findProgram } from './programs';

/** An opener that still runs by then has become the browser or the file manager itself. */
const LONGEST_START_MS = 5000;

/** Opens a web address in the user's own browser. */
export async function openAddress(url: string): Promise<void> {
  const href = webAddress(url);
  if (!href) throw new Error(`Not a web address: ${url}`);
  if (process.platform === 'darwin') await start('open', [href]);
  else if (process.platform === 'win32') await start('rundll32', ['url.dll,FileProtocolHandler', href]);
  else await start('xdg-open', [href]);
}

/**
 * A Mac hands web addresses, also those of other programs, to any running copy of the user's browser. That may be the
 * one that shows this program. A further copy passes them to the user's own windows.
 */
export async function passToUsersBrowser(url: string): Promise<void> {
  const href = webAddress(url);
  const app = /^.*?\.app(?=\/)/.exec(findBrowser() ?? '')?.[0];
  if (process.platform === 'darwin' && href && app) await start('open', ['-n', '-a', app, '--args', href]);
}

function webAddress(url: string): string | null {
  const address = URL.canParse(url) ? new URL(url) : null;
  return address && /^https?:$/.test(address.protocol) ? address.href : null;
}

/** Shows a file, selected, in the system's file manager. */
export async function revealFile(path: string): Promise<void> {
  const place = resolvePath(path);
  if ((await statsSoon(place)) === null) {
    throw new Error(`There is no "${basename(place)}" in ${dirname(place)}.`);
  }
  if (process.platform === 'darwin') await start('open', ['-R', place]);
  else if (process.platform === 'win32') await selectInExplorer(place);
  else await selectInFileManager(place).catch(() => start('xdg-open', [dirname(place)]));
}

/** Explorer wants the quotes behind the comma, and ends with 1 when all went well. */
function selectInExplorer(path: string): Promise<void> {
  return start('explorer', [`/select,"${path}"`], { verbatim: true, goodExitCodes: [0, 1] });
}

function selectInFileManager(path: string): Promise<void> {
  // A comma would part the list's items.
  const address = pathToFileURL(path).href.replaceAll(',', '%2C');
  return start('dbus-send', [
    '--session',
    '--print-reply',
    '--dest=org.freedesktop.FileManager1',
    '/org/freedesktop/FileManager1',
    'org.freedesktop.FileManager1.ShowItems',
    `array:string:${address}`,
    'string:',
  ]);
}

/** The program lives on when this one ends. */
function start(
  name: string,
  args: readonly string[],
  { verbatim = false, goodExitCodes = [0] }: { verbatim?: boolean; goodExitCodes?: readonly number[] } = {},
): Promise<void> {
  const path = findProgram(name);
  if (!path) return Promise.reject(new Error(`The program "${name}" is not installed.`));
  return new Promise((resolve, reject) => {
    const child = spawn(path, args, { detached: true, stdio: 'ignore', windowsVerbatimArguments: verbatim });
    const longStart = setTimeout(() => {
      child.unref();
      resolve();
    }, LONGEST_START_MS);
    child.once('error', reject);
    child.once('exit', (code) => {
      clearTimeout(longStart);
      if (code !== null && goodExitCodes.includes(code)) resolve();
      else reject(new Error(`The program "${name}" could not open it (exit code ${code}).`));
    });
  });
}
