import { readdirSync } from 'node:fs';
import { readFile, writeFile } from 'node:fs/promises';
import { getPriority, setPriority } from 'node:os';
import { setTimeout } from 'node:timers/promises';

/** Linux takes ten such changes a second from all programs together. */
const TRY_AGAIN_MS = 130;

/** Has a program go before others or after them. Fails where that isn't allowed, or when it has ended. */
export async function setProgramPriority(id: number, priority: number): Promise<void> {
  const before = getPriority(id);
  setPriority(id, priority);
  if (process.platform !== 'linux') return;
  setThreadPriorities(id, before, priority);
  await setSessionPriority(id, priority);
}

/** On Linux every thread has a priority of its own. Those with another one than their process keep it. */
function setThreadPriorities(id: number, before: number, priority: number): void {
  for (const thread of readdirSync(`/proc/${id}/task`).map(Number)) {
    try {
      if (getPriority(thread) === before) setPriority(thread, priority);
    } catch {
      // It has ended.
    }
  }
}

/**
 * Desktops on Linux share the processor evenly between sessions, and go by priorities only within each. Our browsers, and
 * every program that leads a group, lead a session, too.
 */
async function setSessionPriority(id: number, priority: number): Promise<void> {
  const path = `/proc/${id}/autogroup`;
  for (;;) {
    try {
      // Another process of the session may have come first.
      if ((await readFile(path, 'utf8')).endsWith(` nice ${priority}\n`)) return;
      await writeFile(path, String(priority), { flag: 'r+' });
      return;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EAGAIN') return;
      await setTimeout(TRY_AGAIN_MS, undefined, { ref: false });
    }
  }
}
