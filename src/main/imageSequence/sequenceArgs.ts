import { looksNumbered } from '../ffmpeg/mediaInput';

/** The pictures by which a video's size and colours are settled. */
export interface SequencePictures {
  /** Of the first one. */
  readonly width: number;
  readonly height: number;
  readonly type: string;
}

/** The list by which FFmpeg takes each picture for one frame. */
export function concatList(paths: readonly string[]): string {
  const broken = paths.find((path) => /[\r\n]/.test(path));
  if (broken) throw new Error(`Rename ${broken} first: its name holds a line break.`);
  const lines = paths.flatMap((path) => {
    const file = `file '${path.replaceAll('\\', '/').replaceAll("'", "'\\''")}'`;
    return looksNumbered(path) ? [file, 'option pattern_type none'] : [file];
  });
  return `${lines.join('\n')}\n`;
}

/**
 * Without the rate before the list FFmpeg drops pictures at high rates, and without `-reinit_filter 0` it ends at
 * the first one that differs from those before it.
 */
export function sequenceArgs(
  listPath: string,
  rate: string,
  pictures: SequencePictures,
  outPath: string,
): string[] {
  return [
    ...['-y', '-hide_banner', '-v', 'error', '-nostats', '-reinit_filter', '0', '-r', rate],
    // These pictures hold light as it is.
    ...(pictures.type === 'exr' ? ['-apply_trc', 'iec61966_2_1'] : []),
    ...['-f', 'concat', '-safe', '0', '-i', listPath, '-vf', frameFilters(rate, pictures), '-r', rate, '-an'],
    ...['-c:v', 'libx264', '-preset', 'medium', '-crf', '16'],
    ...['-colorspace', 'bt709', '-color_primaries', 'bt709', '-color_trc', 'bt709'],
    ...['-movflags', '+faststart', '-progress', 'pipe:1', outPath],
  ];
}

/** Pictures of another size are fitted into the first one's; what shows through them is black. */
function frameFilters(rate: string, { width, height, type }: SequencePictures): string {
  const [evenW, evenH] = [width, height].map((length) => Math.max(2, length - (length % 2)));
  const exact = 'flags=accurate_rnd+full_chroma_int';
  const isOwnSize = `eq(iw\\,${width})*eq(ih\\,${height})`;
  const fit = `min(${evenW}/iw\\,${evenH}/ih)`;
  return [
    `setpts=N/(${rate}*TB)`,
    `scale=w=if(${isOwnSize}\\,${evenW}\\,max(1\\,iw*${fit})):h=if(${isOwnSize}\\,${evenH}\\,max(1\\,ih*${fit})):${exact}`,
    'format=gbrap',
    `pad=${evenW}:${evenH}:(ow-iw)/2:(oh-ih)/2:eval=frame`,
    // The colours of an EXR picture are darkened by its transparency already.
    ...(type === 'exr' ? [] : ['premultiply=inplace=1']),
    'setsar=1',
    `scale=out_color_matrix=bt709:out_range=tv:${exact}`,
    'format=yuv420p',
  ].join(',');
}
