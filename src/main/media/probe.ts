import { NO_SRT_LINES, TEXT_IS_NO_MEDIA, UNKNOWN_CODEC } from '#shared/media/importFaults';
import type { MediaProbe } from '#shared/types/media';
import type { FfprobeStream } from '../ffmpeg/askFfprobe';
import { displaySize, isStill, parseFrameRate, pictureStream, soundStream } from '../ffmpeg/streams';
import { readHead } from '../files/fileHead';
import { runFfprobe } from '../standIns/readable';
import { readLength } from './length';
import { isOnItsSide, readTurn } from './photoTurn';

const DEFAULT_IMAGE_DURATION_SEC = 5;
/** FFprobe takes longer texts for films of an old terminal that types them. */
const TYPED_TEXT = 'tty';
const TEXT_HEAD_BYTES = 4096;

/** What a media file holds. Fails when it cannot be read, or when it is a movie or a sound of no length. */
export async function probeMedia(path: string): Promise<MediaProbe> {
  const answer = await runFfprobe(path).catch(async (error: Error) => {
    throw (await isText(path)) ? new Error(TEXT_IS_NO_MEDIA) : error;
  });
  if (answer.format?.format_name === TYPED_TEXT) throw new Error(TEXT_IS_NO_MEDIA);
  const streams = answer.streams ?? [];
  const picture = pictureStream(streams);
  if (isStill(answer)) {
    const still = { kind: 'image', durationSec: DEFAULT_IMAGE_DURATION_SEC, fps: null } as const;
    return { path, ...still, ...(await photoSize(path, picture)), hasVideo: true, hasAudio: false };
  }
  const sound = soundStream(streams);
  const main = picture ?? sound;
  if (main && !main.codec_name) throw new Error(UNKNOWN_CODEC);
  if (!main && streams.some(({ codec_type }) => codec_type === 'subtitle')) throw new Error(NO_SRT_LINES);
  const durationSec = await readLength(path, answer);
  if (durationSec <= 0) throw new Error(`${path} has no length.`);
  return {
    path,
    kind: !picture && sound ? 'audio' : 'video',
    durationSec,
    ...displaySize(picture),
    fps: parseFrameRate(picture?.avg_frame_rate ?? picture?.r_frame_rate),
    hasVideo: picture !== undefined,
    hasAudio: sound !== undefined,
  };
}

/** Media have zeros among their first bytes, and texts have none. */
async function isText(path: string): Promise<boolean> {
  const head = await readHead(path, TEXT_HEAD_BYTES).catch(() => null);
  return head !== null && head.length > 0 && !head.includes(0);
}

async function photoSize(path: string, picture: FfprobeStream | undefined) {
  const { width = null, height = null } = picture ?? {};
  return isOnItsSide(await readTurn(path)) ? { width: height, height: width } : { width, height };
}
