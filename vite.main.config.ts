import { defineConfig } from 'vite';

/** The main process: one file with its few dependencies inside, so that Node.js starts it at once. */
export default defineConfig({
  build: {
    ssr: true,
    outDir: 'build/main',
    emptyOutDir: true,
    target: 'node20',
    sourcemap: true,
    rollupOptions: { input: { main: 'src/main/main.ts' } },
  },
  ssr: { noExternal: true },
});
