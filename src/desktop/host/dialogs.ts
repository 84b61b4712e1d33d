/*
 * Shows file dialogs and questions by running a program of the system, whose output and exit code
 * are turned into paths, a yes or no, or a cancellation. Each kind of program describes its own
 * arguments and answers; the code here picks the starting folder, remembers the last used one and
 * completes typed names. One AbortController stands for the newest file dialog and the question
 * that may follow it, so a newer file dialog or close() ends both.
 */
import { execFile } from 'node:child_process';
import { homedir } from 'node:os';
import { basename, dirname, isAbsolute } from 'node:path';
import { kdialog } from './dialogs/kdialog';
import { macos } from './dialogs/macos';
import type { DialogCommand, DialogProgram, FileRequest } from './dialogs/program';
import { windows } from './dialogs/windows';
import { zenity } from './dialogs/zenity';
import { endsWithUs } from './keeper';
import { statsSoon } from './mediaDisks';
import { findDialogProgram } from './programs';
import type { StorageFolder } from './storage';
import type { Dialogs, FileDialogOptions, FileFilter } from './types';
import { utf8Locale } from './utf8Locale';

/**
 * The keys are the kinds that findDialogProgram reports.
 */
const PROGRAMS = { zenity, kdialog, osascript: macos, powershell: windows };

export interface SystemDialogs extends Dialogs {
  /** Closes the one that is open, as if it was cancelled. */
  close(): void;
}

const LAST_FOLDER_KEY = 'desktop.lastFolder';

/** The storage keeps the last used folder for the next run. */
export function systemDialogs(storage: StorageFolder): SystemDialogs {
  let lastFolder = storage.readAll()[LAST_FOLDER_KEY] ?? homedir();
  let present = new AbortController();

  async function choose(kind: FileRequest['kind'], options: FileDialogOptions): Promise<string[]> {
    const installed = installedProgram();
    const { folder, fileName } = await startingPlace(options.startPath ?? '', lastFolder);
    const request = {
      kind,
      title: options.title ?? '',
      buttonLabel: options.buttonLabel ?? '',
      filters: options.filters ?? [],
      folder,
      fileName: kind === 'folder' ? '' : fileName,
      replacesNothing: options.replacesNothing ?? false,
    };
    // One may lie unseen behind the window: who asks again gets a new one in front, not a second one.
    present.abort();
    // An aborted controller stays aborted, so each file dialog needs a fresh one.
    present = new AbortController();
    const output = await runDialog(installed, installed.program.fileCommand(request), present.signal);
    const chosen = output === null ? [] : installed.program.chosenPaths(output);
    const unreadable = chosen.find((one) => !isAbsolute(one));
    if (unreadable !== undefined) throw new Error(`The file dialog's answer is no path: ${unreadable}`);
    // For files, the folder of the first one is remembered. A cancelled dialog leaves the last
    // folder as it was.
    if (chosen[0]) useFolder(kind === 'folder' ? chosen[0] : dirname(chosen[0]));
    return chosen;
  }

  function useFolder(folder: string): void {
    if (folder === lastFolder) return;
    lastFolder = folder;
    // Not awaited: the choice counts even when the folder can't be stored, which only leaves a
    // warning.
    storage.write(LAST_FOLDER_KEY, folder).catch((error) => console.warn('[window]', error));
  }

  // Any output means yes, even an empty one; only null, for a cancelled dialog, means no. Unlike
  // choose, this ends no open dialog.
  async function ask(
    text: string,
    acceptLabel: string,
    cancelLabel: string,
    signal = present.signal,
  ): Promise<boolean> {
    const installed = installedProgram();
    const command = installed.program.questionCommand({ text, acceptLabel, cancelLabel });
    return (await runDialog(installed, command, signal)) !== null;
  }

  async function saveFile(options: FileDialogOptions): Promise<string | null> {
    const [chosen] = await choose('save', options);
    if (chosen === undefined) return null;
    // Kept from this round: by the time of the question, present may belong to a newer dialog,
    // whose signal would say nothing about this one.
    const { signal } = present;
    const typed = withEnding(chosen, options.filters ?? []);
    const path = options.savedAs?.(typed) ?? typed;
    // The dialog has asked about the name as it was typed, not about this one.
    if (path === chosen || options.replacesNothing || (await statsSoon(path)) === null) return path;
    const question = `"${basename(path)}" exists already. Replace it?`;
    const replaces = await ask(question, 'Replace', 'Cancel', signal);
    // ask answers false both for Cancel and for an abort. Without this check, an aborted question
    // would open the save dialog again.
    if (signal.aborted) return null;
    // Cancel leads back to the save dialog, which starts from the refused path.
    return replaces ? path : saveFile({ ...options, startPath: path });
  }

  return {
    openFile: async (options) => (await choose('file', options))[0] ?? null,
    openFiles: (options) => choose('files', options),
    saveFile: (options) => saveFile(options),
    pickFolder: async (options) => (await choose('folder', options))[0] ?? null,
    ask,
    close: () => present.abort(),
  };
}

interface InstalledProgram {
  readonly program: DialogProgram;
  readonly path: string;
}

function installedProgram(): InstalledProgram {
  const found = findDialogProgram();
  if (found) return { program: PROGRAMS[found.kind], path: found.path };
  // On other systems the lookup gives undefined, and the message names the programs to install.
  const wanted = { darwin: 'osascript is missing', win32: 'PowerShell is missing' }[
    process.platform as string
  ];
  throw new Error(`No file dialog: ${wanted ?? 'install zenity or kdialog'}.`);
}

/** A place that is gone or asleep falls back to the last used folder, and keeps the file's name. */
async function startingPlace(
  startPath: string,
  lastFolder: string,
): Promise<{ folder: string; fileName: string }> {
  // The path itself comes first, as it may be a folder; for a file its parent is next. A bare name
  // or an empty string offers no place of its own.
  const own = isAbsolute(startPath) ? [startPath, dirname(startPath)] : [];
  const places = [...own, lastFolder, homedir()];
  const areFolders = await Promise.all(places.map(isFolder));
  // The checks run together, but the order of places decides which folder wins.
  const folder = places.find((_, index) => areFolders[index]) ?? '/';
  // When /home/a/clip.mp4 is not a folder but /home/a is, this gives /home/a and clip.mp4. A start
  // path that is itself a folder gives no name.
  return { folder, fileName: folder === startPath ? '' : basename(startPath) };
}

async function isFolder(path: string): Promise<boolean> {
  const stats = await statsSoon(path);
  return stats !== null && stats !== 'asleep' && stats.isDirectory();
}

/** Typed without an ending, or with part of a longer one, a name gets the first one of the first filter. */
function withEnding(path: string, filters: readonly FileFilter[]): string {
  const endings = filters.flatMap((filter) => filter.extensions);
  const first = endings[0];
  // Without filters, or with one that allows everything, the name stays as typed.
  if (first === undefined || endings.includes('*')) return path;
  const hasOne = endings.some((ending) => path.toLowerCase().endsWith(`.${ending.toLowerCase()}`));
  if (hasOne) return path;
  // With tar.gz as the first ending, a.tar matches the part "tar", loses it and becomes a.tar.gz.
  // A plain name such as a has no part to lose and also becomes a.tar.gz.
  const part = first.split('.').find((one) => path.toLowerCase().endsWith(`.${one.toLowerCase()}`));
  return `${part ? path.slice(0, -part.length - 1) : path}.${first}`;
}

/** What the program wrote, or null when the user cancelled. */
function runDialog(
  { program, path }: InstalledProgram,
  command: DialogCommand,
  signal: AbortSignal,
): Promise<string | null> {
  const env = { ...process.env, ...utf8Locale(), ...command.environment };
  // A long selection of files can exceed execFile's default limit, at which it would end the
  // dialog.
  const options = { env, maxBuffer: Infinity, windowsHide: true, signal };
  return new Promise((resolve, reject) => {
    const child = execFile(path, command.args, options, (error, output, complaints) => {
      if (!error) return resolve(output);
      // Checked before the exit code, because an abort also arrives as an error but must count as
      // cancelled.
      if (signal.aborted) return resolve(null);
      // Without a screen, zenity ends as if it was cancelled.
      const hasScreen = !/open display/i.test(complaints);
      // A program that couldn't be started has a text such as ENOENT as its code. Number makes
      // that NaN, which is no exit code, so it is reported as a failure.
      if (hasScreen && program.cancelledExitCodes.includes(Number(error.code))) return resolve(null);
      // The last line of the error output is used; when that is empty, Node's own message takes
      // its place.
      const reason = complaints.trim().split('\n').at(-1) || error.message;
      reject(new Error(`The file dialog failed: ${reason}`));
    });
    endsWithUs(child, { leadsGroup: false });
  });
}
