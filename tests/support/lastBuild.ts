import type { TestProject } from 'vitest/node';
import { prepare } from '../../scripts/prepare.mjs';

/** Threads and the started program come from the build, which has to be that of the sources, however tests are run. */
export default async function buildFirst(project: TestProject): Promise<void> {
  if (!project.isRootProject()) return;
  await prepare();
  project.onTestsRerun(async () => void (await prepare()));
}
