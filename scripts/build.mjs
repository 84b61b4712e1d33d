import {
  chmodSync,
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmdirSync,
  rmSync,
  statSync,
  symlinkSync,
  unlinkSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { root, runCommand } from './command.mjs';
import { writeNoiseModel } from './noiseModel.mjs';

const SOURCES = [
  'src',
  'faywick',
  'package.json',
  'package-lock.json',
  'vite.config.ts',
  'vite.main.config.ts',
  'scripts/noiseModel.mjs',
];

const builtSources = join(root, 'build/sources.txt');
/** Each build has a folder of its own here, and `build/main` and the others lead into that of the last one. */
const builds = join(root, 'build/builds');

export function isBuilt() {
  if (!existsSync(builtSources) || !existsSync(join(root, 'build/main/main.js'))) return false;
  return readFileSync(builtSources, 'utf8') === listSources();
}

/** Changes whenever a source file is added, removed or written. */
function listSources() {
  /** @type {(path: string) => string} */
  const list = (path) => {
    const stats = statSync(join(root, path), { throwIfNoEntry: false });
    if (!stats?.isDirectory()) return `${path} ${stats?.size} ${stats?.mtimeMs}\n`;
    return readdirSync(join(root, path))
      .map((name) => list(`${path}/${name}`))
      .join('');
  };
  return SOURCES.map(list).join('');
}

export async function build() {
  console.log('Building the program ...');
  const sources = listSources();
  const name = `${Date.now()}`;
  const vite = 'node node_modules/vite/bin/vite.js build --logLevel warn';
  await Promise.all([
    runCommand(`${vite} --outDir ../../build/builds/${name}/renderer`),
    runCommand(`${vite} --config vite.main.config.ts --outDir build/builds/${name}/main`),
  ]);
  writeNoiseModel(join(builds, name, 'resources/noise-models'));
  mkdirSync(join(builds, name, 'runs'));
  // Whatever account runs the program notes that here.
  chmodSync(join(builds, name, 'runs'), 0o1777);
  for (const part of ['resources', 'renderer', 'main']) {
    const place = join(root, 'build', part);
    remove(place);
    try {
      symlinkSync(join('builds', name, part), place, 'junction');
    } catch {
      // Disks that all systems can read have no links.
      cpSync(join(builds, name, part), place, { recursive: true });
    }
  }
  for (const other of readdirSync(builds)) {
    if (other !== name && !isInUse(join(builds, other))) removeOld(join(builds, other));
  }
  writeFileSync(builtSources, sources);
}

/**
 * Virus scanners look at each new file, and Windows removes none meanwhile.
 * @param {string} path
 */
function remove(path) {
  rmSync(path, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
}

/** @param {string} build */
function removeOld(build) {
  const runs = join(build, 'runs');
  try {
    if (existsSync(runs)) {
      // Others may write there: a folder in it could lead elsewhere while it is being emptied.
      for (const note of readdirSync(runs)) unlinkSync(join(runs, note));
      rmdirSync(runs);
    }
    remove(build);
  } catch {
    // Something is still open there. The next build tries again.
  }
}

/**
 * A running copy of the program notes its process in its build, for it may still ask for any of the files.
 * @param {string} build
 */
export function isInUse(build) {
  const runs = join(build, 'runs');
  if (!existsSync(runs)) return false;
  return readdirSync(runs).some((processId) => {
    try {
      return process.kill(Number(processId), 0);
    } catch (error) {
      // Another account's can't be asked.
      return /** @type {NodeJS.ErrnoException} */ (error).code !== 'ESRCH';
    }
  });
}
