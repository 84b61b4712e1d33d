import { type BootData, HOST_CALLS } from '../wire/messages';
import { CONNECTION_LOST, type Connection } from './connection';

/** Text by key, read at once and kept across runs, unlike the browser's own storage. Reading and writing never fail. */
export interface KeyValueStorage {
  getItem(key: string): string | null;
  setItem(key: string, value: string): void;
  removeItem(key: string): void;
}

export function createStorage(boot: BootData, connection: Connection): KeyValueStorage {
  const items = new Map(Object.entries(boot.storage));
  const read = (key: string) => items.get(key) ?? null;

  function keep(key: string): void {
    connection.call(HOST_CALLS.store, [key, read(key)]).catch((error: Error) => {
      if (error.name === CONNECTION_LOST) keep(key);
      else console.warn(`"${key}" could not be kept for the next start:`, error);
    });
  }

  return {
    getItem: read,
    setItem(key, value) {
      items.set(key, value);
      keep(key);
    },
    removeItem(key) {
      items.delete(key);
      keep(key);
    },
  };
}
