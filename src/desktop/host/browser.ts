import type { ProtocolSession } from './protocol';

export interface BrowserOptions {
  /** The first window opens on this address. */
  readonly address: string;
  readonly width: number;
  readonly height: number;
  readonly debugPort?: number;
}

export interface Browser {
  readonly session: ProtocolSession;
  readonly headless: boolean;
  /** A session of its own for one page. */
  attach(targetId: string): Promise<ProtocolSession>;
  onExit(listener: () => void): void;
  stop(): Promise<void>;
}

export async function startBrowser(_options: BrowserOptions): Promise<Browser> {
  throw new Error('not built');
}
