// Runs a TypeScript file of the project: node scripts/run.mjs bench/run.ts [arguments]
import { resolve } from 'node:path';
import { runnerImport } from 'vite';

const [file, ...rest] = process.argv.slice(2);
if (!file) throw new Error('Usage: node scripts/run.mjs FILE [arguments]');

const path = resolve(file);
process.argv = [process.execPath, path, ...rest];
await runnerImport(path, { root: resolve(import.meta.dirname, '..'), configFile: false });
