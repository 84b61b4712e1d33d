// whisper-cli, the program that hears speech.

import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { findProgram } from '#desktop/host/programs';
import { inRunFolder } from '#desktop/host/runFolders';
import { fillFolder } from '../files/partFile';
import { lastLines } from '../process/lastLines';
import { runProgram } from '../process/runProgram';
import { type DownloadOptions, downloadFile } from './downloadFile';
import { engineDownload, WHISPER_VERSION } from './downloads';

const NAME = 'whisper-cli';
const isWindows = () => process.platform === 'win32';

/** What the editor has fetched or built for itself lies here. */
export function engineFolder(whisperRoot: string): string {
  // The version is part of the path, so another version is looked for, and fetched, in a folder of
  // its own.
  return join(whisperRoot, 'engine', WHISPER_VERSION);
}

/**
 * Looks in the editor's own folder first. Elsewhere than on Windows a program installed on the
 * system will do too, but only if it starts; null means that there is none.
 */
export async function findEngine(whisperRoot: string): Promise<string | null> {
  const own = await findFile(engineFolder(whisperRoot), isWindows() ? `${NAME}.exe` : NAME);
  if (own || isWindows()) return own;
  const installed = findProgram(NAME);
  return installed && (await runs(installed)) ? installed : null;
}

export async function ensureEngine(whisperRoot: string, options: DownloadOptions): Promise<string> {
  const found = await findEngine(whisperRoot);
  if (found) return found;
  // Only Windows has a download here; other systems get told how to install the engine.
  if (!isWindows()) {
    throw new Error(
      `The caption engine (${NAME}) is not installed. On a Mac: brew install whisper-cpp, then try again. ` +
        "On Linux: npm run whisper in Sorvane's folder, then try again.",
    );
  }
  await inRunFolder('sorvane-whisper', async (folder) => {
    const archive = join(folder, 'engine.zip');
    await downloadFile(engineDownload(), archive, options);
    // Unpacked only in part, the program would be found and never run.
    await fillFolder(engineFolder(whisperRoot), (part) => unpack(archive, part, options.signal));
  });
  // Searched for again, because the archive may hold the program in a folder of its own.
  const engine = await findEngine(whisperRoot);
  if (!engine) throw new Error(`The caption engine download did not contain ${NAME}.exe.`);
  return engine;
}

/**
 * Tries `tar` first and PowerShell when that can't be started or exits with anything but 0.
 */
async function unpack(archive: string, folder: string, signal: AbortSignal): Promise<void> {
  // Older Windows has none, and that of other programs may not know the archive.
  const tar = await runProgram('tar', ['-xf', archive, '-C', folder], { signal }).catch(() => null);
  if (tar?.exitCode === 0) return;
  // Inside single quotes PowerShell reads two quotes as one: C:\O'Neil becomes 'C:\O''Neil'.
  // Without the doubling the path would end at the O.
  const quoted = (path: string) => `'${path.replaceAll("'", "''")}'`;
  // `-Force` overwrites what a failed `tar` may have left in the folder, and `-LiteralPath` keeps
  // brackets in the archive's path from being read as wildcards.
  const expand = `Expand-Archive -Force -LiteralPath ${quoted(archive)} -DestinationPath ${quoted(folder)}`;
  const powerShell = findProgram('powershell') ?? 'powershell';
  const { exitCode, errorText } = await runProgram(powerShell, ['-NoProfile', '-Command', expand], {
    signal,
  });
  if (exitCode !== 0) throw new Error(`Could not unpack the caption engine: ${lastLines(errorText, 3)}`);
}

async function runs(program: string): Promise<boolean> {
  let output = '';
  try {
    const { exitCode, errorText } = await runProgram(program, ['-h'], {
      onOutput: (piece) => {
        output += piece;
      },
    });
    // Some programs exit with an error after printing their help, so the word "usage" in either
    // output is proof enough that it starts.
    return exitCode === 0 || /usage/i.test(output + errorText);
  } catch {
    return false;
  }
}

/** The first file of this name, whatever its case, in the folder or in those below it. */
async function findFile(folder: string, name: string, depth = 4): Promise<string | null> {
  // A folder that is missing or can't be read counts as empty, so before the first download the
  // search just finds nothing.
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
  // Only the entry's name is lowercased; `name` has to come in lower case already.
  const file = entries.find((entry) => !entry.isDirectory() && entry.name.toLowerCase() === name);
  if (file) return join(folder, file.name);
  // With the depth of 4 the search covers the folder itself and four levels below it.
  if (depth === 0) return null;
  for (const entry of entries.filter((one) => one.isDirectory())) {
    const found = await findFile(join(folder, entry.name), name, depth - 1);
    if (found) return found;
  }
  return null;
}
