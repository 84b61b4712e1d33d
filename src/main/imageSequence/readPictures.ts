import { fileNameOf } from '#shared/paths';
import { runFfmpegPass } from '../ffmpeg/runFfmpegPass';
import { probeMedia } from '../media/probe';
import { findReadable } from '../standIns/readable';
import { pictureStream } from './pictureStream';
import { readableArgs, type SequencePictures } from './sequenceArgs';

/** Fails when the first picture cannot be read. */
export async function describePictures([first = '']: readonly string[]): Promise<SequencePictures> {
  const [{ width, height }, { readPath, streams = [] }] = await Promise.all([
    probeMedia(first),
    findReadable(first),
  ]).catch(() => {
    throw unreadable(first);
  });
  const codec = streams[0]?.codec_name;
  // Pictures that only a copy makes readable are none for a sequence.
  if (width && height && codec && readPath === first) return { width, height, codec };
  throw unreadable(first);
}

/** Answers an error that names the first picture that cannot be read. */
export async function whatIsUnreadable(
  files: readonly string[],
  { codec }: SequencePictures,
  signal: AbortSignal,
): Promise<Error> {
  let lines = '';
  await runFfmpegPass(readableArgs(codec), {
    inputs: [pictureStream(files)],
    onOutput: (piece) => {
      lines += piece;
    },
    signal,
  });
  const readable = new Set([...lines.matchAll(/^0, *(\d+)/gm)].map(([, number]) => Number(number)));
  return unreadable(files.find((_file, number) => !readable.has(number)) ?? 'One of the pictures');
}

function unreadable(path: string): Error {
  return new Error(`${fileNameOf(path)} cannot be read.`);
}
