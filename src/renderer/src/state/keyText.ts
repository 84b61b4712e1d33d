import type { ActionId } from '#shared/actions/actionIds';
import { keysFor } from '#shared/actions/hotkeys';
import { ports } from './ports';

/** The keys that run an action, as a message names them: "Shift+Z". */
export function keyText(actionId: ActionId): string {
  return keysFor(actionId, ports.main.platform).join('+');
}
