/*
 * Starts the program after `prepare`, which may first have to build it.
 */
import { prepare } from './prepare.mjs';

if (!(await prepare())) process.exit(1);
await import(new URL('../build/main/main.js', import.meta.url).href);
