// By itself Node.js has four threads for all files, and a disk that sleeps holds one for each question. More have to
// be asked for before the first is used: no module may have been loaded by then.
process.env.UV_THREADPOOL_SIZE = '64';

const program = '../build/main/main.js';

import('./prepare.mjs').then(async ({ prepare }) => {
  if (await prepare()) await import(program);
  else process.exit(1);
});
