import { EXACT_COLORS } from '../ffmpeg/exactColors';
import { HD_OPTIONS, HD_PICTURES } from '../ffmpeg/hdVideo';

/** The pictures by which a video's size and colours are settled. */
export interface SequencePictures {
  /** The width of the first picture, as it is shown. */
  readonly width: number;
  readonly height: number;
  /** FFmpeg's name of what reads them. */
  readonly codec: string;
}

/**
 * Reads the pictures from "pipe:0", each as one frame. FFmpeg would otherwise look for the end of each picture itself,
 * and stop at the first one that differs from those before it.
 */
function inputArgs(codec: string): string[] {
  return [
    // These pictures hold light as it is.
    ...(codec === 'exr' ? ['-apply_trc', 'iec61966_2_1'] : []),
    ...['-fflags', '+noparse', '-reinit_filter', '0', '-c:v', codec, '-f', 'ivf', '-i', 'pipe:0'],
  ];
}

/** Prints a line for each picture that can be read, with its number behind the first comma. */
export function readableArgs(codec: string): string[] {
  return ['-v', 'quiet', ...inputArgs(codec), '-fps_mode', 'passthrough', '-f', 'framecrc', 'pipe:1'];
}

export function sequenceArgs(rate: string, pictures: SequencePictures, outPath: string): string[] {
  return [
    ...['-y', '-hide_banner', '-v', 'error', '-nostats', '-r', rate, ...inputArgs(pictures.codec)],
    ...['-vf', frameFilters(pictures), '-r', rate, '-an'],
    ...['-c:v', 'libx264', '-preset', 'medium', '-crf', '16'],
    ...HD_OPTIONS,
    ...['-movflags', '+faststart', '-progress', 'pipe:1', outPath],
  ];
}

/** Pictures of another size are fitted into the first one's; what shows through them is black. */
function frameFilters({ width, height, codec }: SequencePictures): string {
  const [evenW, evenH] = [width, height].map((length) => Math.max(2, length - (length % 2)));
  const isOwnSize = `eq(iw\\,${width})*eq(ih\\,${height})`;
  const fit = `min(${evenW}/iw\\,${evenH}/ih)`;
  return [
    `scale=w=if(${isOwnSize}\\,${evenW}\\,max(1\\,iw*${fit})):h=if(${isOwnSize}\\,${evenH}\\,max(1\\,ih*${fit})):eval=frame:${EXACT_COLORS}`,
    'format=gbrap',
    `pad=${evenW}:${evenH}:(ow-iw)/2:(oh-ih)/2:eval=frame`,
    // The colours of an EXR picture are darkened by its transparency already.
    ...(codec === 'exr' ? [] : ['premultiply=inplace=1']),
    'setsar=1',
    `scale=out_color_matrix=bt709:out_range=tv:${EXACT_COLORS}`,
    'format=yuv420p',
    HD_PICTURES,
  ].join(',');
}
