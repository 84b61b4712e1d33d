// Reads the arguments of a tool call. Whatever is wrong with one fails with a text for the assistant.

import type { Clip } from '#shared/types/project';
import type { ProjectStore } from '../state/projectStore';

export type Args = Readonly<Record<string, unknown>>;

/** Days of edit, or hundreds of screens: what lies further out could neither be drawn nor stored. */
const FAR = 1_000_000;

export function numArg(args: Args, key: string): number | undefined {
  const value = args[key] ?? undefined;
  if (value === undefined) return undefined;
  if (typeof value !== 'number' || !Number.isFinite(value)) throw new Error(`${key} must be a number.`);
  if (Math.abs(value) > FAR) throw new Error(`${key} must be between ${-FAR} and ${FAR}.`);
  return value;
}

export function needNum(args: Args, key: string): number {
  return numArg(args, key) ?? missing(key);
}

/** An empty text counts as none. */
export function strArg(args: Args, key: string): string | undefined {
  const value = args[key] ?? undefined;
  if (value === undefined || typeof value === 'string') return value || undefined;
  throw new Error(`${key} must be a string.`);
}

export function needStr(args: Args, key: string): string {
  return strArg(args, key) ?? missing(key);
}

export function strList(args: Args, key: string): string[] {
  const value = args[key];
  if (Array.isArray(value) && value.every((one) => typeof one === 'string')) return value;
  throw new Error(`${key} must be a list of strings.`);
}

export function clipOrThrow({ project }: ProjectStore, clipId: string): Clip {
  const clip = project.clips.find(({ id }) => id === clipId);
  if (!clip) throw new Error(`No clip ${clipId}. get_project lists the clip ids.`);
  return clip;
}

function missing(key: string): never {
  throw new Error(`${key} is required.`);
}
