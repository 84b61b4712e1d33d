/*
 * Reads and writes pictures on the clipboard by running small scripts inside a page, since the
 * clipboard is reached through the browser. Both directions pass through withClipboard, which
 * lends the page focus where needed and cleans up afterwards. A picture being read stays in the
 * browser as a blob and is fetched piece by piece; one being written goes into a temporary file
 * that the page loads by its address.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { MEDIA_PATH } from '../wire/messages';
import type { ProtocolSession } from './protocol';
import { inRunFolder } from './runFolders';

/** Larger pieces take the protocol longer for every byte. */
const PIECE_BYTES = 192 * 1024;

/** The clipboard's picture as PNG bytes, or null when it holds none. */
export function readClipboardPicture(page: ProtocolSession): Promise<Uint8Array | null> {
  return withClipboard(page, async () => {
    // A script that returns null gives a result without an objectId, which is how an empty
    // clipboard is told from a picture.
    const { objectId } = await evaluate(page, `(${findPicture})()`);
    return objectId ? readBlob(page, objectId) : null;
  });
}

/** False when the bytes are no picture. */
export function writeClipboardPicture(page: ProtocolSession, png: Uint8Array): Promise<boolean> {
  // The page fetches the picture from its own server: the protocol would take seconds for a large one.
  return inRunFolder('velloc-clipboard', async (folder) => {
    const file = join(folder, 'picture.png');
    await writeFile(file, png);
    const address = `${MEDIA_PATH}${encodeURIComponent(file)}`;
    // The await keeps the folder's callback running until the page has fetched the file and
    // written it.
    return await withClipboard(page, async () => {
      const { value } = await evaluate(page, `(${putPicture})(${JSON.stringify(address)})`);
      return value === true;
    });
  });
}

/**
 * Source text, not a function: it is evaluated in the page and can use nothing from this module.
 */
const findPicture = `async () => {
  for (const item of await navigator.clipboard.read()) {
    if (item.types.includes('image/png')) return item.getType('image/png');
  }
  return null;
}`;

const putPicture = `async (address) => {
  const response = await fetch(address, { cache: 'no-store' });
  if (!response.ok) throw new Error('The picture was not served.');
  const picture = new Blob([await response.blob()], { type: 'image/png' });
  try {
    await navigator.clipboard.write([new ClipboardItem({ 'image/png': picture })]);
    return true;
  } catch (error) {
    if (error.name === 'DataError') return false;
    throw error;
  }
}`;

/**
 * Objects that evaluate returns are kept alive in the page under this name until withClipboard
 * releases them together.
 */
const OBJECT_GROUP = 'clipboard';

/** The browser lets a page at the clipboard only while it has the focus. */
async function withClipboard<T>(page: ProtocolSession, work: () => Promise<T>): Promise<T> {
  const focus = await evaluate(page, 'document.hasFocus()');
  // Only focus that was lent here is taken back at the end.
  const lendsFocus = focus.value !== true;
  if (lendsFocus) await page.send('Emulation.setFocusEmulationEnabled', { enabled: true });
  try {
    // Without this await, the finally block would release the blob and the focus while the work is
    // still going on.
    return await work();
  } finally {
    await page.send('Runtime.releaseObjectGroup', { objectGroup: OBJECT_GROUP });
    if (lendsFocus) await page.send('Emulation.setFocusEmulationEnabled', { enabled: false });
  }
}

async function evaluate(page: ProtocolSession, expression: string) {
  const { result, exceptionDetails } = await page.send('Runtime.evaluate', {
    expression,
    awaitPromise: true,
    userGesture: true,
    objectGroup: OBJECT_GROUP,
  });
  // A promise rejected in the page arrives here as well, because awaitPromise makes the evaluation
  // wait for it.
  if (exceptionDetails) throw new Error(`The clipboard failed: ${result.description}`);
  return result;
}

async function readBlob(page: ProtocolSession, objectId: string): Promise<Uint8Array> {
  const { uuid } = await page.send('IO.resolveBlob', { objectId });
  const handle = `blob:${uuid}`;
  const pieces: Buffer[] = [];
  // Reads at least once and stops at the piece marked as the last. A picture of 500 KiB takes at
  // least three reads: 192, 192 and 116 KiB.
  for (let ended = false; !ended; ) {
    const piece = await page.send('IO.read', { handle, size: PIECE_BYTES });
    pieces.push(Buffer.from(piece.data, piece.base64Encoded ? 'base64' : 'latin1'));
    ended = piece.eof;
  }
  await page.send('IO.close', { handle });
  return Buffer.concat(pieces);
}
