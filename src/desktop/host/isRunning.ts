import { readdirSync, readlinkSync } from 'node:fs';
import { basename } from 'node:path';

/** Whether the run of this program that had a process id goes on. */
export function isRunning(processId: number): boolean {
  try {
    process.kill(processId, 0);
  } catch {
    // Gone, or somebody else's by now.
    return false;
  }
  return process.platform !== 'linux' || runsNode(processId);
}

/** After a restart of the machine most ids are soon in use again, and threads answer to theirs as well. */
function runsNode(processId: number): boolean {
  if (!readdirSync('/proc').includes(`${processId}`)) return false;
  try {
    // Behind the name of a program that was updated meanwhile stands "(deleted)".
    return basename(readlinkSync(`/proc/${processId}/exe`)).startsWith(basename(process.execPath));
  } catch {
    return false;
  }
}
