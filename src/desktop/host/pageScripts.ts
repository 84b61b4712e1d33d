import type { ProtocolSession } from './protocol';

/** Scripts of the window itself run beside the page's own, which can neither see nor change them. */
const WORLD = 'desktop';

/** Runs at the start of every document that the window loads from now on. */
export async function runInEveryDocument(page: ProtocolSession, source: string): Promise<void> {
  await page.send('Page.addScriptToEvaluateOnNewDocument', { source: `{${source}}`, worldName: WORLD });
}

/** Gives the window's own scripts a function of this name that calls the listener here. */
export async function onScriptCall(page: ProtocolSession, name: string, listener: () => void): Promise<void> {
  page.on('Runtime.bindingCalled', (call) => {
    if (call.name === name) listener();
  });
  await page.send('Runtime.addBinding', { name, executionContextName: WORLD });
}
