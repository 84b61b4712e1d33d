/** What travels between the window's page and its host over the one socket. */

export type ToHost =
  | { readonly type: 'call'; readonly id: number; readonly name: string; readonly args: readonly unknown[] }
  /** The first message of every connection. */
  | { readonly type: 'hello'; readonly windowId: number };

export type ToPage =
  | { readonly type: 'answer'; readonly id: number; readonly value: unknown }
  | { readonly type: 'failure'; readonly id: number; readonly error: WireError }
  /** The answer is large and waits to be fetched. */
  | { readonly type: 'held'; readonly id: number }
  | { readonly type: 'push'; readonly name: string; readonly payload: unknown };

export interface WireError {
  readonly name: string;
  readonly message: string;
}

/** Handed to the page inside its own HTML, so that settings are there before the first script runs. */
export interface BootData {
  readonly windowId: number;
  readonly platform: string;
  readonly storage: Readonly<Record<string, string>>;
}

export const BOOT_ELEMENT_ID = 'desktop-boot';
export const SOCKET_PATH = '/socket';
/** Calls whose arguments are larger than one message may be are posted here instead. */
export const LARGE_CALL_PATH = '/call';
export const LARGE_ANSWER_PATH = '/answer';
/** Followed by a file's absolute path as one URI component. */
export const MEDIA_PATH = '/media/';

/** The calls that the host answers itself; every other name is the program's. */
export const HOST_CALLS = {
  store: 'desktop.store',
  fileInfo: 'desktop.fileInfo',
  quit: 'desktop.quit',
} as const;
