import { mkdirSync, readdirSync, rmSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import type { TestProject } from 'vitest/node';
import { isRunning } from '#desktop/host/isRunning';
import { requireRunnable } from '../../scripts/runnable.mjs';
import { browserWithoutSandbox } from './browser';
import { keptFolder } from './keptFolder';

/**
 * Gives a run of the tests folders of its own in place of the user's. They go with all that was left there at its end, or
 * at the start of the next run if this one is killed.
 */
export default function useOwnFolders(project: TestProject): void {
  // The others are asked, too.
  if (!project.isRootProject()) return;
  const runs = keptFolder('velloc-runs');
  // Tests put programs of their own there.
  requireRunnable(runs);
  const remove = (run: string) => {
    try {
      rmSync(join(runs, run), { recursive: true, force: true, maxRetries: 5 });
    } catch {
      // A browser that is only just ending still writes there. The next run tries again.
    }
  };
  for (const run of readdirSync(runs)) if (!isRunning(Number(run))) remove(run);

  const own = `${process.pid}`;
  process.once('exit', () => remove(own));
  const home = join(runs, own, 'home');
  mkdirSync(home, { recursive: true });
  Object.assign(process.env, {
    VELLOC_TESTS_KEPT: tmpdir(),
    // Where packages come from is nothing that tests change.
    NPM_CONFIG_USERCONFIG: process.env.NPM_CONFIG_USERCONFIG ?? join(homedir(), '.npmrc'),
    TMPDIR: join(runs, own),
    HOME: home,
    ...{ XDG_CONFIG_HOME: '', XDG_CACHE_HOME: '', XDG_DATA_HOME: '' },
    VELLOC_DATA_DIR: join(home, 'data'),
    ...browserWithoutSandbox(join(runs, own)),
  });
}
