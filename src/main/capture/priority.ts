import { constants } from 'node:os';
import type { ProgramProcess } from '#desktop/host/types';
import { setProgramPriority } from '../process/priority';

/** Recordings go before other programs. Answers a line for the take's log; on Linux only root may raise it. */
export async function setTakePriority(
  processes: readonly ProgramProcess[],
  isTaking: boolean,
): Promise<string> {
  const { PRIORITY_ABOVE_NORMAL, PRIORITY_NORMAL } = constants.priority;
  const took: string[] = [];
  const refused: string[] = [];
  for (const { id, type } of processes) {
    try {
      await setProgramPriority(id, isTaking ? PRIORITY_ABOVE_NORMAL : PRIORITY_NORMAL);
      took.push(type);
    } catch {
      refused.push(type);
    }
  }
  const result = `priority ${isTaking ? 'above normal' : 'normal'}: ${took.join(', ') || 'none'}`;
  return refused.length > 0 ? `${result}; refused: ${refused.join(', ')}` : result;
}
