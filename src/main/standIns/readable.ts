import { readProfile } from '../colors/photoProfile';
import type { FfprobeAnswer } from '../ffmpeg/runFfprobe';
import { readHead } from '../media/fileHead';
import { pictureStream, soundStream } from '../media/streams';
import { animatedWebpAsPng } from './animatedWebp';
import { heicAsPng } from './heic';
import { joinedOggAsOne } from './joinedOgg';
import { copyWithoutTrack, withUnpackedSpeech } from './soundTracks';
import { refuseUnreadTiff } from './unreadTiff';

/** Enough to tell what a file is. */
const HEAD_BYTES = 64 * 1024;
/** FFprobe gives up on all of a file when the description of one of its tracks is damaged. */
const DAMAGED_TRACK = /Could not open codec for input stream (\d+)/;

type Read = (path: string) => Promise<FfprobeAnswer>;

/** What `read` says of a file, or of the copy that stands in for one which FFmpeg doesn't read right. */
export async function describeReadable(path: string, read: Read): Promise<FfprobeAnswer> {
  const head = await readHead(path, HEAD_BYTES);
  // Fails where it would fill the memory as soon as FFmpeg decodes the picture.
  if (head.toString('latin1', 1, 4) === 'PNG') await readProfile(path);
  await refuseUnreadTiff(path, head);
  for (const makeReadable of [heicAsPng, animatedWebpAsPng, joinedOggAsOne]) {
    const copy = await makeReadable(path, head);
    if (copy !== null) return await read(copy);
  }
  const withoutTrack = async (track: number) => {
    const rest = await describeReadable(await copyWithoutTrack(path, track), read);
    return { ...rest, lacksTrack: true };
  };
  const answer = await read(path).catch(async (error: Error) => {
    const damaged = DAMAGED_TRACK.exec(error.message)?.[1];
    if (damaged === undefined) throw error;
    return await withoutTrack(Number(damaged));
  });
  const { streams = [] } = answer;
  const used = [pictureStream(streams), soundStream(streams)].filter((stream) => stream !== undefined);
  const unknown = used.find(({ codec_name }) => !codec_name);
  if (unknown?.index !== undefined && used.length > 1) return await withoutTrack(unknown.index);
  const copy = await withUnpackedSpeech(path, answer);
  return copy === null ? answer : await read(copy);
}
