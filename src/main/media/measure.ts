import { mediaInput } from '../ffmpeg/mediaInput';
import { getFfprobePath } from '../ffmpeg/programs';
import { runProgram } from '../process/runProgram';

// What FFprobe tells only when it reads on behind a file's head.

/** The moment at which the last packets end, for files that store no length; 0 when they have no times. */
export async function measureEndSec(path: string): Promise<number> {
  const packets = await readEnd(['-show_entries', 'packet=pts_time,duration_time', '-of', 'csv=p=0', path]);
  const ends = packets.map((packet) => {
    const [startSec = 0, lengthSec = 0] = packet.split(',').map(Number.parseFloat);
    return startSec + (lengthSec || 0);
  });
  return Math.max(0, ...ends.filter(Number.isFinite));
}

/** The degrees by which a photo is turned for showing. */
export async function readPhotoTurn(path: string): Promise<number> {
  const entries = ['-show_entries', 'frame_side_data=rotation', '-read_intervals', '%+#1'];
  const [turn] = await readEnd([...entries, '-of', 'csv=p=0', ...mediaInput(path)]);
  return Number.parseFloat(turn ?? '') || 0;
}

/** Two streams lie side by side in a file: the end of either is among its last lines. */
async function readEnd(args: readonly string[]): Promise<string[]> {
  let kept = '';
  const { exitCode } = await runProgram(getFfprobePath(), ['-v', 'error', ...args], {
    urgency: 'soon',
    onOutput: (piece) => {
      kept = (kept + piece).slice(-8000);
    },
  });
  return exitCode === 0 ? kept.trim().split('\n') : [];
}
