import { readFile } from 'node:fs/promises';
import { askDisk } from '#desktop/host/mediaDisks';
import { partialFileNote } from '#shared/media/partialFile';
import type { ExportPlan } from '#shared/types/exportPlan';
import type { PartialFile } from '#shared/types/media';
import { askedOnce } from '../ffmpeg/askedOnce';
import type { FfprobeAnswer } from '../ffmpeg/askFfprobe';
import { readLines } from '../ffmpeg/readLines';
import { isStill, pictureStream, secondsIn, soundStream } from '../ffmpeg/streams';
import { runFfprobe } from '../standIns/readable';
import { isJpegCutOff } from './jpegEnd';
import { storedLength } from './length';

/** Formats that say at a file's start how long it is; other files are as long as what is there. */
const PROMISING_FORMATS = /mp4|matroska|flac|mp3/;
const LEAST_MISSING_SEC = 2;

/** How much of a file is there that was copied only in part; null when it is whole. */
export const partOf = askedOnce(findPart);

async function findPart(path: string): Promise<PartialFile | null> {
  const answer = await runFfprobe(path);
  const { format, streams = [], isLengthGuessed, lacksTrack } = answer;
  if (isStill(answer)) return (await isPhotoCutOff(path, answer)) ? { thereSec: 0, wholeSec: 0 } : null;
  const formatName = format?.format_name ?? '';
  const wholeSec = storedLength(answer);
  const lost = !pictureStream(streams) ? 'picture' : !soundStream(streams) ? 'sound' : null;
  if (lacksTrack) return lost && { thereSec: wholeSec, wholeSec, lost };
  if (!PROMISING_FORMATS.test(formatName) || isLengthGuessed || wholeSec <= LEAST_MISSING_SEC) return null;

  const startSec = secondsIn(format?.start_time);
  const read = (sec: number, packets = '') => readFrom(path, startSec + sec, packets);
  let { endSec, isCutOff } = await read(wholeSec - 1);
  // In these the last picture may stand for long.
  if (formatName.includes('matroska') && !isCutOff) return null;
  if (endSec === null) {
    const isThere = async (sec: number) => (await read(sec, '+#1')).endSec !== null;
    endSec = (await read(await lastSecond(isThere, wholeSec - 1))).endSec;
  }
  const thereSec = Math.max(0, (endSec ?? startSec) - startSec);
  return thereSec < wholeSec - LEAST_MISSING_SEC ? { thereSec, wholeSec } : null;
}

/** The last second that is there, of a file that has nothing at `emptySec`. */
async function lastSecond(isThere: (sec: number) => Promise<boolean>, emptySec: number): Promise<number> {
  let thereSec = 0;
  let goneSec = emptySec;
  while (goneSec - thereSec > 1) {
    const middleSec = (thereSec + goneSec) / 2;
    if (await isThere(middleSec)) thereSec = middleSec;
    else goneSec = middleSec;
  }
  return thereSec;
}

/** True only of JPEG photos: other pictures that were cut off are refused as damaged. */
async function isPhotoCutOff(path: string, { streams = [] }: FfprobeAnswer): Promise<boolean> {
  if (pictureStream(streams)?.codec_name !== 'mjpeg') return false;
  return isJpegCutOff(await askDisk(path, () => readFile(path)));
}

/** Reads on from the last place before a moment where that is possible. No end: there is nothing. */
async function readFrom(path: string, sec: number, packets: string) {
  const interval = ['-read_intervals', `${sec}%${packets}`];
  const entries = ['-show_entries', 'packet=pts_time,duration_time', '-of', 'csv=p=0'];
  let endSec = null as number | null;
  const complaints = await readLines([...interval, ...entries, path], (line) => {
    const [start = 0, length = 0] = line.split(',').map(Number.parseFloat);
    if (Number.isFinite(start)) endSec = Math.max(endSec ?? 0, start + (length || 0));
  });
  return { endSec, isCutOff: complaints.includes('ended prematurely') };
}

/** What the user has to know about an export that needed more of its files than is there; empty when none did. */
export async function partialFilesNote({ pictures, sounds }: ExportPlan): Promise<string> {
  const films = pictures.flatMap((layer) =>
    layer.kind === 'film' ? { path: layer.path, ...layer.stretch } : [],
  );
  const read = [...films, ...sounds];
  const paths = [...new Set(read.map(({ path }) => path))];
  const notes = await Promise.all(
    paths.map(async (path) => {
      const part = await partOf(path).catch(() => null);
      const neededSec = Math.max(
        ...read.map((item) => (item.path === path ? item.sourceInSec + item.sourceDurSec : 0)),
      );
      return part && neededSec > part.thereSec + LEAST_MISSING_SEC ? partialFileNote(path, part) : [];
    }),
  );
  return notes.flat().join(' ');
}
