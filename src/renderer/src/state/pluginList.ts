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

export async function loadPlugins(rescan = false): Promise<PluginScan> {
  if (found?.hostReady && !rescan) return found;
  underWay ??= ports.main.fxScan(rescan).then(keep).finally(end);
  tellChange();
  return await underWay;
}

/** Null when the user picked no folder. */
export async function addPluginFolder(): Promise<PluginScan | null> {
  const scan = await ports.main.fxAddFolder();
  return scan && keep(scan);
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
