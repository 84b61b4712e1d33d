import { writeFile } from 'node:fs/promises';
import { dirname, join, resolve } from 'node:path';
import { keepFile } from '#main/files/keepFile';
import { buildSpeechEngine } from '#main/setup/speechEngine';
import { alone } from '../../scripts/alone.mjs';
import { keptFolder } from './keptFolder';

const KEPT = keptFolder('velloc-test-whisper');
/** The file that names the package, its sum and the options. */
const RECIPE = resolve(import.meta.dirname, '../../src/main/setup/speechEngine.ts');
const MAKING = { program: 'c++', options: [], sources: [RECIPE] };

/**
 * A folder with the real recogniser, to be put on the search path. It is built at the first wish, which takes a
 * minute on all cores, and kept. Beside other tests many threads would only wait for each other.
 */
export async function speechEngineFolder(): Promise<string> {
  const engine = await alone(join(KEPT, 'lock'), () =>
    keepFile(KEPT, 'built/whisper-cli', MAKING, buildSpeechEngine),
  );
  const folder = dirname(dirname(engine));
  await writeFile(join(folder, 'whisper-cli'), `#!/bin/sh\nexec "${engine}" "$@" -t 2\n`, { mode: 0o755 });
  return folder;
}
