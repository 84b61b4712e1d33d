import { existsSync } from 'node:fs';
import { mkdir, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buildSpeechEngine } from '#main/setup/speechEngine';

const FOLDER = join(tmpdir(), 'velloc-test-whisper');
const ENGINE = join(FOLDER, 'built', 'whisper-cli');
const FEW_THREADS = join(FOLDER, 'whisper-cli');

/**
 * A folder with the real recogniser, to be put on the search path. It is built at the first wish, which takes a
 * minute, and kept. Beside other tests many threads would only wait for each other.
 */
export async function speechEngineFolder(): Promise<string> {
  if (!existsSync(ENGINE)) await buildSpeechEngine(ENGINE);
  await mkdir(FOLDER, { recursive: true });
  await writeFile(FEW_THREADS, `#!/bin/sh\nexec "${ENGINE}" "$@" -t 2\n`, { mode: 0o755 });
  return FOLDER;
}
