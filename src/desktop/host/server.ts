import type { BootData } from '../wire/messages';

export interface ServerOptions {
  readonly pageFolder: string;
  readonly devServer?: string;
  readonly bootData: (windowId: number) => BootData;
  /** A rejection reaches the page with its name and message. */
  readonly call: (windowId: number, name: string, args: readonly unknown[]) => Promise<unknown>;
  readonly connected: (windowId: number, connection: PageConnection) => void;
}

/** The socket of one loaded page. */
export interface PageConnection {
  push(name: string, payload: unknown): void;
  /** Called once, when the page has gone or loads again. */
  onClosed(listener: () => void): void;
}

/** Serves the editor page, its files and its socket to this program's own window and to nobody else. */
export interface PageServer {
  /** "http://127.0.0.1:port", without a slash at the end. */
  readonly origin: string;
  /** Every request must carry it; set over the debugging protocol, HttpOnly and SameSite=Strict. */
  readonly cookie: { readonly name: string; readonly value: string };
  pageAddress(windowId: number): string;
  stop(): Promise<void>;
}

export async function startServer(_options: ServerOptions): Promise<PageServer> {
  throw new Error('not built');
}
