import type { FxPlugin, PluginScan } from '#shared/types/fx';
import { ports } from './ports';

// What the last scan for plug-ins has found, for as long as the window is open.

let found: PluginScan | null = null;
let underWay: Promise<PluginScan> | null = null;
const listeners: (() => void)[] = [];

/** Null before the first scan. */
export function pluginScan(): PluginScan | null {
  return found;
}

export function isScanning(): boolean {
  return underWay !== null;
}

/** Hears when a scan starts, brings its answer or ends. */
export function onPluginListChanged(listener: () => void): void {
  listeners.push(listener);
}

export async function loadPlugins(): Promise<PluginScan> {
  return found?.hostReady ? found : await scanPlugins('changed');
}

/** Looks through the folders, into every plug-in or only into what has changed since. */
export async function scanPlugins(which: 'all' | 'changed'): Promise<PluginScan> {
  underWay ??= ports.main
    .fxScan(which === 'all')
    .then(keep)
    .finally(end);
  tellChange();
  return await underWay;
}

/** What a plug-in is called where it is offered: "Verb - Acme (Reverb)". */
export function pluginLabel({ name, vendor, category }: FxPlugin): string {
  const kinds = category.split('|').filter((kind) => kind !== '' && kind !== 'Fx');
  return `${name}${vendor && ` - ${vendor}`}${kinds.length > 0 ? ` (${kinds.join(', ')})` : ''}`;
}

function keep(scan: PluginScan): PluginScan {
  found = scan;
  tellChange();
  return scan;
}

function end(): void {
  underWay = null;
  tellChange();
}

function tellChange(): void {
  for (const listener of listeners) listener();
}
