import type { Stats } from 'node:fs';
import { isAbsolute } from 'node:path';
import { statsOf } from '#desktop/host/mediaDisks';
import { lastLine } from '../process/lastLines';
import { runProgram } from '../process/runProgram';
import { mediaInput } from './mediaInput';
import { getFfprobePath } from './programs';

const MAX_OUTPUT_BYTES = 10 * 1024 * 1024;

/** Their files only name others, which FFmpeg would then read in their place. */
const PLAYLIST_FORMATS = [
  'hls',
  'concat',
  'dash',
  'imf',
  'webm_dash_manifest',
  'sdp',
  'avisynth',
  'vapoursynth',
];

/** What FFprobe says of a file, as far as it is used. Every field may be absent. */
export interface FfprobeAnswer {
  readonly format?: {
    /** Names of the container, joined by commas. */
    readonly format_name?: string;
    /** Seconds, as are the other times, in text. */
    readonly duration?: string;
    readonly start_time?: string;
  };
  readonly streams?: readonly FfprobeStream[];
}

export interface FfprobeStream {
  readonly index?: number;
  readonly codec_type?: string;
  readonly codec_name?: string;
  readonly pix_fmt?: string;
  /** How colours are stored, in FFmpeg's words; absent where the file doesn't say. */
  readonly color_space?: string;
  readonly color_primaries?: string;
  readonly color_transfer?: string;
  /** "pc" for the full range. */
  readonly color_range?: string;
  readonly width?: number;
  readonly height?: number;
  /** Two whole numbers joined by a colon. */
  readonly sample_aspect_ratio?: string;
  /** A fraction, as is the other rate. */
  readonly avg_frame_rate?: string;
  readonly r_frame_rate?: string;
  readonly start_time?: string;
  readonly duration?: string;
  readonly nb_frames?: string;
  readonly channels?: number;
  readonly disposition?: { readonly attached_pic?: number };
  readonly side_data_list?: readonly { readonly rotation?: number }[];
  readonly tags?: Readonly<Record<string, string>>;
}

interface Known {
  readonly size: number;
  readonly mtimeMs: number;
  readonly answer: Promise<FfprobeAnswer>;
}

/** By path: the import, the player, the sound and the pictures of a file all need the same answer. */
const known = new Map<string, Known>();

/** Fails when the path is not that of a media file that can be read. Asks again only when the file has changed. */
export async function runFfprobe(path: string): Promise<FfprobeAnswer> {
  const { size, mtimeMs } = await requireFile(path);
  const before = known.get(path);
  if (before?.size === size && before.mtimeMs === mtimeMs) return before.answer;
  const now: Known = { size, mtimeMs, answer: describe(path) };
  known.set(path, now);
  now.answer.catch(() => {
    if (known.get(path) === now) known.delete(path);
  });
  return now.answer;
}

async function describe(path: string): Promise<FfprobeAnswer> {
  const text = await ask(['-print_format', 'json', '-show_format', '-show_streams', ...mediaInput(path)]);
  const answer = JSON.parse(text) as FfprobeAnswer;
  const formats = answer.format?.format_name?.split(',') ?? [];
  if (formats.some((name) => PLAYLIST_FORMATS.includes(name))) {
    throw new Error(`${path} is a list of other files, not a media file.`);
  }
  return answer;
}

/** FFmpeg takes a text that begins with "-" for an option, and fetches what looks like a web address. */
async function requireFile(path: string): Promise<Stats> {
  const found = isAbsolute(path) ? await statsOf(path) : null;
  if (!found?.isFile()) throw new Error(`There is no file ${path}.`);
  return found;
}

async function ask(args: readonly string[]): Promise<string> {
  const pieces: Buffer[] = [];
  let size = 0;
  const { exitCode, errorText } = await runProgram(getFfprobePath(), ['-v', 'error', ...args], {
    urgency: 'soon',
    onOutput: (piece) => {
      size += piece.length;
      if (size > MAX_OUTPUT_BYTES) throw new Error('FFprobe said too much.');
      pieces.push(piece);
    },
  });
  if (exitCode !== 0) throw new Error(lastLine(errorText) || `FFprobe ended with ${exitCode}.`);
  return Buffer.concat(pieces).toString();
}
