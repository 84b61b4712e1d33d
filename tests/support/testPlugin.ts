import { execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { createInterface } from 'node:readline';
import { promisify } from 'node:util';
import { endsWithUs } from '#desktop/host/keeper';
import { findProgram } from '#desktop/host/programs';
import { fillFile } from '#main/files/partFile';
import { findPackages } from '#main/setup/packages';
import { textHash } from '#shared/textHash';
import type { FxPlugin, FxSlot } from '#shared/types/fx';
import { endProcess } from './processes';

const run = promisify(execFile);
const SOURCE = resolve(import.meta.dirname, '../fx/testPlugin.cpp');
const HOST_SOURCES = resolve(import.meta.dirname, '../../native/qz-vsthost');

/** A folder with the module "Test.vst3", made at the first wish and kept until its source changes. */
export async function testPluginFolder(): Promise<string> {
  if (!findProgram('g++') || !existsSync('/usr/include/X11/Xlib.h')) {
    await install(findPackages(['hostCompiler'])[0]?.names ?? '');
  }
  const folder = join(tmpdir(), 'velloc-test-plugins', textHash(await readFile(SOURCE, 'utf8')));
  const path = join(folder, 'Test.vst3');
  const flags = ['-std=c++17', '-shared', '-fPIC', '-fvisibility=hidden', '-I', HOST_SOURCES];
  if (!existsSync(path)) await fillFile(path, (part) => run('g++', [...flags, '-o', part, SOURCE]));
  return folder;
}

const CLASS_IDS = {
  gain: '53564C5447414E000000000000000001',
  trouble: '53564C54545242000000000000000002',
} as const;

/** The knob of the gain changes nothing at 0.5; that of the trouble chooses how it fails. */
export function testSlot(folder: string, kind: keyof typeof CLASS_IDS, knob: number): FxSlot {
  const plugin: FxPlugin = {
    modulePath: join(folder, 'Test.vst3'),
    classId: CLASS_IDS[kind],
    name: `Test ${kind}`,
    vendor: '',
    version: '',
    category: 'Fx',
  };
  const component = Buffer.from(new Float64Array([knob]).buffer).toString('base64');
  return { id: `fx_${kind}`, plugin, component, controller: '', on: true };
}

export interface Screen extends AsyncDisposable {
  /** As the environment variable DISPLAY names it. */
  readonly display: string;
}

/** A screen that nobody sees. */
export async function startScreen(): Promise<Screen> {
  if (!findProgram('Xvfb')) await install('xvfb');
  const server = spawn('Xvfb', ['-displayfd', '1', '-screen', '0', '1400x900x24'], {
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  endsWithUs(server, { leadsGroup: false });
  const [number] = await once(createInterface(server.stdout), 'line');
  return { display: `:${number}`, [Symbol.asyncDispose]: () => endProcess(server) };
}

async function install(names: string): Promise<void> {
  const asRoot = process.getuid?.() === 0 ? [] : ['sudo', '-n'];
  const command = [...asRoot, 'apt-get', 'install', '-qq', '--no-install-recommends'];
  const waitForOthers = ['-o', 'DPkg::Lock::Timeout=300'];
  await run('env', ['DEBIAN_FRONTEND=noninteractive', ...command, ...waitForOthers, ...names.split(' ')]);
}
