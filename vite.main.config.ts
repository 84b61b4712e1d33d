import { defineConfig } from 'vite';

const now = new Date();
const local = new Date(now.getTime() - now.getTimezoneOffset() * 60_000).toISOString();

/** The main process and the set-up before it: few files with nearly all packages inside, so that Node.js starts them at once. */
export default defineConfig({
  define: {
    /** The build's date and time, as in "2026-12-06_1741". */
    __BUILD_STAMP__: JSON.stringify(local.slice(0, 16).replace('T', '_').replace(':', '')),
  },
  build: {
    ssr: true,
    outDir: 'build/main',
    emptyOutDir: true,
    target: 'node20',
    sourcemap: true,
    rollupOptions: {
      input: {
        main: 'src/main/main.ts',
        setup: 'src/main/setup/setup.ts',
        speechEngine: 'src/main/setup/speechEngine.ts',
        gradeWorker: 'src/main/grade/gradeWorker.ts',
        spectrumWorker: 'src/main/media/spectrumWorker.ts',
        exportWorker: 'src/main/export/exportWorker.ts',
        gateWorker: 'src/main/denoise/gate/gateWorker.ts',
      },
      output: { chunkFileNames: '[name]-[hash].js' },
    },
  },
  // It holds a native file, which stays with its package.
  ssr: { noExternal: true, external: ['@napi-rs/keyring'] },
});
