import { readProfile } from '../colors/photoProfile';
import type { FfprobeAnswer, ReadableFile } from '../ffmpeg/runFfprobe';
import { readHead } from '../media/fileHead';
import { usedStreams } from '../media/streams';
import { animatedWebpAsPng } from './animatedWebp';
import { heicAsPng } from './heic';
import { joinedOgg } from './joinedOgg';
import { copyWithoutTrack, readWithoutTrack, withUnpackedSpeech } from './soundTracks';
import { refuseUnreadTiff } from './unreadTiff';

/** Enough to tell what a file is. */
const HEAD_BYTES = 64 * 1024;
/** FFprobe gives up on all of a file when the description of one of its tracks is damaged. */
const DAMAGED_TRACK = /Could not open codec for input stream (\d+)/;

export type Read = (path: string) => Promise<FfprobeAnswer>;

export interface Look {
  /** What the file holds. */
  readonly answer: FfprobeAnswer;
  /** Has the copy made that stands in for a file which FFmpeg doesn't read right. */
  readonly makeReadable: () => Promise<ReadableFile>;
}

/**
 * Looks at a file, which `read` does where FFmpeg reads it right. Photos and the films of old phones, which are small, get
 * their copies at once.
 */
export async function lookAt(path: string, read: Read): Promise<Look> {
  const head = await readHead(path, HEAD_BYTES);
  // Fails where it would fill the memory as soon as FFmpeg decodes the picture.
  if (head.toString('latin1', 1, 4) === 'PNG') await readProfile(path);
  await refuseUnreadTiff(path, head);

  const withCopy = (answer: FfprobeAnswer, makeCopy: () => Promise<string>): Look => ({
    answer,
    makeReadable: async () => {
      const copy = await lookAt(await makeCopy(), read);
      return { ...(await copy.makeReadable()), lacksTrack: answer.lacksTrack };
    },
  });
  const withoutTrack = async (track: number) => {
    const rest = await readWithoutTrack(path, track, async (end) => (await lookAt(end, read)).answer);
    return withCopy(rest, () => copyWithoutTrack(path, track));
  };

  const photo = (await heicAsPng(path, head)) ?? (await animatedWebpAsPng(path, head));
  if (photo !== null) return asItIs(await read(photo), photo);
  const joined = await joinedOgg(path, head, read);
  if (joined) return withCopy(joined.answer, joined.makeCopy);
  let answer: FfprobeAnswer;
  try {
    answer = await read(path);
  } catch (error) {
    const damaged = DAMAGED_TRACK.exec((error as Error).message)?.[1];
    if (damaged === undefined) throw error;
    return await withoutTrack(Number(damaged));
  }
  const used = usedStreams(answer);
  const unknown = used.find(({ codec_name }) => !codec_name);
  if (unknown?.index !== undefined && used.length > 1) return await withoutTrack(unknown.index);
  const unpacked = await withUnpackedSpeech(path, answer);
  return unpacked === null ? asItIs(answer, path) : asItIs(await read(unpacked), unpacked);
}

function asItIs(answer: FfprobeAnswer, readPath: string): Look {
  return { answer, makeReadable: async () => ({ ...answer, readPath }) };
}
