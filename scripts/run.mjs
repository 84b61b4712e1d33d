// Runs a TypeScript file of the project: node scripts/run.mjs bench/run.ts [arguments]
import { resolve } from 'node:path';
import { root } from './command.mjs';
import { prepare } from './prepare.mjs';

const [file = '', ...rest] = process.argv.slice(2);
const path = resolve(root, file);
if (!(await prepare())) process.exit(1);

const { runnerImport } = await import('vite');
process.argv = [process.execPath, path, ...rest];
await runnerImport(path, { root, configFile: false, oxc: { target: 'node20' } });
