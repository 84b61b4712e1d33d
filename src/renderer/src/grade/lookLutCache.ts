// The looks of grades, each read from its file once in the life of the window. Their tables go straight to the worker
// that draws with them: here is only what came of reading them.

import type { CubeReading } from '#shared/grade/cubeLut';
import type { ColorGrade } from '#shared/types/grade';
import { ports } from '../state/ports';
import { takeLook } from './gradePainter';

export type LookLutEntry =
  | { readonly state: 'loading' }
  /** `reading` is another number after each reading of the file: tables with an older one in them are out of date. */
  | { readonly state: 'ok'; readonly reading: number }
  /** `why` is a clause that follows a colon. */
  | { readonly state: 'missing'; readonly why: string };

const entries = new Map<string, LookLutEntry>();
const newestReadings = new Map<string, number>();
const listeners: (() => void)[] = [];
let readings = 0;

/** What is known of a look's file. The first question has it read; one that is missing stays so until it is put. */
export function lookLut(path: string): LookLutEntry {
  const known = entries.get(path);
  if (known) return known;
  const loading: LookLutEntry = { state: 'loading' };
  entries.set(path, loading);
  void readLook(path);
  return loading;
}

/** Takes the text of a look for every track that uses its file. Answers once the text has been read. */
export async function putLookLut(path: string, text: string): Promise<LookLutEntry> {
  const reading = ++readings;
  newestReadings.set(path, reading);
  const result = await parseOffThread(text);
  if (newestReadings.get(path) !== reading) return lookLut(path);
  takeLook(path, result.ok ? result.lut : null);
  return store(path, result.ok ? { state: 'ok', reading } : { state: 'missing', why: result.why });
}

/** What a table of the grade has to be made anew for: another reading of its look, or the first. */
export function lookState({ look }: ColorGrade): string {
  if (!look) return 'none';
  const entry = lookLut(look.path);
  return entry.state === 'ok' ? `ok ${entry.reading}` : entry.state;
}

/** Calls back whenever something new is known of a look. */
export function onLookLutsChanged(listener: () => void): void {
  listeners.push(listener);
}

async function readLook(path: string): Promise<void> {
  const text = await ports.main.gradeReadLut(path).catch(() => null);
  if (newestReadings.has(path)) return;
  if (text === null) store(path, { state: 'missing', why: 'the file is not there any more' });
  else await putLookLut(path, text);
}

function store(path: string, entry: LookLutEntry): LookLutEntry {
  entries.set(path, entry);
  for (const listener of listeners) listener();
  return entry;
}

/** The largest files take seconds to read. */
function parseOffThread(text: string): Promise<CubeReading> {
  const worker = new Worker(new URL('./worker/lookReader.ts', import.meta.url), { type: 'module' });
  const answer = new Promise<CubeReading>((resolve) => {
    worker.onmessage = ({ data }: MessageEvent<CubeReading>) => resolve(data);
    worker.onerror = ({ message: why }) => resolve({ ok: false, why });
  });
  worker.postMessage(text);
  return answer.finally(() => worker.terminate());
}
