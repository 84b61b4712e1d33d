// By itself Node.js has four threads for all files, and a disk that sleeps holds one for each question. More have to
// be asked for before the first is used: no module may have been loaded by then.
const THREADS = '64';

const program = '../build/main/main.js';

// On Windows it only counts when a process begins with it.
if (process.platform === 'win32' && process.env.UV_THREADPOOL_SIZE !== THREADS) startAnew();
else start();

function start() {
  process.env.UV_THREADPOOL_SIZE = THREADS;
  import('./prepare.mjs').then(async ({ prepare }) => {
    if (await prepare()) await import(program);
    else process.exit(1);
  });
}

function startAnew() {
  const { spawn } = require('node:child_process');
  const env = { ...process.env, UV_THREADPOOL_SIZE: THREADS };
  const args = [...process.execArgv, ...process.argv.slice(1)];
  spawn(process.execPath, args, { env, stdio: 'inherit' }).on('exit', (code) => process.exit(code ?? 1));
  // They reach the program too, which may still ask about unsaved work.
  for (const signal of ['SIGINT', 'SIGBREAK', 'SIGHUP']) process.on(signal, () => {});
}
