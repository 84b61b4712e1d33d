import { cpus } from 'node:os';
import { setTimeout as wait } from 'node:timers/promises';
import { beforeEach } from 'vitest';

const LIMIT_MS = 10_000;
const LOOK_MS = 500;
const IDLE_SHARE = 0.5;
const TRIES_AGAIN = 3;

let before = coreTimes();
let isLastTry = false;

/**
 * For tests that watch or hear the edit play. Others may be at work on the machine: a test that fails while they are
 * tries again when they leave it room. One that fails with room to spare has found a fault.
 */
export const REAL_TIME = {
  retry: { count: TRIES_AGAIN, condition: () => !hasRoom() },
};

/** Whether this is a test's last try, and others have left it no room in any. Its bar may be wider then. */
export function neverHadRoom(): boolean {
  return isLastTry && !hasRoom();
}

function hasRoom(): boolean {
  return idleShareSince(before) >= IDLE_SHARE;
}

beforeEach(async ({ task }) => {
  const untilMs = performance.now() + LIMIT_MS;
  while (task.result?.retryCount && performance.now() < untilMs) {
    const start = coreTimes();
    await wait(LOOK_MS);
    if (idleShareSince(start) >= IDLE_SHARE) break;
  }
  before = coreTimes();
  isLastTry = task.result?.retryCount === TRIES_AGAIN;
});

interface CoreTimes {
  readonly idle: number;
  readonly all: number;
}

function idleShareSince(start: CoreTimes): number {
  const now = coreTimes();
  return (now.idle - start.idle) / (now.all - start.all);
}

/** The times of all cores together, since the machine was started. */
function coreTimes(): CoreTimes {
  const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);
  const times = cpus().map((core) => core.times);
  return { idle: sum(times.map(({ idle }) => idle)), all: sum(times.flatMap((core) => Object.values(core))) };
}
