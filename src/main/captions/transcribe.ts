import { readFile } from 'node:fs/promises';
import { availableParallelism } from 'node:os';
import { basename, dirname, join, relative } from 'node:path';
import { requireAwake } from '#desktop/host/mediaDisks';
import { makeFolderBeside, whileThere } from '#desktop/host/runFolders';
import { heardFillers } from '#shared/captions/fillerWords';
import { MAX_LINE_CHARS, spokenCaptions } from '#shared/captions/spokenCaptions';
import { gapFillers, mergeFillers, missedSec } from '#shared/captions/voiceGaps';
import { LEVEL_FRAME_SEC, voiceRuns } from '#shared/captions/voiceRuns';
import { parseWhisper } from '#shared/captions/whisperJson';
import { wordsOnVoice } from '#shared/captions/wordTimes';
import type {
  CaptionCue,
  CaptionsPhase,
  CaptionsProgress,
  FillerMark,
  WhisperModel,
} from '#shared/types/captions';
import { hasWritten } from '../ffmpeg/hasWritten';
import { getFfmpegPath } from '../ffmpeg/programs';
import { monoSoundArgs } from '../media/decodeSound';
import { lastLines } from '../process/lastLines';
import { runProgram } from '../process/runProgram';
import { ensureEngine } from './engine';
import { heardLevels } from './heardLevels';
import { ensureModel } from './models';

/** What the recogniser hears best. */
const SAMPLE_RATE = 16000;
const OUTPUT = 'captions';
/** Reading these first, the recogniser writes filler words down instead of leaving them out. */
export const FILLER_PROMPT = 'Umm, so, uh, I was like, hmm... okay. Uh, yeah, um, so.';
/** With the prompt the recogniser may lose its place. Recordings that take long to hear again do without it. */
const PROMPTED_SEC = 300;

export interface TranscribeJob {
  readonly whisperRoot: string;
  readonly mediaPath: string;
  readonly model: WhisperModel;
  readonly signal: AbortSignal;
  readonly onProgress: (progress: CaptionsProgress) => void;
}

export interface Speech {
  /** The code of the language that is spoken; empty when the recogniser doesn't tell it. */
  readonly language: string;
  readonly cues: CaptionCue[];
  readonly fillers: FillerMark[];
}

/** Writes down what is said in a media file, in its own seconds. */
export async function transcribe(job: TranscribeJob): Promise<Speech> {
  const { whisperRoot, model, signal } = job;
  const fetching = (phase: CaptionsPhase) => ({
    signal,
    onFraction: (fraction: number) => job.onProgress({ phase, fraction }),
  });
  const engine = await ensureEngine(whisperRoot, fetching('engine'));
  const modelPath = await ensureModel(whisperRoot, model, fetching('model'));

  return whileThere(makeFolderBeside(join(whisperRoot, 'listening-')), async (folder) => {
    const wavPath = join(folder, 'audio.wav');
    await writeSound(job, wavPath);
    // Captions are worth having without their exact times.
    const levels = await heardLevels([['-i', wavPath]], signal).catch(() => null);
    signal.throwIfAborted();
    const voice = levels && voiceRuns(levels);
    const hear = async (prompt: string | null) => {
      const { language, words } = parseWhisper(await listen(job, engine, modelPath, wavPath, prompt));
      if (!voice) return { language, words, missedSec: 0 };
      const placed = wordsOnVoice(words, voice);
      return { language, words: placed, missedSec: missedSec(placed, voice) };
    };
    const isShort = levels !== null && levels.sound.length * LEVEL_FRAME_SEC <= PROMPTED_SEC;
    let heard = await hear(isShort ? FILLER_PROMPT : null);
    if (isShort && heard.missedSec > 0) {
      const plain = await hear(null);
      if (plain.missedSec < heard.missedSec) heard = plain;
    }
    const { language, words } = heard;
    // The filler words are English: in other languages they mean something.
    const hasFillers = language === '' || language === 'en';
    return {
      language,
      cues: spokenCaptions(words, hasFillers),
      fillers: voice ? mergeFillers(hasFillers ? heardFillers(words) : [], gapFillers(words, voice)) : [],
    };
  });
}

async function writeSound({ mediaPath, signal, onProgress }: TranscribeJob, wavPath: string): Promise<void> {
  onProgress({ phase: 'audio', fraction: 0 });
  await requireAwake(mediaPath);
  const fail = (why: string) => new Error(`Could not read the sound of this file: ${why}`);
  const sound = await monoSoundArgs(mediaPath, SAMPLE_RATE).catch((error: Error) => {
    throw fail(error.message);
  });
  const end = await runProgram(
    getFfmpegPath(),
    ['-v', 'error', '-y', ...sound, '-c:a', 'pcm_s16le', wavPath],
    { signal },
  );
  if (!hasWritten(end)) throw fail(lastLines(end.errorText, 3));
  onProgress({ phase: 'audio', fraction: 1 });
}

/**
 * Answers the recogniser's JSON. On Windows that opens no path with letters beyond ASCII, which a user's name may have:
 * it works in the folder of the sound, from where no path leads through the user's own.
 */
async function listen(
  { model, signal, onProgress }: TranscribeJob,
  engine: string,
  modelPath: string,
  wavPath: string,
  prompt: string | null,
): Promise<string> {
  const folder = dirname(wavPath);
  const threads = Math.max(1, Math.min(8, availableParallelism() - 1));
  const args = [
    ...['-m', relative(folder, modelPath), '-f', basename(wavPath), '-oj', '-ojf', '-of', OUTPUT],
    ...['-ml', `${MAX_LINE_CHARS}`, '-sow', '-pp', '-t', `${threads}`],
    ...['-l', model.english ? 'en' : 'auto', ...(prompt === null ? [] : ['--prompt', prompt])],
  ];
  const run = (extraArgs: readonly string[]) => {
    onProgress({ phase: 'listening', fraction: 0 });
    return runProgram(engine, [...args, ...extraArgs], {
      signal,
      urgency: 'later',
      folder,
      onErrorText: (text) => {
        const percent = [...text.matchAll(/progress\s*=\s*(\d+)%/g)].at(-1)?.[1];
        if (percent) onProgress({ phase: 'listening', fraction: Math.min(1, Number(percent) / 100) });
      },
    });
  };
  // Not every build can find the words' exact times.
  const exact = await run(['-dtw', model.dtw, '-nfa']);
  const { exitCode, errorText } = exact.exitCode === 0 ? exact : await run([]);
  if (exitCode !== 0) throw new Error(`The caption engine stopped: ${lastLines(errorText, 3)}`);
  const json = await readFile(join(folder, `${OUTPUT}.json`), 'utf8').catch(() => '');
  // The recogniser does not notice when there is no room for what it writes.
  if (!json.trimEnd().endsWith('}')) {
    throw new Error('The caption engine could not write its captions. The disk may be full.');
  }
  return json;
}
