import { ports } from '../state/ports';

/** What keys and menus call the system's file manager. */
export function fileManager(): 'Finder' | 'Explorer' {
  return ports.main.platform === 'darwin' ? 'Finder' : 'Explorer';
}
