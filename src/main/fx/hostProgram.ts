import { existsSync, statSync } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { findProgram } from '#desktop/host/programs';
import { SharedJobs } from '../files/fileCache';
import { fillFile } from '../files/partFile';
import { isPackaged, programFolder, resourcesFolder } from '../folders';
import { lastLines } from '../process/lastLines';
import { runProgram } from '../process/runProgram';
import { installCommand } from '../setup/packages';

const NAME = process.platform === 'win32' ? 'qz-vsthost.exe' : 'qz-vsthost';
const SOURCES = join(programFolder, 'native/qz-vsthost');
const X11_HEADER = '/usr/include/X11/Xlib.h';

const builds = new SharedJobs<void>();

/** The program that runs plug-ins. Fails with a text for the user when it isn't there and can't be built. */
export async function findPluginHost(): Promise<string> {
  const path = isPackaged ? join(resourcesFolder, 'qz-vsthost', NAME) : join(SOURCES, 'bin', NAME);
  if (!isPackaged && process.platform !== 'win32') await builds.run(path, () => buildWhenOlder(path));
  if (!existsSync(path)) throw new Error(missingText());
  return path;
}

/** It takes a few seconds, and people who use no plug-ins need neither it nor a compiler. */
async function buildWhenOlder(path: string): Promise<void> {
  const names = await readdir(SOURCES);
  const sources = names.filter((name) => /\.(cpp|h)$/.test(name)).map((name) => join(SOURCES, name));
  const builtMs = statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0;
  if (sources.every((source) => statSync(source).mtimeMs <= builtMs)) return;
  const compiler = findProgram('g++', 'c++');
  const isLinux = process.platform === 'linux';
  if (!compiler || (isLinux && !existsSync(X11_HEADER))) return;
  const libraries = isLinux ? ['-ldl', '-lX11'] : ['-framework', 'CoreFoundation'];
  const code = sources.filter((source) => source.endsWith('.cpp'));
  await fillFile(path, async (partPath) => {
    const args = ['-std=c++17', '-O2', '-s', '-o', partPath, ...code, ...libraries];
    const { exitCode, errorText } = await runProgram(compiler, args);
    if (exitCode !== 0) throw new Error(`The plug-in host could not be built: ${lastLines(errorText)}`);
  });
}

function missingText(): string {
  if (isPackaged) return 'The plug-in host (qz-vsthost) is missing from this install. Reinstall Sorvane.';
  if (process.platform === 'win32') {
    return (
      'The plug-in host is not built yet. Run scripts\\buildVstHost.cmd (needs Visual Studio Build Tools and CMake), ' +
      'then press Rescan.'
    );
  }
  const command = installCommand(['hostCompiler']);
  const how = command ? `Type "${command}" in a terminal` : 'Install a C++ compiler';
  return `The plug-in host is not built yet, for there is no C++ compiler. ${how}, then press Rescan.`;
}
