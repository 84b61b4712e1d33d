import { join } from 'node:path';
import { inRunFolder } from '#desktop/host/runFolders';
import type { FfprobeAnswer } from '../ffmpeg/askFfprobe';
import { usedStreams } from '../ffmpeg/streams';
import { standIn, writeWithFfmpeg } from './standIn';

const SPEECH_CODECS = /^amr_(nb|wb)$/;
const SPEECH_FRAME_SEC = 0.02;

/** The copy begins at 0, also when only the track that is left out did. */
export function copyWithoutTrack(path: string, track: number): Promise<string> {
  return standIn(path, '.mkv', (part) =>
    writeWithFfmpeg(['-i', path, ...without(track), '-avoid_negative_ts', 'make_zero', part], {
      urgency: 'later',
    }),
  );
}

/** What `read` says of a film without this track. Only its end is copied for that: its times tell how long all is. */
export async function readWithoutTrack(
  path: string,
  track: number,
  read: (path: string) => Promise<FfprobeAnswer>,
): Promise<FfprobeAnswer> {
  const byItsEnd = inRunFolder('velloc-track', async (folder) => {
    const end = join(folder, 'end.mkv');
    const keepTimes = ['-copyts', '-start_at_zero'];
    await writeWithFfmpeg(['-sseof', '-1', '-i', path, ...without(track), ...keepTimes, end], {
      urgency: 'soon',
    });
    const answer = await read(end);
    return { ...answer, format: { ...answer.format, start_time: '0' }, streams: usedStreams(answer) };
  });
  // Without an index the last picture that can be read alone may not be found.
  const answer = await byItsEnd.catch(async () => read(await copyWithoutTrack(path, track)));
  return { ...answer, lacksTrack: true };
}

function without(track: number): string[] {
  return ['-map', '0:V?', '-map', '0:a?', '-map', `-0:${track}?`, '-c', 'copy'];
}

/**
 * A copy with plain sound of a film from an old phone; null for any other file. Such phones pack several frames of speech
 * together, of which FFmpeg decodes only the first, unless they come in a file of their own.
 */
export async function withUnpackedSpeech(path: string, answer: FfprobeAnswer): Promise<string | null> {
  const at = (answer.streams ?? []).findIndex(({ codec_name = '' }) => SPEECH_CODECS.test(codec_name));
  const { start_time = '0', duration = '0', nb_frames = '0' } = answer.streams?.[at] ?? {};
  if (at < 0 || Number(duration) < 1.5 * SPEECH_FRAME_SEC * Number(nb_frames)) return null;
  return await standIn(path, '.mov', (part) =>
    inRunFolder('velloc-speech', async (folder) => {
      const speech = join(folder, 'speech.amr');
      await writeWithFfmpeg(['-i', path, '-map', `0:${at}`, '-c', 'copy', speech]);
      const inputs = ['-i', path, '-itsoffset', start_time, '-i', speech];
      await writeWithFfmpeg([
        ...inputs,
        '-map',
        '0:V?',
        '-map',
        '1:a',
        '-c',
        'copy',
        '-c:a',
        'pcm_s16le',
        part,
      ]);
    }),
  );
}
