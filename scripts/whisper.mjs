// Builds the program that captions are made with: npm run whisper
import { join } from 'node:path';
import { alone } from './alone.mjs';
import { root } from './command.mjs';
import { prepare } from './prepare.mjs';

await prepare();
const { setUpSpeechEngine } = await import(new URL('../build/main/speechEngine.js', import.meta.url).href);
try {
  await setUpSpeechEngine((/** @type {() => Promise<void>} */ task) =>
    alone(join(root, 'build/setup.lock'), task),
  );
} catch (error) {
  console.error(/** @type {Error} */ (error).message);
  process.exitCode = 1;
}
