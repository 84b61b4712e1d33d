import { spawnSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { findBrowser } from '#desktop/host/programs';

/**
 * Many containers let a browser shut nothing away from the system. Then it starts only if told to do without, as it is
 * for root. The tests show it no pages but the program's own.
 */
export function browserWithoutSandbox(folder: string): NodeJS.ProcessEnv {
  const browser = findBrowser();
  if (process.platform !== 'linux' || process.getuid?.() === 0 || !browser) return {};
  if (spawnSync('unshare', ['--user', '--map-root-user', 'true']).status === 0) return {};
  const path = join(folder, 'browser-without-sandbox');
  writeFileSync(path, `#!/bin/sh\nexec "${browser}" "$@" --no-sandbox\n`, { mode: 0o755 });
  return { VELLOC_BROWSER: path };
}
