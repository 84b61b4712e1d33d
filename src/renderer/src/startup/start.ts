import { loadDevToolsOffered } from './devTools';

/**
 * Brings the window up, one step a line. The order carries behaviour: what subscribes to the store first
 * hears of a change first, and a view may only use what was made above it.
 */
export function start(): void {
  void loadDevToolsOffered();
}
