/*
 * Keeps the image sequence dialog's last settings as one JSON record in storage. Each field is
 * checked by itself on reading, so a bad one falls back alone, and unreadable JSON gives the
 * defaults for all.
 */
import { isRecord } from '#shared/checks';
import { fpsProblem } from '#shared/imageSequence/sequenceRules';
import { SEQUENCE_FPS_DEFAULT } from '#shared/types/sequence';
import { ports } from '../../state/ports';

const KEY = 'sorvane.imageSequence';

/** What the dialog was last told. */
export interface SequenceMemory {
  readonly fps: number;
  readonly folder: string;
  readonly addToProject: boolean;
}

export function loadSequenceMemory(): SequenceMemory {
  const { fps, folder, addToProject } = stored();
  // Only a stored `false` turns adding off; a missing or odd value counts as yes.
  return {
    fps: typeof fps === 'number' && fpsProblem(fps) === '' ? fps : SEQUENCE_FPS_DEFAULT,
    folder: typeof folder === 'string' ? folder : '',
    addToProject: addToProject !== false,
  };
}

export function saveSequenceMemory(memory: SequenceMemory): void {
  ports.storage.setItem(KEY, JSON.stringify(memory));
}

function stored(): Record<string, unknown> {
  try {
    const value: unknown = JSON.parse(ports.storage.getItem(KEY) ?? '');
    return isRecord(value) ? value : {};
  } catch {
    return {};
  }
}
