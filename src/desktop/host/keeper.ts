import { type ChildProcess, type ChildProcessByStdio, spawn } from 'node:child_process';
import { once } from 'node:events';
import type { Writable } from 'node:stream';

/** Hears of each process that runs ("+ id") and has ended ("- id"), and ends the others once nobody speaks any more. */
const SCRIPT = `
trap '' HUP INT TERM
while read -r sign id; do
  if [ "$sign" = + ]; then
    running="$running $id"
  else
    left=
    for one in $running; do [ "$one" = "$id" ] || left="$left $one"; done
    running=$left
  fi
done
for one in $running; do kill -KILL "$one"; done
`;

type Keeper = ChildProcessByStdio<Writable, null, null>;

let keeper: Keeper | null = null;

/**
 * However this program ends, the child ends with it, and when it leads a group of its own, all that it has started.
 * On Windows the system sees to that.
 */
export function endsWithUs(child: ChildProcess, { leadsGroup }: { leadsGroup: boolean }): void {
  if (process.platform === 'win32' || child.pid === undefined) return;
  keeper ??= startKeeper();
  const id = leadsGroup ? -child.pid : child.pid;
  keeper.stdin.write(`+ ${id}\n`);
  child.once('exit', () => keeper?.stdin.write(`- ${id}\n`));
}

/** For a thread that ends before the program: its keeper would be left as a dead process for as long as that runs. */
export async function dismissKeeper(): Promise<void> {
  const shell = keeper;
  keeper = null;
  if (!shell || shell.exitCode !== null || shell.signalCode !== null) return;
  shell.ref();
  shell.stdin.end();
  await once(shell, 'exit');
}

function startKeeper(): Keeper {
  const shell = spawn('/bin/sh', ['-c', SCRIPT], { detached: true, stdio: ['pipe', 'ignore', 'ignore'] });
  shell.unref();
  shell.on('error', (error) => console.error('Children may outlive this program:', error));
  // It may have been ended by hand.
  shell.stdin.on('error', () => {
    keeper = null;
  });
  return shell;
}
