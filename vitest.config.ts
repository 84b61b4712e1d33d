import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    include: ['tests/**/*.test.ts'],
    // Many tests start a browser, which keeps several cores busy by itself.
    maxWorkers: '50%',
    slowTestThreshold: 10_000,
    testTimeout: 30_000,
    hookTimeout: 60_000,
  },
});
