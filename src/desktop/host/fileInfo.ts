import { HOST_CALLS } from '../wire/messages';
import type { ProtocolSession } from './protocol';

/** The path behind the file object that the page holds under this ticket, or null. */
export async function pathOfHeldFile(page: ProtocolSession, ticket: string): Promise<string | null> {
  const heldFiles = `globalThis[${JSON.stringify(HOST_CALLS.fileInfo)}]`;
  const { result } = await page.send('Runtime.evaluate', {
    expression: `${heldFiles}?.get(${JSON.stringify(ticket)})`,
  });
  const { objectId } = result;
  if (!objectId) return null;
  try {
    const { path } = await page.send('DOM.getFileInfo', { objectId });
    return path || null;
  } finally {
    await page.send('Runtime.releaseObject', { objectId });
  }
}
