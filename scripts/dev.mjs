// The program with a page that follows its sources as they are edited.
import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { root } from './command.mjs';
import { prepare } from './prepare.mjs';

if (!(await prepare())) process.exit(1);

const { createServer } = await import('vite');
const server = await createServer({
  configFile: join(root, 'vite.config.ts'),
  server: { host: '127.0.0.1' },
});
await server.listen();

const [address = ''] = server.resolvedUrls?.local ?? [];
const program = spawn(process.execPath, [join(root, 'scripts/start.cjs'), ...process.argv.slice(2)], {
  env: { ...process.env, VELLOC_DEV_SERVER: new URL(address).origin },
  stdio: 'inherit',
});
program.on('exit', (code) => process.exit(code ?? 1));
// Ctrl+C reaches the program too, which may still ask about unsaved work.
process.on('SIGINT', () => {});
