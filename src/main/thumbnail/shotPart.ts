import { mediaInput } from '../ffmpeg/mediaInput';
import { getFfmpegPath } from '../ffmpeg/programs';
import { runProgram } from '../process/runProgram';
import { findReadable } from '../standIns/readable';

/** The model needs no more pixels than this on the longer side. */
const LONG_SIDE = 1600;
const SMALLER = `scale='if(gt(iw,ih),min(${LONG_SIDE},iw),-1)':'if(gt(iw,ih),-1,min(${LONG_SIDE},ih))':flags=lanczos`;

/** On FFmpeg's own scale, what other programs call 90 of 100. */
const JPEG_QUALITY = 3;

/** A screenshot as JPEG in base64. */
export async function readShot(path: string, signal: AbortSignal): Promise<string> {
  const unreadable = new Error(`Could not read the picture ${path}.`);
  const { readPath } = await findReadable(path).catch(() => {
    throw unreadable;
  });
  const pieces: Buffer[] = [];
  const args = [
    ...['-v', 'error', ...mediaInput(readPath), '-frames:v', '1', '-vf', SMALLER],
    ...['-c:v', 'mjpeg', '-q:v', String(JPEG_QUALITY), '-f', 'image2pipe', 'pipe:1'],
  ];
  const { exitCode } = await runProgram(getFfmpegPath(), args, {
    signal,
    onOutput: (piece) => void pieces.push(piece),
  });
  if (exitCode !== 0 || pieces.length === 0) throw unreadable;
  return Buffer.concat(pieces).toString('base64');
}
