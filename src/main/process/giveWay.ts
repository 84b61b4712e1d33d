import type { ChildProcess } from 'node:child_process';
import { writeFile } from 'node:fs/promises';
import { constants, setPriority } from 'node:os';
import { setTimeout } from 'node:timers/promises';

const PRIORITY = constants.priority.PRIORITY_BELOW_NORMAL;
/** Linux takes ten such changes a second from all programs together. */
const TRY_AGAIN_MS = 130;

/** Playing, and whatever else the user does, goes first. */
export function giveWay(child: ChildProcess): void {
  if (child.pid === undefined) return;
  try {
    setPriority(child.pid, PRIORITY);
  } catch {
    // It runs at the usual priority, or has ended already.
  }
  if (process.platform === 'linux') void lowerSession(child);
}

/**
 * Desktops on Linux share the processor evenly between sessions, and go by priorities only within each. Every program that
 * leads a group leads a session, too, and would get as much as the whole window.
 */
async function lowerSession(child: ChildProcess): Promise<void> {
  while (child.exitCode === null && child.signalCode === null) {
    try {
      await writeFile(`/proc/${child.pid}/autogroup`, String(PRIORITY), { flag: 'r+' });
      return;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EAGAIN') return;
      await setTimeout(TRY_AGAIN_MS, undefined, { ref: false });
    }
  }
}
