import { constants, existsSync } from 'node:fs';
import { access, readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { findProgram } from '#desktop/host/programs';
import { keepFile } from '../files/keepFile';
import { dataFolder, isPackaged, programFolder, resourcesFolder } from '../folders';
import { lastLines } from '../process/lastLines';
import { runProgram } from '../process/runProgram';
import { isThere } from '../setup/isThere';
import { installCommand } from '../setup/packages';

const NAME = process.platform === 'win32' ? 'qz-vsthost.exe' : 'qz-vsthost';
const SOURCES = join(programFolder, 'native/qz-vsthost');
const BUILT = join(SOURCES, 'bin');

/** The program that runs plug-ins. Fails with a text for the user when it isn't there and can't be built. */
export async function findPluginHost(): Promise<string> {
  const path = await hostPath();
  if (!path || !existsSync(path)) throw new Error(missingText());
  return path;
}

async function hostPath(): Promise<string | null> {
  if (isPackaged) return join(resourcesFolder, 'qz-vsthost', NAME);
  return process.platform === 'win32' ? join(BUILT, NAME) : await buildHost();
}

/** Building the host takes a few seconds, and people who use no plug-ins need neither it nor a compiler. */
async function buildHost(): Promise<string | null> {
  const compiler = findProgram('g++', 'c++');
  if (!compiler || !isThere('hostCompiler')) return null;
  const names = (await readdir(SOURCES)).filter((name) => /\.(cpp|h)$/.test(name));
  const sources = names.map((name) => join(SOURCES, name));
  const code = sources.filter((source) => source.endsWith('.cpp'));
  const libraries = process.platform === 'linux' ? ['-ldl', '-lX11'] : ['-framework', 'CoreFoundation'];
  const options = ['-std=c++17', '-O2', '-s', ...code, ...libraries];
  const folder = await folderForBuilt();
  return await keepFile(folder, NAME, { program: compiler, options, sources }, async (partPath) => {
    const { exitCode, errorText } = await runProgram(compiler, [...options, '-o', partPath]);
    if (exitCode !== 0) throw new Error(`The plug-in host could not be built: ${lastLines(errorText)}`);
  });
}

/** Who starts the program from a folder of somebody else's keeps a host of their own. */
function folderForBuilt(): Promise<string> {
  return access(SOURCES, constants.W_OK).then(
    () => BUILT,
    () => join(dataFolder(), 'qz-vsthost'),
  );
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
