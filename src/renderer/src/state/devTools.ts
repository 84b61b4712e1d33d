import { ports } from './ports';

let offered = false;

/** Whether the Help menu offers the developer tools; false until the main process has answered. */
export function devToolsOffered(): boolean {
  return offered;
}

export async function loadDevToolsOffered(): Promise<void> {
  offered = await ports.main.devToolsAllowed().catch(() => false);
}
