import { readProfile } from '../colors/photoProfile';
import { askedOnce } from '../ffmpeg/askedOnce';
import { askFfprobe, type FfprobeAnswer } from '../ffmpeg/askFfprobe';
import { usedStreams } from '../ffmpeg/streams';
import { readHead } from '../files/fileHead';
import { animatedWebpAsPng } from './animatedWebp';
import { heicAsPng } from './heic';
import { joinedOgg } from './joinedOgg';
import { copyWithoutTrack, readWithoutTrack, withUnpackedSpeech } from './soundTracks';
import { refuseUnreadTiff } from './unreadTiff';

/** Enough to tell what a file is. */
const HEAD_BYTES = 64 * 1024;
/** FFprobe gives up on all of a file when the description of one of its tracks is damaged. */
const DAMAGED_TRACK = /Could not open codec for input stream (\d+)/;

/** What FFmpeg reads of a file, and what it holds. */
export interface ReadableFile extends FfprobeAnswer {
  /** The file, or a copy that stands in for one which FFmpeg doesn't read right. */
  readonly readPath: string;
}

interface Look {
  /** What the file holds. */
  readonly answer: FfprobeAnswer;
  /** Has the copy made that stands in for a file which FFmpeg doesn't read right. */
  readonly makeReadable: () => Promise<ReadableFile>;
}

const look = askedOnce(lookAt);

/** What a file holds. Whoever has FFmpeg read it asks `findReadable`. */
export async function runFfprobe(path: string): Promise<FfprobeAnswer> {
  return (await look(path)).answer;
}

/** What FFmpeg has to read for a file: the copy of one that needs it is made here, which may take long. */
export const findReadable = askedOnce(async (path) => (await look(path)).makeReadable());

/** Photos and the films of old phones, which are small, get their copies at once. */
async function lookAt(path: string): Promise<Look> {
  const head = await readHead(path, HEAD_BYTES);
  // Fails where it would fill the memory as soon as FFmpeg decodes the picture.
  if (head.toString('latin1', 1, 4) === 'PNG') await readProfile(path);
  await refuseUnreadTiff(path, head);

  const withCopy = (answer: FfprobeAnswer, makeCopy: () => Promise<string>): Look => ({
    answer,
    makeReadable: async () => {
      const copy = await lookAt(await makeCopy());
      return { ...(await copy.makeReadable()), lacksTrack: answer.lacksTrack };
    },
  });
  const withoutTrack = async (track: number) => {
    const rest = await readWithoutTrack(path, track, async (end) => (await lookAt(end)).answer);
    return withCopy(rest, () => copyWithoutTrack(path, track));
  };

  const photo = (await heicAsPng(path, head)) ?? (await animatedWebpAsPng(path, head));
  if (photo !== null) return asItIs(await askFfprobe(photo), photo);
  const joined = await joinedOgg(path, head);
  if (joined) return withCopy(joined.answer, joined.makeCopy);
  let answer: FfprobeAnswer;
  try {
    answer = await askFfprobe(path);
  } catch (error) {
    const damaged = DAMAGED_TRACK.exec((error as Error).message)?.[1];
    if (damaged === undefined) throw error;
    return await withoutTrack(Number(damaged));
  }
  const used = usedStreams(answer);
  const unknown = used.find(({ codec_name }) => !codec_name);
  if (unknown?.index !== undefined && used.length > 1) return await withoutTrack(unknown.index);
  const unpacked = await withUnpackedSpeech(path, answer);
  return unpacked === null ? asItIs(answer, path) : asItIs(await askFfprobe(unpacked), unpacked);
}

function asItIs(answer: FfprobeAnswer, readPath: string): Look {
  return { answer, makeReadable: async () => ({ ...answer, readPath }) };
}
