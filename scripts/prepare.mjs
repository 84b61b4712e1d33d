import { accessSync, constants, existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { alone } from './alone.mjs';
import { build, isBuilt } from './build.mjs';
import { root, runCommand } from './command.mjs';
import { requireRunnable } from './runnable.mjs';

/** npm's own record, written when all packages are in place. */
const installedPackages = join(root, 'node_modules/.package-lock.json');

/**
 * Runs a step of the set-up while no other start does.
 * @param {() => Promise<void>} step
 */
export function aloneInSetup(step) {
  return alone(join(root, 'build/setup.lock'), step);
}

/**
 * Sets up whatever is missing: packages, the built program, outside programs. Answers whether the window can
 * open; what is missing for that has been said by then.
 */
export async function prepare() {
  try {
    checkNode();
    if (!isBuilt() || !existsSync(installedPackages)) {
      checkPlace();
      accessSync(root, constants.W_OK);
      requireRunnable(root);
      await aloneInSetup(async () => {
        if (!arePackagesInstalled()) await installPackages();
        if (!isBuilt()) await build();
      });
    }
    const { setUpPrograms } = await import(new URL('../build/main/setup.js', import.meta.url).href);
    return /** @type {boolean} */ (await setUpPrograms(aloneInSetup));
  } catch (error) {
    console.error(`Sorvane could not be set up in ${root}\n${/** @type {Error} */ (error).message}`);
    process.exit(1);
  }
}

function checkNode() {
  const needed = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8')).engines.node.match(/\d+/g);
  const [major, minor] = process.versions.node.split('.');
  if (Number(major) > Number(needed[0])) return;
  if (major === needed[0] && Number(minor) >= Number(needed[1])) return;
  throw new Error(`It needs Node.js ${needed.join('.')} or newer; this is ${process.versions.node}.`);
}

/** Vite would take "#" and "?" in a path for something else, and say so on many lines. */
function checkPlace() {
  const sign = /[#?]/.exec(root)?.[0];
  if (sign) throw new Error(`It can't be built in a folder with "${sign}" in its path: rename or move it.`);
}

function arePackagesInstalled() {
  if (!existsSync(installedPackages)) return false;
  const installed = JSON.parse(readFileSync(installedPackages, 'utf8')).packages;
  const wanted = JSON.parse(readFileSync(join(root, 'package-lock.json'), 'utf8')).packages;
  return Object.entries(wanted).every(([path, entry]) => {
    if (path === '' || (entry.optional && !installed[path])) return true;
    return installed[path]?.version === entry.version;
  });
}

async function installPackages() {
  console.log('Installing packages ...');
  await runCommand('npm ci --include=dev --ignore-scripts --prefer-offline --fetch-retry-mintimeout=1000');
}
