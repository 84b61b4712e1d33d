import type { Page } from 'puppeteer-core';

/** Everything that went wrong in a page since it was loaded: errors thrown, logged, or found by the browser. */
export async function collectErrors(page: Page): Promise<readonly string[]> {
  const errors: string[] = [];
  // In a session of its own the browser tells again what happened before the test had connected.
  const session = await page.createCDPSession();
  session.on('Runtime.exceptionThrown', ({ exceptionDetails: { text, exception } }) => {
    errors.push(exception?.description ?? text);
  });
  session.on('Runtime.consoleAPICalled', ({ type, args }) => {
    if (type === 'error') errors.push(args.map((arg) => arg.description ?? String(arg.value)).join(' '));
  });
  session.on('Log.entryAdded', ({ entry }) => {
    if (entry.level === 'error') errors.push(`${entry.text} ${entry.url ?? ''}`.trim());
  });
  await session.send('Runtime.enable');
  await session.send('Log.enable');
  return errors;
}
