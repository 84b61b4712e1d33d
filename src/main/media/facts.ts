import type { MediaFacts, TimeFault } from '#shared/media/playability';
import type { FileClock } from '#shared/types/media';
import type { FfprobeStream } from '../ffmpeg/askFfprobe';
import { isStill, pictureStream, secondsIn, soundStream } from '../ffmpeg/streams';
import { noteFiles } from '../files/replaced';
import { findReadable, type ReadableFile } from '../standIns/readable';
import { pixelFormat } from './alpha';
import { storedLength } from './length';
import { measureSound, measureTimes } from './measure';
import { clockOf } from './movieInput';

export interface FileFacts {
  /** What decides how the file plays. */
  facts: MediaFacts;
  movie: FfprobeStream | undefined;
  /** What FFmpeg reads of it. */
  readPath: string;
  clock?: FileClock;
  /** The clock for whoever reads the file's sound alone. */
  soundClock?: FileClock;
  /** As far as it is stored. */
  durationSec: number;
  /** Fails if the path leads to another file by now. */
  requireSame: () => Promise<void>;
}

/** The player counts from 0 even when a file begins later. Less than this nobody sees or hears. */
const LATE_START_SEC = 0.02;
/** Shorter gaps in the sound come from the clocks of recorders. */
const SOUND_GAP_SEC = 0.1;
const AAC_PACKET_SAMPLES = 1024;

export async function factsOf(path: string): Promise<FileFacts> {
  const requireSame = await noteFiles([path]);
  const answer = await findReadable(path);
  const { readPath, format, streams = [] } = answer;
  const container = format?.format_name ?? '';
  const stored = pictureStream(streams);
  if (isStill(answer)) {
    const still = { codec: stored?.codec_name ?? '' };
    return { facts: { container, still }, movie: undefined, readPath, durationSec: 0, requireSame };
  }
  const video = stored && { ...stored, pix_fmt: pixelFormat(stored) };
  const audio = soundStream(streams);
  return {
    facts: {
      container,
      ...(video && { video: { codec: video.codec_name ?? '', pixFmt: video.pix_fmt } }),
      ...(audio && { audio: { codec: audio.codec_name ?? '', channels: audio.channels } }),
      fault: await timeFault(answer),
    },
    movie: video,
    readPath,
    durationSec: storedLength(answer),
    clock: await clockOf(answer, video, audio),
    soundClock: await clockOf(answer, audio),
    requireSame,
  };
}

async function timeFault({ readPath, format, streams = [] }: ReadableFile): Promise<TimeFault | null> {
  const sound = soundStream(streams);
  if (sound && (await soundGapSec(readPath, sound, format?.duration !== undefined)) > SOUND_GAP_SEC) {
    return 'gaps in its sound';
  }
  return secondsIn(format?.start_time) > LATE_START_SEC ? 'late start' : null;
}

/** For containers that don't tell how many packets they hold. */
export async function hasSoundGap(path: string): Promise<boolean> {
  const { readPath, format, streams = [] } = await findReadable(path);
  const mayHave = /matroska/.test(format?.format_name ?? '') && soundStream(streams) !== undefined;
  return mayHave && (await measureSound(readPath)).soundGapSec > SOUND_GAP_SEC;
}

/** Measured only where there may be a gap. */
async function soundGapSec(path: string, sound: FfprobeStream, isLengthStored: boolean): Promise<number> {
  // Recorders that cannot go back to the file's start, to write down its length, also leave out silence.
  if (!isLengthStored) return (await measureTimes(path)).soundGapSec;
  const { profile, nb_frames, sample_rate, duration } = sound;
  if (profile !== 'LC' || !nb_frames) return 0;
  const packetsSec = (Number(nb_frames) * AAC_PACKET_SAMPLES) / Number(sample_rate);
  return secondsIn(duration) - packetsSec > SOUND_GAP_SEC ? (await measureSound(path)).soundGapSec : 0;
}
