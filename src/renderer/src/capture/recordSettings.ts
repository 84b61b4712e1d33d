/*
 * Holds the recording choices in memory as one object and mirrors it as JSON under a single
 * storage key. The first getter or setter to run reads the store, and later reads are answered
 * from memory. A change builds a new object and writes the whole of it back, so memory and store
 * move together.
 */
import { isRecord } from '#shared/checks';
import { type CaptureKind, SOURCE_ORDER } from '#shared/types/capture';
import { ports } from '../state/ports';

const KEY = 'sorvane.record';

export const ASSISTS = ['none', 'play', 'prompter'] as const;
/** What goes on while a take records. */
export type Assist = (typeof ASSISTS)[number];

export interface RecordSettings {
  readonly sources: Readonly<Record<CaptureKind, boolean>>;
  readonly assist: Assist;
  /** The text file that the prompter reads; null stands for the edit's captions. */
  readonly prompterPath: string | null;
}

let settings: RecordSettings | null = null;

function current(): RecordSettings {
  settings ??= readRecordSettings(ports.storage.getItem(KEY));
  return settings;
}

function change(changed: Partial<RecordSettings>): void {
  // The merge is shallow: a changed `sources` replaces the old one whole, which is why
  // `setRecordSource` spreads the current sources first.
  settings = { ...current(), ...changed };
  ports.storage.setItem(KEY, JSON.stringify(settings));
}

/** The stored text's settings; whatever it lacks or holds wrongly has its default. */
export function readRecordSettings(text: string | null): RecordSettings {
  const stored = parseRecord(text);
  const storedSources = isRecord(stored.sources) ? stored.sources : {};
  // Only a stored `false` turns a source off. A kind that is missing, or that holds something like
  // 0, counts as on.
  const isOn = (kind: CaptureKind) => storedSources[kind] !== false;
  return {
    sources: { screen: isOn('screen'), camera: isOn('camera'), voice: isOn('voice') },
    assist: ASSISTS.find((assist) => assist === stored.assist) ?? 'none',
    prompterPath: typeof stored.prompterPath === 'string' ? stored.prompterPath || null : null,
  };
}

function parseRecord(text: string | null): Readonly<Record<string, unknown>> {
  try {
    // With nothing stored, '{}' is parsed, so a first run and broken JSON both end in the
    // defaults.
    const value: unknown = JSON.parse(text ?? '{}');
    return isRecord(value) ? value : {};
  } catch {
    return {};
  }
}

export function isSourceOn(kind: CaptureKind): boolean {
  return current().sources[kind];
}

export function sourcesOn(): CaptureKind[] {
  // Filtering `SOURCE_ORDER` keeps that order, whatever the order in which sources were switched
  // on.
  return SOURCE_ORDER.filter(isSourceOn);
}

export function setRecordSource(kind: CaptureKind, isOn: boolean): void {
  change({ sources: { ...current().sources, [kind]: isOn } });
}

export function recordAssist(): Assist {
  return current().assist;
}

/** Answers whether that is a change. */
export function setRecordAssist(assist: Assist): boolean {
  if (assist === current().assist) return false;
  change({ assist });
  return true;
}

export function prompterPath(): string | null {
  return current().prompterPath;
}

export function setPrompterPath(path: string | null): void {
  change({ prompterPath: path });
}
