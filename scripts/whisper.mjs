// Builds the program that captions are made with: npm run whisper
import { aloneInSetup, prepare } from './prepare.mjs';

await prepare();
const { setUpSpeechEngine } = await import(new URL('../build/main/speechEngine.js', import.meta.url).href);
try {
  await setUpSpeechEngine(aloneInSetup);
} catch (error) {
  console.error(/** @type {Error} */ (error).message);
  process.exitCode = 1;
}
