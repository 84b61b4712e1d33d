import { readdirSync } from 'node:fs';
import { constants, getPriority, setPriority } from 'node:os';
import type { ProgramProcess } from '#desktop/host/types';

/** Recordings go before other programs. Answers a line for the take's log; on Linux only root may raise it. */
export function setTakePriority(processes: readonly ProgramProcess[], isTaking: boolean): string {
  const { PRIORITY_ABOVE_NORMAL, PRIORITY_NORMAL } = constants.priority;
  const took: string[] = [];
  const refused: string[] = [];
  for (const { id, type } of processes) {
    try {
      setProcessPriority(id, isTaking ? PRIORITY_ABOVE_NORMAL : PRIORITY_NORMAL);
      took.push(type);
    } catch {
      refused.push(type);
    }
  }
  const result = `priority ${isTaking ? 'above normal' : 'normal'}: ${took.join(', ') || 'none'}`;
  return refused.length > 0 ? `${result}; refused: ${refused.join(', ')}` : result;
}

/** On Linux every thread has a priority of its own. Those with another one than their process keep it. */
function setProcessPriority(id: number, priority: number): void {
  const before = getPriority(id);
  setPriority(id, priority);
  if (process.platform !== 'linux') return;
  for (const thread of readdirSync(`/proc/${id}/task`).map(Number)) {
    try {
      if (getPriority(thread) === before) setPriority(thread, priority);
    } catch {
      // It has ended.
    }
  }
}
