import { cpus } from 'node:os';
import { setTimeout as wait } from 'node:timers/promises';
import { beforeEach } from 'vitest';

const LIMIT_MS = 10_000;
const LOOK_MS = 500;
const IDLE_SHARE = 0.5;

/** Others may be at work on the machine: a test that was held up by them tries again when they leave it room. */
beforeEach(async ({ task }) => {
  if (!task.result?.retryCount) return;
  const untilMs = performance.now() + LIMIT_MS;
  while ((await idleShare()) < IDLE_SHARE && performance.now() < untilMs);
});

async function idleShare(): Promise<number> {
  const before = coreTimes();
  await wait(LOOK_MS);
  const now = coreTimes();
  return (now.idle - before.idle) / (now.all - before.all);
}

/** Of all cores together, since the machine was started. */
function coreTimes(): { readonly idle: number; readonly all: number } {
  const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);
  const times = cpus().map((core) => core.times);
  return { idle: sum(times.map(({ idle }) => idle)), all: sum(times.flatMap((core) => Object.values(core))) };
}
