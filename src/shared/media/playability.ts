// Whether the window's player can read a media file, and what a copy that it can read is made of.

export interface MediaFacts {
  /** The container's names, joined by commas: "mov,mp4,m4a,3gp,3g2,mj2". */
  container: string;
  /** Set for a picture that stands still; it has neither video nor sound. */
  still?: { codec: string };
  video?: VideoFacts;
  audio?: AudioFacts;
  /** What the player gets wrong about the file's times. */
  fault?: TimeFault | null;
}

/** A clock that doesn't begin at 0, or packets of sound that are left out while nothing is heard. */
export type TimeFault = 'late start' | 'gaps in its sound';

export interface VideoFacts {
  codec: string;
  pixFmt: string;
  /** Set where the player would show others than it should: those of ordinary video, or the stored ones. */
  wantedColors?: 'ordinary' | 'stored';
}

export interface AudioFacts {
  codec: string;
  channels?: number | undefined;
}

export type CopyPlan =
  | { mode: 'still' }
  | {
      mode: 'audio';
      /** The sound is mixed into two channels. */
      isMixed?: true;
    }
  /** The streams as they are, unless the sound has gaps to fill, in a container in which every moment is found. */
  | { mode: 'remux'; soundCopy: boolean; extension: '.mp4' | '.mkv' | '.mov' }
  | {
      mode: 'av';
      /** The picture is taken over as it is. */
      videoCopy: boolean;
      alpha: boolean;
      /** The colours stay as they are stored, whatever the film says of them. */
      isStored?: true;
    };

export type Verdict = { ok: true } | { ok: false; why: string; plan: CopyPlan };

/** Pictures that the window shows as they are. */
const STILLS_OK = ['png', 'apng', 'mjpeg', 'gif', 'webp', 'bmp', 'av1'];
const CONTAINERS = ['mov', 'mp4', 'matroska', 'webm', 'wav', 'flac', 'ogg'];
/** Without an index FFmpeg finds a moment in these by estimate, and may land behind it. */
const ESTIMATED = ['mpegts', 'mpeg', 'flv'];
/** What the player can read in these containers it also reads, and finds every moment of it, in another one. */
const REMUX_FROM = [...ESTIMATED, 'mp3', 'aac', 'ogg', 'mov', 'matroska'];
/** What goes into an MP4 file. Matroska takes all, but keeps times only to the millisecond, which is heard at cuts. */
const MP4_CODECS = ['h264', 'hevc', 'av1', 'aac', 'mp3', 'mp2', 'ac3', 'eac3'];
/** Codecs whose margin is noted in the container, and only some containers keep it. */
const MOV_CODECS = ['vp6f', 'vp6a'];
const H264_PIX = ['yuv420p', 'yuvj420p'];
/** The pixel formats that are read of each codec. HEVC depends on the machine: the player tries it first. */
const VIDEO_OK: Readonly<Record<string, readonly string[] | 'any'>> = {
  h264: H264_PIX,
  vp8: 'any',
  vp9: ['yuv420p', 'yuva420p', 'yuv420p10le'],
  av1: ['yuv420p', 'yuv420p10le'],
  hevc: ['yuv420p', 'yuvj420p', 'yuv420p10le'],
};
const AUDIO_OK = ['aac', 'mp3', 'opus', 'vorbis', 'flac'];
/** Read only in a WAV file. */
const PCM_OK = ['pcm_s16le', 'pcm_s24le', 'pcm_s32le', 'pcm_f32le', 'pcm_u8'];
/** Where an H.264 picture can be taken from as it is. */
const COPY_FROM = ['mov', 'mp4', 'matroska', 'mpegts'];

/** Numbers of channels that the window mixes as exports do. Of others it plays the first two alone. */
const CHANNELS_OK = [1, 2, 6];

const NAMES: Readonly<Record<string, string>> = {
  prores: 'ProRes',
  dnxhd: 'DNxHD / DNxHR',
  hevc: 'HEVC',
  mpeg2video: 'MPEG-2',
  mjpeg: 'Motion JPEG',
  wmv3: 'WMV',
  vc1: 'VC-1',
  cfhd: 'CineForm',
  qtrle: 'QuickTime Animation',
  ac3: 'Dolby Digital (AC-3)',
  eac3: 'Dolby Digital Plus',
  dts: 'DTS',
  alac: 'Apple Lossless',
  wmav2: 'WMA',
  theora: 'Theora',
  vp6f: 'VP6',
  targa: 'TGA',
  jpeg2000: 'JPEG 2000',
};

export function playability(facts: MediaFacts): Verdict {
  const why = reasons(facts);
  return why.length === 0 ? { ok: true } : { ok: false, why: why.join(' and '), plan: copyPlan(facts) };
}

/** What the player cannot read, in words. */
function reasons(facts: MediaFacts): string[] {
  const { container, still, video, audio, fault } = facts;
  if (still) return STILLS_OK.includes(still.codec) ? [] : [`${nice(still.codec)} picture`];
  const found: string[] = [];
  if (video?.wantedColors)
    found.push(video.wantedColors === 'stored' ? 'colours for its camera' : 'unusual colours');
  else if (video && !videoOk(video)) {
    found.push(video.codec === 'h264' ? `${video.pixFmt} H.264 video` : `${nice(video.codec)} video`);
  }
  if (audio && !audioOk(audio, container)) found.push(`${nice(audio.codec)} sound`);
  else if (!channelsOk(facts)) found.push(`${audio?.channels} channels of sound`);
  if (found.length > 0) return found;
  // Of the pages of an Ogg file only those with Vorbis in them mislead the player.
  const isExact = containerOk(container) && !(container === 'ogg' && audio?.codec === 'vorbis');
  if (!isExact) return [`${(container.split(',')[0] ?? '').toUpperCase()} file`];
  return fault ? [fault] : [];
}

/** Whether only trying tells if the player reads the file. */
export function isUnsure({ video }: MediaFacts): boolean {
  return video?.codec === 'hevc';
}

/**
 * A copy takes over only what every player reads. `force` when one has failed on the file: then it takes over nothing.
 */
export function copyPlan(facts: MediaFacts, force = false): CopyPlan {
  const { container, still, video, audio } = facts;
  if (still) return { mode: 'still' };
  const takesNothing = force || video?.wantedColors !== undefined;
  const isMixed = !channelsOk(facts);
  const isReadable =
    !isUnsure(facts) && (!video || videoOk(video)) && (!audio || audioOk(audio, container)) && !isMixed;
  if (!takesNothing && isReadable && isOneOf(container, REMUX_FROM)) return remuxPlan(facts);
  if (!video) return { mode: 'audio', ...(isMixed && { isMixed }) };
  const alpha = hasAlpha(video.pixFmt);
  const videoCopy =
    !takesNothing &&
    !alpha &&
    video.codec === 'h264' &&
    H264_PIX.includes(video.pixFmt) &&
    isOneOf(container, COPY_FROM);
  return { mode: 'av', videoCopy, alpha, ...(video.wantedColors === 'stored' && { isStored: true }) };
}

/** All that the file holds, put into another container. */
export function remuxPlan({ video, audio, fault }: MediaFacts): CopyPlan & { mode: 'remux' } {
  const codecs = [video?.codec, audio?.codec].filter((codec) => codec !== undefined);
  const soundCopy = fault !== 'gaps in its sound';
  const isForMp4 = soundCopy && codecs.every((codec) => MP4_CODECS.includes(codec));
  const isForMov = MOV_CODECS.includes(video?.codec ?? '');
  return { mode: 'remux', soundCopy, extension: isForMp4 ? '.mp4' : isForMov ? '.mov' : '.mkv' };
}

/** Whether FFmpeg, too, may begin to read such a file at the wrong moment. */
export function isEstimated({ container }: MediaFacts): boolean {
  return isOneOf(container, ESTIMATED);
}

export function hasAlpha(pixFmt: string): boolean {
  return /^(yuva|rgba|bgra|argb|abgr|gbrap|ya)|^pal8$/.test(pixFmt);
}

export function videoOk({ codec, pixFmt }: VideoFacts): boolean {
  const formats = Object.hasOwn(VIDEO_OK, codec) ? VIDEO_OK[codec] : undefined;
  return formats === 'any' || (formats?.includes(pixFmt) ?? false);
}

export function audioOk({ codec }: AudioFacts, container: string): boolean {
  return AUDIO_OK.includes(codec) || (PCM_OK.includes(codec) && isOneOf(container, ['wav']));
}

/** A film is heard from a file that holds its sound alone. */
function channelsOk({ video, audio }: MediaFacts): boolean {
  return video !== undefined || CHANNELS_OK.includes(audio?.channels ?? 2);
}

function containerOk(container: string): boolean {
  return isOneOf(container, CONTAINERS);
}

/** A codec's name as users know it. */
function nice(codec: string): string {
  if (codec.startsWith('pcm_')) return 'PCM';
  return Object.hasOwn(NAMES, codec) ? (NAMES[codec] as string) : codec.toUpperCase() || 'unknown';
}

export function proxyExtension(plan: CopyPlan): string {
  if (plan.mode === 'still') return '.png';
  if (plan.mode === 'audio') return '.flac';
  if (plan.mode === 'remux') return plan.extension;
  return plan.alpha ? '.webm' : '.mp4';
}

function isOneOf(container: string, names: readonly string[]): boolean {
  return container
    .toLowerCase()
    .split(',')
    .some((name) => names.includes(name));
}
