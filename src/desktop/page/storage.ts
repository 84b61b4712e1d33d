import type { BootData } from '../wire/messages';
import type { Connection } from './connection';

/** Text by key, read at once and kept across runs. Reading and writing never fail. */
export interface KeyValueStorage {
  getItem(key: string): string | null;
  setItem(key: string, value: string): void;
  removeItem(key: string): void;
}

export function createStorage(_boot: BootData, _connection: Connection): KeyValueStorage {
  throw new Error('not built');
}
