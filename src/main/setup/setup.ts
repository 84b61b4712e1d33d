/*
 * Finds out which programs are missing, installs them where no question has to be asked, and
 * prints how to get the rest. installMissing is the one path for this: it checks, installs within
 * the caller's alone, checks again and answers what is still missing. A failed install command is
 * printed and not thrown, so it is the second check that decides.
 */
import { exec } from 'node:child_process';
import { promisify } from 'node:util';
import { isThere } from './isThere';
import { findPackages, installCommand, type Need } from './packages';

const run = promisify(exec);
/**
 * Windows has no getuid, which makes this false there.
 */
const isRoot = process.getuid?.() === 0;

const MISSING: Readonly<Record<Need, string>> = {
  browser: 'No browser found. To open its window Sorvane needs Chromium, Google Chrome or Microsoft Edge.',
  ffmpeg: 'FFmpeg not found. Without it Sorvane can neither read nor export clips.',
  dialogs: 'No program for file dialogs found. Without one Sorvane cannot ask for files and folders.',
  compiler: 'CMake and a C++ compiler not found. They build the program that hears speech.',
  hostCompiler: 'A C++ compiler or the headers of X11 not found. They build the program that runs plug-ins.',
  hiddenScreen: 'Xvfb not found. Tests show the windows of plug-ins on its screen.',
  typefaces: 'Typefaces are missing. Emoji and the letters of many languages come out as boxes.',
};

/** Keeps two starts from setting up the same at once. */
export type Alone = (task: () => Promise<void>) => Promise<void>;

/** Answers whether the window can open. */
export async function setUpPrograms(alone: Alone): Promise<boolean> {
  // Only a missing browser makes the answer false; the other three are just reported.
  const missing = await installMissing(['browser', 'ffmpeg', 'dialogs', 'typefaces'], alone);
  return !missing.includes('browser');
}

/** Installs what is missing of these where it may, and says how to get the others, which it answers. */
export async function installMissing(needs: readonly Need[], alone: Alone): Promise<Need[]> {
  const missing = () => needs.filter((need) => !isThere(need));
  // Missing programs are looked up anew inside alone, since another start may have installed them
  // while this one waited. The list is then empty, findPackages finds nothing and no command runs.
  if (missing().length > 0 && (await mayInstall(missing()))) await alone(() => install(missing()));
  const left = missing();
  if (left.length > 0) tellMissing(left);
  return left;
}

async function mayInstall(missing: readonly Need[]): Promise<boolean> {
  if (!findPackages(missing).some((manager) => manager.installUnasked)) return false;
  // With -n sudo fails where it would need a password, and that failure means no.
  return isRoot || run('sudo -n true').then(Boolean, () => false);
}

async function install(missing: readonly Need[]): Promise<void> {
  const asRoot = isRoot ? '' : 'sudo -n ';
  // One command for each package manager: on Ubuntu with snap, a missing browser and FFmpeg give
  // apt-get "ffmpeg" and then snap "chromium". An error is caught inside the loop, so the next
  // manager still gets its turn.
  for (const { installUnasked, names } of findPackages(missing)) {
    if (!installUnasked) continue;
    console.log(`Installing ${names.replaceAll(' ', ', ')} ...`);
    await run(`${asRoot}${installUnasked} ${names}`).catch((error) => console.error(error.stderr.trim()));
  }
}

function tellMissing(missing: readonly Need[]): void {
  for (const need of missing) console.error(MISSING[need]);
  const command = installCommand(missing);
  if (!command) return;
  // The hint comes before the command because it has to be followed first, and only if FFmpeg is
  // among the missing.
  for (const { beforeFfmpeg } of missing.includes('ffmpeg') ? findPackages(['ffmpeg']) : []) {
    if (beforeFfmpeg) console.error(beforeFfmpeg);
  }
  console.error(`To install what is missing:\n  ${command}`);
  // Only those know what was installed since.
  if (process.platform === 'win32') console.error('Then open a new terminal and start Sorvane there.');
}
