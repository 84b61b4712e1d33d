import { mkdirSync, rmSync, statSync, utimes } from 'node:fs';
import { dirname } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';

/** An owner touches its lock every second; one that was ended no longer does. */
const STALE_AFTER_MS = 5000;

/**
 * Runs the task while nobody else holds the lock, which is an empty folder.
 * @template T
 * @param {string} lock
 * @param {() => Promise<T>} task
 * @returns {Promise<T>}
 */
export async function alone(lock, task) {
  mkdirSync(dirname(lock), { recursive: true });
  for (let tries = 0; !take(lock); tries++) {
    if (tries === 0) console.log('Another start is still setting things up. Waiting for it ...');
    await sleep(200);
  }
  const pulse = setInterval(() => utimes(lock, new Date(), new Date(), () => {}), 1000);
  try {
    return await task();
  } finally {
    clearInterval(pulse);
    rmSync(lock, { recursive: true, force: true });
  }
}

/** @param {string} lock */
function take(lock) {
  try {
    mkdirSync(lock);
    return true;
  } catch (error) {
    if (/** @type {NodeJS.ErrnoException} */ (error).code !== 'EEXIST') throw error;
  }
  const touchedMs = statSync(lock, { throwIfNoEntry: false })?.mtimeMs ?? Date.now();
  if (Date.now() - touchedMs > STALE_AFTER_MS) rmSync(lock, { recursive: true, force: true });
  return false;
}
