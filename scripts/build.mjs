import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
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
const KEEP_OLD_FILES_MS = 7 * 24 * 3600 * 1000;

const builtSources = join(root, 'build/sources.txt');

export function isBuilt() {
  return existsSync(builtSources) && readFileSync(builtSources, 'utf8') === listSources();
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
  const fresh = join(root, 'build/fresh');
  rmSync(fresh, { recursive: true, force: true });
  const vite = 'node node_modules/vite/bin/vite.js build --logLevel warn';
  await Promise.all([
    runCommand(`${vite} --outDir ../../build/fresh/renderer`),
    runCommand(`${vite} --config vite.main.config.ts --outDir build/fresh/main`),
  ]);
  writeNoiseModel(join(fresh, 'resources/noise-models'));
  for (const part of ['resources', 'renderer', 'main']) replace(join(root, 'build', part), join(fresh, part));
  rmSync(fresh, { recursive: true });
  writeFileSync(builtSources, sources);
}

/**
 * Moves a finished build in, file by file, the ones that name the others last. Files of earlier builds stay
 * for a while: a window that is still open may ask for them.
 * @param {string} place
 * @param {string} fresh
 */
function replace(place, fresh) {
  const depth = (/** @type {string} */ path) => path.split(/[\\/]/).length;
  const built = filesIn(fresh).sort((a, b) => depth(b) - depth(a));
  for (const path of built) {
    mkdirSync(dirname(join(place, path)), { recursive: true });
    renameSync(join(fresh, path), join(place, path));
  }
  // Some systems copy a file with its age.
  for (const path of filesIn(place).filter((one) => !built.includes(one))) {
    if (Date.now() - statSync(join(place, path)).mtimeMs > KEEP_OLD_FILES_MS) rmSync(join(place, path));
  }
}

/** @param {string} folder */
function filesIn(folder) {
  return readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((path) =>
    statSync(join(folder, path)).isFile(),
  );
}
