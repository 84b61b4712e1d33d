import { defineConfig } from 'vitest/config';

/** These watch and hear the edit play, so nothing else may hold up the machine meanwhile. */
const REAL_TIME = [
  'tests/media/timeLine.test.ts',
  'tests/preview/onScreen.test.ts',
  'tests/preview/sound.test.ts',
];

export default defineConfig({
  test: {
    slowTestThreshold: 10_000,
    testTimeout: 30_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 10_000 } },
    projects: [
      {
        extends: true,
        test: {
          name: 'together',
          include: ['tests/**/*.test.ts'],
          exclude: REAL_TIME,
          // Many tests start a browser, which keeps several cores busy by itself.
          maxWorkers: '50%',
          // They hold each other up: only what fails again is a fault.
          retry: 1,
          sequence: { groupOrder: 0 },
        },
      },
      {
        extends: true,
        test: {
          name: 'alone',
          include: REAL_TIME,
          setupFiles: 'tests/support/idleMachine.ts',
          maxWorkers: 1,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
