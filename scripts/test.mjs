// Runs every check and test. Arguments go to the test runner: npm test -- tests/desktop
import { spawn } from 'node:child_process';
import { root } from './command.mjs';
import { aloneInSetup, prepare } from './prepare.mjs';

await prepare();

/** What only some tests need. */
const { installMissing } = await import(new URL('../build/main/setup.js', import.meta.url).href);
const missing = await installMissing(['compiler', 'hostCompiler', 'hiddenScreen'], aloneInSetup);

const env = {
  ...process.env,
  NODE_ENV: 'test',
  ...(process.stdout.isTTY ? {} : { NO_COLOR: '1' }),
  VELLOC_TESTS_WITHOUT: missing.join(),
};
const checks = await Promise.all([
  run('Formatting and lint', '@biomejs/biome/bin/biome', ['check', '--error-on-warnings']),
  run('Types', 'typescript/bin/tsc', ['-b', '.', 'scripts']),
]);
const results = [...checks, await run('Tests', 'vitest/vitest.mjs', ['run', ...process.argv.slice(2)])];

const failed = results.filter((result) => !result.passed).map((result) => result.name);
console.log(failed.length > 0 ? `Failed: ${failed.join(', ')}` : 'All checks and tests passed.');
process.exitCode = failed.length > 0 ? 1 : 0;

/**
 * @param {string} name
 * @param {string} program
 * @param {string[]} args
 * @returns {Promise<{ name: string, passed: boolean }>}
 */
function run(name, program, args) {
  return new Promise((resolve) => {
    const child = spawn(process.execPath, [`node_modules/${program}`, ...args], {
      cwd: root,
      env,
      stdio: ['ignore', 'inherit', 'inherit'],
    });
    child.on('close', (code) => resolve({ name, passed: code === 0 }));
  });
}
