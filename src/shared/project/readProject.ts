import { isRecord } from '../checks';
import { migrateProject } from '../migrations/migrateProject';
import { type MendedProject, mendProject } from './mend/mendProject';

export const NO_PROJECT = 'This file is damaged or not a Velloc project.';

/** A stored document as a project of today's format. Fails with a message for the user where it is none. */
export function readProject(raw: unknown): MendedProject {
  const stored = isRecord(raw) ? migrateProject(withWholeTexts(raw)) : {};
  if (![stored.assets, stored.tracks, stored.clips].every(Array.isArray)) {
    throw new Error(NO_PROJECT);
  }
  return mendProject(stored);
}

/** Half of a character of two parts can stand in JSON, but in no address and no file. */
function withWholeTexts<Value>(value: Value): Value {
  if (typeof value === 'string') return value.replace(/\p{Surrogate}/gu, '\uFFFD') as Value;
  if (typeof value === 'object' && value !== null) {
    const members = value as Record<string, unknown>;
    for (const [key, member] of Object.entries(members)) members[key] = withWholeTexts(member);
  }
  return value;
}
