// Whether the window's player can read a media file, and what a copy that it can read is made of.

export interface MediaFacts {
  /** The container's names, joined by commas: "mov,mp4,m4a,3gp,3g2,mj2". */
  container: string;
  video?: VideoFacts;
  audio?: AudioFacts;
}

export interface VideoFacts {
  codec: string;
  pixFmt: string;
}

export interface AudioFacts {
  codec: string;
}

/** The keys stand in this order in the names of stored copies. */
export type CopyPlan =
  | { mode: 'audio' }
  | {
      mode: 'av';
      /** The picture is taken over as it is. */
      videoCopy: boolean;
      alpha: boolean;
    };

export type Verdict = { ok: true } | { ok: false; why: string; plan: CopyPlan };

const CONTAINERS = ['mov', 'mp4', 'matroska', 'webm', 'mp3', 'wav', 'flac', 'ogg', 'aac'];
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
};

export function playability(facts: MediaFacts): Verdict {
  const why = reasons(facts);
  return why.length === 0 ? { ok: true } : { ok: false, why: why.join(' and '), plan: copyPlan(facts) };
}

/** What the player cannot read, in words. */
export function reasons({ container, video, audio }: MediaFacts): string[] {
  const found: string[] = [];
  if (video && !videoOk(video)) {
    found.push(video.codec === 'h264' ? `${video.pixFmt} H.264 video` : `${nice(video.codec)} video`);
  }
  if (audio && !audioOk(audio, container)) found.push(`${nice(audio.codec)} sound`);
  if (found.length === 0 && !containerOk(container)) {
    found.push(`${(container.split(',')[0] ?? '').toUpperCase()} file`);
  }
  return found;
}

/** `force` when the player has failed on the file, so that nothing of it is taken over. */
export function copyPlan({ container, video }: MediaFacts, force = false): CopyPlan {
  if (!video) return { mode: 'audio' };
  const alpha = hasAlpha(video.pixFmt);
  const videoCopy =
    !force &&
    !alpha &&
    video.codec === 'h264' &&
    H264_PIX.includes(video.pixFmt) &&
    isOneOf(container, COPY_FROM);
  return { mode: 'av', videoCopy, alpha };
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

export function containerOk(container: string): boolean {
  return isOneOf(container, CONTAINERS);
}

/** A codec's name as users know it. */
export function nice(codec: string): string {
  if (codec.startsWith('pcm_')) return 'PCM';
  return Object.hasOwn(NAMES, codec) ? (NAMES[codec] as string) : codec.toUpperCase();
}

export function proxyExtension(plan: CopyPlan): string {
  if (plan.mode === 'audio') return '.flac';
  return plan.alpha ? '.webm' : '.mp4';
}

function isOneOf(container: string, names: readonly string[]): boolean {
  return container
    .toLowerCase()
    .split(',')
    .some((name) => names.includes(name));
}
