import type { ActionContext } from '../input/actions/dispatcher';

declare global {
  /** For the developer tools: the parts of the running window. */
  var vellocDebug: ActionContext;
}

export function publishDebugHandle(parts: ActionContext): void {
  globalThis.vellocDebug = parts;
}
