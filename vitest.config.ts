import { readFileSync } from 'node:fs';
import { availableParallelism, totalmem } from 'node:os';
import { defineConfig } from 'vitest/config';

/** These watch and hear the edit play, so nothing else may hold up the machine meanwhile. */
const REAL_TIME = [
  'tests/media/timeLine.test.ts',
  'tests/preview/onScreen.test.ts',
  'tests/preview/sound.test.ts',
];

/** What some test files need beyond the program itself. They name it by a line "@module-tag". */
const NEEDS = {
  compiler: 'CMake and a C++ compiler',
  hostCompiler: 'a C++ compiler and the headers of X11',
  hiddenScreen: 'Xvfb',
};
/** `npm test` has tried to install them. */
const without = process.env.VELLOC_TESTS_WITHOUT?.split(',') ?? [];

export default defineConfig({
  test: {
    globalSetup: ['./tests/support/lastBuild.ts', './tests/support/ownFolders.ts'],
    reporters: ['default', './tests/support/endReport.ts'],
    tags: Object.entries(NEEDS).map(([name, what]) => ({
      name,
      description: `It needs ${what}, which can't be had here.`,
      skip: without.includes(name),
    })),
    slowTestThreshold: 10_000,
    // A busy machine takes its time. What hangs is found all the same.
    testTimeout: 300_000,
    hookTimeout: 300_000,
    expect: { poll: { timeout: 30_000 } },
    maxWorkers: workers(),
    projects: [
      {
        extends: true,
        test: {
          name: 'together',
          include: ['tests/**/*.test.ts'],
          exclude: REAL_TIME,
          // What the command line asks for, or else the number above.
          maxWorkers: 0,
          sequence: { groupOrder: 0 },
        },
      },
      {
        extends: true,
        test: {
          name: 'alone',
          include: REAL_TIME,
          maxWorkers: 1,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});

/** Many tests start a browser, which by itself keeps several cores busy and takes up to a gigabyte. */
function workers(): number {
  const memory = Math.min(totalmem(), process.constrainedMemory() || Infinity);
  return Math.max(1, Math.floor(Math.min(cores() / 2, memory / 1e9)));
}

/** A container may get far less of the processor than its machine has, which Node.js 20 doesn't see. */
function cores(): number {
  try {
    const [time = NaN, ofTime = 1] = readFileSync('/sys/fs/cgroup/cpu.max', 'utf8').split(' ').map(Number);
    return Math.min(availableParallelism(), time / ofTime || Infinity);
  } catch {
    return availableParallelism();
  }
}
