/*
 * Has an address under `WEBSITE` opened: `home` gives the base itself, and `a/b` stays one
 * segment, `a%2Fb`.
 */
import type { Program } from './program';

/** The makers' web site. */
const WEBSITE = process.env.VELLOC_WEBSITE || 'https://sorvane.example/';

export function registerWebsiteIpc({ bridge, desktop }: Program): void {
  bridge.install({
    openWebsite: (_caller, page) =>
      desktop.openAddress(new URL(page === 'home' ? '' : encodeURIComponent(page), WEBSITE).href),
  });
}
