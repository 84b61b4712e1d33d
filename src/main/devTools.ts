import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { isPackaged, programFolder } from './folders';
import type { Program } from './program';

/** A file of this name beside package.json marks a developer build. */
const DEV_MARKER = 'dev-build.txt';

let allowed: boolean | undefined;

/** Decided at the first question and kept until the program ends. */
export function devToolsAllowed(): boolean {
  allowed ??= !isPackaged || existsSync(join(programFolder, DEV_MARKER));
  return allowed;
}

export function registerDevToolsIpc({ bridge }: Program): void {
  bridge.install({
    devToolsAllowed,
    toggleDevTools: async ({ window }) => {
      if (devToolsAllowed()) await window.toggleDevTools();
    },
  });
}
