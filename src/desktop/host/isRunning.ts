import { readdirSync, readlinkSync } from 'node:fs';
import { hostname } from 'node:os';
import { basename } from 'node:path';

/** Whether the run of this program that had a process id goes on. */
export function isRunning(processId: number): boolean {
  try {
    process.kill(processId, 0);
  } catch (error) {
    // Any other answer tells of a process, such as one of another account.
    if ((error as NodeJS.ErrnoException).code === 'ESRCH') return false;
  }
  return process.platform !== 'linux' || runsNode(processId);
}

/** After a restart of the machine most ids are soon in use again, and threads answer to theirs as well. */
function runsNode(processId: number): boolean {
  if (!readdirSync('/proc').includes(`${processId}`)) return false;
  try {
    // Some systems add a version to the name of Node.js, and to that of a program that was updated meanwhile "(deleted)".
    const name = basename(readlinkSync(`/proc/${processId}/exe`));
    return ['node', basename(process.execPath)].some((node) => name.startsWith(node));
  } catch (error) {
    // What has ended has none; of other accounts' programs the system doesn't tell.
    return (error as NodeJS.ErrnoException).code !== 'ENOENT';
  }
}

/** Where process ids are counted: each machine and each container sees none but its own. */
export function processCount(): string {
  try {
    return `${hostname()} ${readlinkSync('/proc/self/ns/pid')}`;
  } catch {
    return hostname();
  }
}
