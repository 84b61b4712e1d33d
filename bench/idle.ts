import { readdirSync, readFileSync } from 'node:fs';
import { setTimeout as delay } from 'node:timers/promises';
import { startProgram } from '../tests/support/program';
import { startBareBrowser } from './bareBrowser';
import type { Subject } from './row';

/** Until the browser has cleared up after the start. */
const SETTLE_MS = 60_000;
const MEASURED_MS = 12_000;

/** What an open window that nobody touches costs, beside one with an empty page. */
export const idle: Subject = async () => {
  const what = 'an idle window, of one core';
  if (process.platform !== 'linux') return [{ what, figure: 'only told on Linux', bar: '', best: '' }];
  await using program = await startProgram();
  await using empty = await startBareBrowser(program, '<!doctype html>');
  await delay(SETTLE_MS);
  const shares = await Promise.all([program, empty].map((one) => shareOfCore(Number(one.process.pid))));
  const [figure = Number.NaN, best = Number.NaN] = shares;
  return [{ what, figure: percent(figure), bar: percent(best + 0.1), best: percent(best) }];
};

function percent(value: number): string {
  return `${value.toFixed(1)} %`;
}

/** In percent, by a process and all that it has started. */
async function shareOfCore(processId: number): Promise<number> {
  const before = runTimes(processId);
  const startMs = performance.now();
  await delay(MEASURED_MS);
  const spentNs = [...runTimes(processId)].reduce(
    (sum, [thread, ns]) => sum + ns - (before.get(thread) ?? 0),
    0,
  );
  return spentNs / 1e4 / (performance.now() - startMs);
}

/** Nanoseconds on a core, by thread. */
function runTimes(processId: number): Map<string, number> {
  const threads = readdirSync(`/proc/${processId}/task`).map((id) => `/proc/${processId}/task/${id}`);
  const times = threads.map((thread): [string, number] => [
    thread,
    Number(read(`${thread}/schedstat`).split(' ')[0]),
  ]);
  const children = threads.flatMap((thread) => read(`${thread}/children`).split(' ').filter(Boolean));
  return new Map([...times, ...children.flatMap((child) => [...runTimes(Number(child))])]);
}

/** Empty when the thread has ended meanwhile. */
function read(path: string): string {
  try {
    return readFileSync(path, 'utf8');
  } catch {
    return '';
  }
}
