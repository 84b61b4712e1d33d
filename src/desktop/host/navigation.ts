import type { ProtocolSession } from './protocol';

/** The window stays on its own address: links, dropped files and scripts lead nowhere else. */
export async function stayOnAddress(page: ProtocolSession, address: string): Promise<void> {
  page.on('Fetch.requestPaused', ({ requestId, request }) => {
    const answer =
      request.url === address
        ? page.send('Fetch.continueRequest', { requestId })
        : page.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
    // The page may have gone in the meantime.
    answer.catch(() => {});
  });
  await page.send('Fetch.enable', { patterns: [{ urlPattern: '*', resourceType: 'Document' }] });
}
