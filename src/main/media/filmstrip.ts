import { readdir, readFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { removeQuietly } from '#desktop/host/heldFiles';
import type { Filmstrip } from '#shared/types/media';
import { writeLightTable } from '../colors/lightTables';
import { otherLight, toHdColors } from '../colors/movieColors';
import { cacheKey } from '../ffmpeg/cacheKey';
import { EXACT_COLORS } from '../ffmpeg/exactColors';
import { hasWritten } from '../ffmpeg/hasWritten';
import { getFfmpegPath } from '../ffmpeg/programs';
import { pictureStream } from '../ffmpeg/streams';
import { findCopy } from '../files/copyFolder';
import { FileCache } from '../files/fileCache';
import { fillFolder } from '../files/partFile';
import { runProgram } from '../process/runProgram';
import { HALF_THE_CORES } from '../process/turns';
import { findReadable, runFfprobe } from '../standIns/readable';
import { jpegSize } from './jpegSize';
import { readKeyFrameGap } from './measure';

const FRAME_HEIGHT = 96;
const MAX_FRAMES = 240;
const MIN_INTERVAL_SEC = 0.5;
/** Films with frames closer together are read soon enough as they are. */
const LONG_INTERVAL_SEC = 2;
/** Films with larger pictures, as most cameras write them today, take about as long to read as to play. */
const FULL_HD_SIDE = 1920;
/** As far apart as the key frames of large films mostly are, which are read at once. */
const LARGE_INTERVAL_SEC = 1;

/** JPEG files keep their colours in the older way. */
const TO_JPEG_COLORS = `scale=in_color_matrix=bt709:out_color_matrix=bt601:${EXACT_COLORS}`;

/** Small pictures of movies for the timeline, kept in a folder for each file. */
export class Filmstrips {
  readonly #cache: FileCache<Filmstrip>;

  constructor(folder: string) {
    this.#cache = new FileCache({
      placeOf: async (path) => {
        const movie = pictureStream((await runFfprobe(path)).streams ?? []);
        const colors = movie && toHdColors(movie);
        return join(folder, await cacheKey(path, '3', colors ?? undefined), 'strip.json');
      },
      read: (kept) => {
        const strip = JSON.parse(kept.toString()) as Filmstrip;
        return strip.frames.length > 0 ? strip : undefined;
      },
      write: (strip) => JSON.stringify(strip),
      notKept: 'Velloc: could not write the filmstrip index',
    });
  }

  async get(path: string, durationSec: number): Promise<Filmstrip> {
    const kept = await this.#cache.get(path, async (place) => {
      const folder = dirname(place);
      const strip = await fillFolder(folder, (part) => extractFrames(path, durationSec, part));
      return { ...strip, frames: strip.frames.map((frame) => join(folder, basename(frame))) };
    });
    await findCopy(dirname(`${kept.frames[0]}`));
    return kept;
  }
}

/** Whole half seconds, so that a file of any length gives at most about 240 frames. */
export function intervalFor(durationSec: number): number {
  return Math.max(MIN_INTERVAL_SEC, Math.ceil((durationSec / MAX_FRAMES) * 2) / 2);
}

/** Frame i shows the moment i * interval: FFmpeg's `fps` filter would otherwise take the middle between two. */
async function extractFrames(path: string, durationSec: number, folder: string): Promise<Filmstrip> {
  const { readPath, streams = [] } = await findReadable(path);
  const movie = pictureStream(streams);
  const light = movie ? otherLight(movie) : null;
  const lightTable = light && (await writeLightTable(folder, light));
  const isLarge = Math.max(movie?.width ?? 0, movie?.height ?? 0) > FULL_HD_SIDE;
  const intervalSec = Math.max(intervalFor(durationSec), isLarge ? LARGE_INTERVAL_SEC : 0);
  const quick = await quickReading(readPath, durationSec, intervalSec, isLarge);
  // Key frames come a little later than each full second.
  const round = isLarge && quick.length > 0 ? 'near:eof_action=pass' : 'up';
  const sampled = `fps=1/${intervalSec}:round=${round}:start_time=0,scale=trunc(oh*dar/2)*2:${FRAME_HEIGHT}`;
  const colors = movie && toHdColors(movie);
  const filter = [sampled, ...(colors ? [colors] : []), TO_JPEG_COLORS].join(',');
  const end = await runProgram(
    getFfmpegPath(),
    [
      ...['-v', 'error', '-threads', `${HALF_THE_CORES}`, ...quick, '-i', readPath],
      ...['-map', '0:V:0', '-an', '-vf', filter, '-q:v', '6'],
      // The folder's own name may hold a "%", too.
      'f%05d.jpg',
    ],
    { urgency: 'later', cores: HALF_THE_CORES, folder },
  );
  if (lightTable) await removeQuietly(lightTable);
  if (!hasWritten(end)) throw new Error(`ffmpeg could not read frames from ${path}: ${end.errorText.trim()}`);
  const names = (await readdir(folder)).filter((name) => /^f\d{5}\.jpg$/.test(name)).sort();
  const frames = names.map((name) => join(folder, name));
  if (!frames[0]) throw new Error(`No frames came out of ${path}`);
  const width = jpegSize(await readFile(frames[0]))?.width ?? Math.round((FRAME_HEIGHT * 16) / 9);
  return { intervalSec, width, height: FRAME_HEIGHT, frames };
}

/**
 * A long film is read in a tenth of the time by its key frames alone, where they are so close together that the one
 * before a moment is no farther off than the timeline's rounding. For large pictures a little farther will do.
 */
async function quickReading(
  path: string,
  durationSec: number,
  intervalSec: number,
  isLarge: boolean,
): Promise<string[]> {
  if (intervalSec < LONG_INTERVAL_SEC && !isLarge) return [];
  // Quick cuts at the start, each with a key frame, say nothing of the rest.
  const places = [0, 0.3, 0.6, 0.9].map((share) => share * durationSec);
  const gapSec = await readKeyFrameGap(path, places, 5 * intervalSec);
  return gapSec <= (isLarge ? intervalSec : intervalSec / 2) ? ['-skip_frame', 'nokey'] : [];
}
