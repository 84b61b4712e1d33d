/*
 * Builds an effect module for tests with g++, describes slots that load one of its two classes,
 * and opens a virtual X display. The folder from testPluginFolder is what testSlot makes the
 * module's path from, so the build comes first. The display belongs to the caller, and its server
 * ends when it is disposed of.
 */
import { execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { readdir } from 'node:fs/promises';
import { dirname, join, resolve } from 'node:path';
import { createInterface } from 'node:readline';
import { promisify } from 'node:util';
import { endsWithUs } from '#desktop/host/keeper';
import { keepFile } from '#main/files/keepFile';
import type { FxPlugin, FxSlot } from '#shared/types/fx';
import { keptFolder } from './keptFolder';
import { endProcess } from './processes';

const run = promisify(execFile);
const SOURCE = resolve(import.meta.dirname, '../fx/testPlugin.cpp');
const HOST_SOURCES = resolve(import.meta.dirname, '../../native/qz-vsthost');

/** A folder with the module "Test.vst3". */
export async function testPluginFolder(): Promise<string> {
  const headers = (await readdir(HOST_SOURCES)).filter((name) => name.endsWith('.h'));
  // The headers count among what the module is made from, yet the compiler is given SOURCE alone
  // and finds them through -I.
  const sources = [SOURCE, ...headers.map((name) => join(HOST_SOURCES, name))];
  const flags = ['-std=c++17', '-shared', '-fPIC', '-fvisibility=hidden', '-I', HOST_SOURCES];
  const making = { program: 'g++', options: flags, sources };
  // The compiler writes to the path that keepFile hands over, not to the final name.
  const path = await keepFile(keptFolder('velloc-test-plugins'), 'Test.vst3', making, (part) =>
    run('g++', [...flags, '-o', part, SOURCE]),
  );
  return dirname(path);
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
  // The state is one 64-bit float in the machine's byte order: 8 bytes, so 12 characters of
  // base64.
  const component = Buffer.from(new Float64Array([knob]).buffer).toString('base64');
  return { id: `fx_${kind}`, plugin, component, controller: '', on: true };
}

export interface Screen extends AsyncDisposable {
  /** As the environment variable DISPLAY names it. */
  readonly display: string;
}

/** A screen that nobody sees. */
export async function startScreen(): Promise<Screen> {
  const server = spawn('Xvfb', ['-displayfd', '1', '-screen', '0', '1400x900x24'], {
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  endsWithUs(server, { leadsGroup: false });
  // With -displayfd 1 the server picks a free number itself and prints it once it is ready, so
  // servers side by side do not clash. The line "99" becomes ":99".
  const [number] = await once(createInterface(server.stdout), 'line');
  return { display: `:${number}`, [Symbol.asyncDispose]: () => endProcess(server) };
}
