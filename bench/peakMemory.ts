import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

const LOOK_EVERY_MS = 1000;

/** The most memory that a process's FFmpegs hold together while the work goes on, in MB. */
export async function peakMemory(work: () => Promise<unknown>, processId = process.pid): Promise<number> {
  let peakKb = 0;
  const look = async () => {
    const { stdout } = await promisify(execFile)('ps', ['-A', '-o', 'ppid=,rss=,comm=']);
    const running = [...stdout.matchAll(/^\s*(\d+)\s+(\d+)\s.*ffmpeg/gm)];
    const own = running.filter(([, ppid]) => Number(ppid) === processId);
    peakKb = Math.max(
      peakKb,
      own.reduce((sum, [, , kb]) => sum + Number(kb), 0),
    );
  };
  const timer = setInterval(() => void look(), LOOK_EVERY_MS);
  try {
    await work();
  } finally {
    clearInterval(timer);
  }
  return peakKb / 1024;
}
