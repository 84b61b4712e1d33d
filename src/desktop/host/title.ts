import { runInEveryDocument } from './pageScripts';
import type { ProtocolSession } from './protocol';

/** The window shows its page's title: put this one back whenever the page sets another. */
export async function keepTitle(page: ProtocolSession, title: string): Promise<void> {
  // Browsers fold blanks that follow one another into one.
  const unfolded = title.replaceAll('  ', ' \u00a0');
  await runInEveryDocument(
    page,
    `
    const putBack = () => {
      if (document.title !== ${JSON.stringify(unfolded)}) document.title = ${JSON.stringify(unfolded)};
      changes.takeRecords();
    };
    const changes = new MutationObserver(putBack);
    const firstParts = new MutationObserver(() => {
      if (!document.head) return;
      firstParts.disconnect();
      changes.observe(document.head, { childList: true, subtree: true, characterData: true });
      putBack();
    });
    firstParts.observe(document, { childList: true, subtree: true });
    `,
  );
}
