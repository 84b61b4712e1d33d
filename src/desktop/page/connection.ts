import type { BootData } from '../wire/messages';

/** The page's one socket to its host. */
export interface Connection {
  call(name: string, args: readonly unknown[]): Promise<unknown>;
  /** Answers the function that ends exactly this listening. */
  listen(name: string, listener: (payload: unknown) => void): () => void;
  hasListeners(name: string): boolean;
}

export function readBootData(): BootData {
  throw new Error('not built');
}

export function connect(_boot: BootData): Connection {
  throw new Error('not built');
}
