import type { ChildProcess } from 'node:child_process';
import { Socket } from 'node:net';
import { setImmediate, setTimeout } from 'node:timers/promises';

const LOOK_MS = 100;

/**
 * Shuts the pipes of a program that has ended once all that it wrote has been read. Something that it has started, such
 * as a plug-in's licence service, may have left its group and hold them for as long as the computer runs.
 */
export async function shutLeftPipes(child: ChildProcess): Promise<void> {
  const pipes = child.stdio.filter((pipe) => pipe instanceof Socket);
  const bytesRead = () => pipes.reduce((sum, pipe) => sum + pipe.bytesRead, 0);
  let before: number;
  do {
    before = bytesRead();
    await setTimeout(LOOK_MS);
    // After a busy moment timers come before what has been written meanwhile.
    await setImmediate();
    if (pipes.every((pipe) => pipe.closed)) return;
  } while (bytesRead() !== before || pipes.some((pipe) => pipe.readableLength > 0));
  for (const pipe of pipes) {
    // To its readers that is the usual end.
    if (!pipe.readableEnded) pipe.push(null);
    pipe.end();
  }
}
