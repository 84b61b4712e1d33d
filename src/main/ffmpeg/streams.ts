import type { FfprobeAnswer, FfprobeStream } from './askFfprobe';

/** Pictures in the container of a movie. */
const STILL_BRANDS = ['avif', 'heic', 'mif1'];

/** Whether a file is a picture, whatever its name says. An animated one counts as such. */
export function isStill({ format }: FfprobeAnswer): boolean {
  const { format_name = '', tags } = format ?? {};
  return /^(image2|gif|apng)$|_pipe$/.test(format_name) || STILL_BRANDS.includes(tags?.major_brand ?? '');
}

export function isCoverArt({ disposition }: FfprobeStream): boolean {
  return disposition?.attached_pic === 1;
}

/** The first stream of moving pictures; cover art is none. */
export function pictureStream(streams: readonly FfprobeStream[]): FfprobeStream | undefined {
  return streams.find((stream) => stream.codec_type === 'video' && !isCoverArt(stream));
}

export function soundStream(streams: readonly FfprobeStream[]): FfprobeStream | undefined {
  return streams.find((stream) => stream.codec_type === 'audio');
}

/** The streams that an edit shows and plays. */
export function usedStreams({ streams = [] }: FfprobeAnswer): FfprobeStream[] {
  return [pictureStream(streams), soundStream(streams)].filter((stream) => stream !== undefined);
}

/** 0 for a missing text and for one that is no number. */
export function secondsIn(text: string | undefined): number {
  return Number.parseFloat(text ?? '') || 0;
}

/** The size in which a stream is shown, after the shape of its pixels and its turn. */
export function displaySize(stream: FfprobeStream | undefined): {
  width: number | null;
  height: number | null;
} {
  const { width = null, height = null } = stream ?? {};
  if (!width || !height) return { width, height };
  const [across = 0, down = 0] = (stream?.sample_aspect_ratio ?? '').split(':').map(Number);
  const shownWidth = across > 0 && down > 0 ? Math.round((width * across) / down) : width;
  const isOnItsSide = Math.round(rotationOf(stream) / 90) % 2 !== 0;
  return isOnItsSide ? { width: height, height: shownWidth } : { width: shownWidth, height };
}

function rotationOf(stream: FfprobeStream | undefined): number {
  const noted = stream?.side_data_list?.find((data) => typeof data.rotation === 'number');
  return noted?.rotation ?? (Number(stream?.tags?.rotate) || 0);
}

/** Frames per second from a fraction such as "30000/1001". */
export function parseFrameRate(text: string | undefined): number | null {
  const [frames, seconds] = (text ?? '').split('/').map(Number);
  return frames && seconds ? Math.round((frames / seconds) * 1000) / 1000 : null;
}
