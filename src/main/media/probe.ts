import { extname } from 'node:path';
import type { MediaProbe } from '#shared/types/media';
import { type FfprobeAnswer, type FfprobeStream, runFfprobe } from '../ffmpeg/runFfprobe';
import { measureEndSec, readPhotoTurn } from './measure';
import { displaySize, parseFrameRate, pictureStream, secondsIn, soundStream } from './streams';

const IMAGE_EXTENSIONS = ['.png', '.jpg', '.jpeg', '.webp', '.gif', '.bmp'];
const DEFAULT_IMAGE_DURATION_SEC = 5;

/** What a media file holds. Fails when it cannot be read, or when it is a movie or a sound of no length. */
export async function probeMedia(path: string): Promise<MediaProbe> {
  const answer = await runFfprobe(path);
  const streams = answer.streams ?? [];
  const isStill = IMAGE_EXTENSIONS.includes(extname(path).toLowerCase());
  const picture = isStill ? streams.find((stream) => stream.codec_type === 'video') : pictureStream(streams);
  const sound = soundStream(streams);
  const kind = isStill ? 'image' : !picture && sound ? 'audio' : 'video';
  return {
    path,
    kind,
    durationSec: isStill ? DEFAULT_IMAGE_DURATION_SEC : await durationSec(path, answer),
    ...(isStill ? await photoSize(path, picture) : displaySize(picture)),
    fps: isStill ? null : parseFrameRate(picture?.avg_frame_rate ?? picture?.r_frame_rate),
    hasVideo: picture !== undefined,
    hasAudio: sound !== undefined,
  };
}

/** Recorders that cannot go back to the file's start leave it without a length. */
async function durationSec(path: string, { format, streams = [] }: FfprobeAnswer): Promise<number> {
  const stored =
    secondsIn(format?.duration) || Math.max(0, ...streams.map((stream) => secondsIn(stream.duration)));
  const found = stored || (await measureEndSec(path)) - secondsIn(format?.start_time);
  if (found > 0) return found;
  throw new Error(`${path} has no length.`);
}

/** Cameras store a photo as the sensor saw it and note how it is turned, which players and FFmpeg follow. */
async function photoSize(path: string, picture: FfprobeStream | undefined) {
  const { width = null, height = null } = picture ?? {};
  const isOnItsSide = picture?.codec_name === 'mjpeg' && (await readPhotoTurn(path)) % 180 !== 0;
  return isOnItsSide ? { width: height, height: width } : { width, height };
}
