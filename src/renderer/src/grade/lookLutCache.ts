// The looks of grades, each read from its file when it is first needed and when the file has changed. Their tables go
// straight to the worker that draws with them: here is only what came of reading them.

import { Thread } from '#desktop/page/threads/thread';
import type { CubeReading } from '#shared/grade/cubeLut';
import { fileNameOf } from '#shared/paths';
import type { ColorGrade } from '#shared/types/grade';
import { ports } from '../state/ports';
import { takeLook } from './gradePainter';
import type { LookReaderJobs } from './worker/lookReader';

export type LookLutEntry =
  | { readonly state: 'loading' }
  /** `reading` is another number after each reading of the file: tables with an older one in them are out of date. */
  | { readonly state: 'ok'; readonly reading: number }
  /** `why` is a clause that follows a colon. */
  | { readonly state: 'missing'; readonly why: string };

const entries = new Map<string, LookLutEntry>();
const newestReadings = new Map<string, number>();
/** What each file was when it was last looked at. */
const marks = new Map<string, string | null>();
const listeners: (() => void)[] = [];
let readings = 0;

/** What is known of a look's file. The first question has it read. */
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

/** Reads the looks anew whose files have changed, are gone or have come back. */
export async function followLooks(): Promise<void> {
  await Promise.all([...entries.keys()].map(async (path) => (await hasChanged(path)) && readLook(path)));
}

async function hasChanged(path: string): Promise<boolean> {
  const before = marks.get(path);
  const now = await ports.main.mediaNow(path, before ?? null).catch(() => null);
  if (now) marks.set(path, now.mark);
  return now !== null && before !== undefined && now.mark !== before;
}

async function readLook(path: string): Promise<void> {
  const newest = newestReadings.get(path);
  const text = await ports.main.gradeReadLut(path).catch(() => null);
  if (newestReadings.get(path) !== newest) return;
  if (text !== null) {
    await putLookLut(path, text);
    return;
  }
  const why = 'the file is not there any more';
  store(path, { state: 'missing', why });
  // Its pictures look different now, which nothing else on screen explains.
  ports.feedback.news(
    `Look ${fileNameOf(path)}: ${why}. Its track is shown without it; Load Look picks the file again.`,
  );
}

function store(path: string, entry: LookLutEntry): LookLutEntry {
  entries.set(path, entry);
  if (!marks.has(path)) void hasChanged(path);
  for (const listener of listeners) listener();
  return entry;
}

/** The largest files take seconds to read. */
function parseOffThread(text: string): Promise<CubeReading> {
  const thread = new Thread<LookReaderJobs>(
    () => new Worker(new URL('./worker/lookReader.ts', import.meta.url), { type: 'module' }),
  );
  return thread
    .ask('read', text)
    .catch(({ message: why }: Error): CubeReading => ({ ok: false, why }))
    .finally(() => thread.end());
}
