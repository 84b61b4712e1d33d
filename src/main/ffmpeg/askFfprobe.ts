import { ENCRYPTED } from '#shared/media/importFaults';
import { lastLine } from '../process/lastLines';
import { runProgram } from '../process/runProgram';
import { mediaInput } from './mediaInput';
import { getFfprobePath } from './programs';

const MAX_OUTPUT_BYTES = 10 * 1024 * 1024;

/** Formats of files that only name others, which FFmpeg would then read in their place. */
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

/** Codecs of films and songs that play only in the shop's own player. */
const SHOP_CODECS = ['drmi', 'drms'];

/** What FFprobe says of a file, as far as it is used. Every field may be absent. */
export interface FfprobeAnswer {
  /** Whether the file has a track that is left out, as it is damaged or of an unknown kind. */
  readonly lacksTrack: boolean;
  /** Whether the file stores no length, and FFprobe takes the speed of its first bytes for that of all. */
  readonly isLengthGuessed: boolean;
  readonly format?: {
    /** Names of the container, joined by commas. */
    readonly format_name?: string;
    /** Seconds, as are the other times, in text. */
    readonly duration?: string;
    readonly start_time?: string;
    readonly tags?: Readonly<Record<string, string>>;
  };
  readonly streams?: readonly FfprobeStream[];
}

export interface FfprobeStream {
  readonly index?: number;
  readonly codec_type?: string;
  readonly codec_name?: string;
  /** How the container calls the codec. */
  readonly codec_tag_string?: string;
  /** The variant of the codec. */
  readonly profile?: string;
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
  /** The unit of its time stamps, a fraction of a second. */
  readonly time_base?: string;
  readonly start_time?: string;
  readonly duration?: string;
  /** Packets of it, where the file stores their number; in text, as is the next. */
  readonly nb_frames?: string;
  readonly sample_rate?: string;
  readonly channels?: number;
  readonly disposition?: { readonly attached_pic?: number };
  readonly side_data_list?: readonly { readonly rotation?: number }[];
  readonly tags?: Readonly<Record<string, string>>;
}

interface FirstPacket {
  readonly packets?: readonly { readonly side_data_list?: readonly { readonly side_data_type?: string }[] }[];
}

/** What FFprobe itself says of a file. Whoever has a user's file asks `runFfprobe`, which knows those that it gets wrong. */
export async function askFfprobe(path: string): Promise<FfprobeAnswer> {
  const { text, complaint } = await run([
    ...['-print_format', 'json', '-show_format', '-show_streams', '-show_packets', '-read_intervals', '%+#1'],
    ...mediaInput(path),
  ]);
  const answer = JSON.parse(text) as Omit<FfprobeAnswer, 'lacksTrack'> & FirstPacket;
  if (isEncrypted(answer)) throw new Error(ENCRYPTED);
  const formats = answer.format?.format_name?.split(',') ?? [];
  if (formats.some((name) => PLAYLIST_FORMATS.includes(name))) {
    throw new Error(`${path} is a list of other files, not a media file.`);
  }
  return {
    ...answer,
    lacksTrack: false,
    isLengthGuessed: complaint.includes('Estimating duration from bitrate'),
  };
}

function isEncrypted({ streams = [], packets = [] }: Pick<FfprobeAnswer, 'streams'> & FirstPacket): boolean {
  const isOfShop = streams.some(({ codec_tag_string = '' }) => SHOP_CODECS.includes(codec_tag_string));
  const notes = packets[0]?.side_data_list ?? [];
  return isOfShop || notes.some(({ side_data_type }) => side_data_type === 'Encryption info');
}

async function run(args: readonly string[]): Promise<{ text: string; complaint: string }> {
  const pieces: Buffer[] = [];
  let size = 0;
  const { exitCode, errorText } = await runProgram(getFfprobePath(), ['-v', 'warning', ...args], {
    urgency: 'soon',
    onOutput: (piece) => {
      size += piece.length;
      if (size > MAX_OUTPUT_BYTES) throw new Error('FFprobe said too much.');
      pieces.push(piece);
    },
  });
  if (exitCode !== 0) throw new Error(lastLine(errorText) || `FFprobe ended with ${exitCode}.`);
  return { text: Buffer.concat(pieces).toString(), complaint: errorText };
}
