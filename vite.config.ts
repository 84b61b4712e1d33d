import { resolve } from 'node:path';
import { defineConfig } from 'vite';

/** The editor window's page. */
export default defineConfig({
  root: resolve(import.meta.dirname, 'src/renderer'),
  base: './',
  build: {
    outDir: '../../build/renderer',
    emptyOutDir: true,
    target: 'chrome120',
    sourcemap: true,
    modulePreload: { polyfill: false },
    assetsInlineLimit: 0,
    rollupOptions: {
      input: ['index.html', 'screen.html'].map((page) => resolve(import.meta.dirname, 'src/renderer', page)),
    },
  },
});
