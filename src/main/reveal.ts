/*
 * Hands the path given to the bridge's revealFile on to the desktop.
 */
import type { Program } from './program';

export function registerRevealIpc({ bridge, desktop }: Program): void {
  bridge.install({ revealFile: (_caller, path) => desktop.revealFile(path) });
}
