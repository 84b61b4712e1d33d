import type { Page } from 'puppeteer-core';
import type { CallName, Velloc } from '#shared/bridge';

/** The page's own way to the main process, called from the test. Arguments and answers go as JSON. */
export function vellocOf(page: Page): Pick<Velloc, CallName> {
  const call =
    (name: string) =>
    (...args: unknown[]) =>
      page.evaluate(`velloc.${name}(...${JSON.stringify(args)})`);
  return new Proxy({} as Pick<Velloc, CallName>, { get: (_, name) => call(String(name)) });
}
