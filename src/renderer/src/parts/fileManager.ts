import { ports } from '../state/ports';

/** What keys and menus call the system's file manager. On Linux each desktop has its own. */
export function fileManager(): string {
  return { darwin: 'Finder', win32: 'Explorer' }[ports.main.platform] ?? 'Folder';
}
