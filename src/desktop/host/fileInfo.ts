import type { ProtocolSession } from './protocol';

/** The path behind the file object that the page holds under this ticket, or null. */
export async function pathOfHeldFile(_page: ProtocolSession, _ticket: string): Promise<string | null> {
  throw new Error('not built');
}
