/** The window's key-value storage: one small file a key, so that two running copies never undo each other. */
export interface StorageFolder {
  readAll(): Record<string, string>;
  /** Null removes the key. */
  write(key: string, value: string | null): Promise<void>;
}

export function openStorage(_folder: string): StorageFolder {
  throw new Error('not built');
}
