import type { ActionId } from '#shared/actions/actionIds';
import { keyCap, keysFor } from '#shared/actions/hotkeys';
import { ports } from './ports';

/** The keys that run an action, as a message names them: "Shift+Z". */
export function keyText(actionId: ActionId): string {
  return keysFor(actionId, ports.main.platform).join('+');
}

/** Ctrl, or what stands on the key that does its work on this system. */
export function ctrlKey(): string {
  return keyCap('Ctrl', ports.main.platform);
}

/** Alt, or what stands on the key that does its work on this system. */
export function altKey(): string {
  return keyCap('Alt', ports.main.platform);
}

/** Ends what a panel says of a change. */
export function undoHint(what = 'undoes it'): string {
  return `${ctrlKey()}+Z ${what}.`;
}
