// @module-tag compiler
import { mkdir, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { CaptionMaker } from '#main/captions/captionMaker';
import { FILLER_PROMPT } from '#main/captions/transcribe';
import { type CaptionsProgress, whisperModel } from '#shared/types/captions';
import { runFfmpeg } from '../support/ffmpeg';
import { type SpeechScript, writeScriptedModel } from '../support/scriptedModel';
import { speechEngineFolder } from '../support/speechEngine';

/**
 * Times are seconds of the film, half a second later than in its sound: the tone at 0.5-0.9 is "
 * So" at 1. Entries with null carry no text.
 */
const SCRIPT: SpeechScript = [
  [0, null],
  [1, ' So'],
  [1.4, ','],
  [1.6, ' uh'],
  [2, ','],
  [2.2, ' we'],
  [2.6, ' begin'],
  [3, '.'],
  [3.4, null],
  [3.4, null],
  [5, ' Um'],
  [5.4, ','],
  [6, ' right'],
  [6.6, '.'],
  [7.6, null],
];
const small = whisperModel('small.en');

let engine: string;
let folder: string;
let maker: CaptionMaker;

beforeAll(async () => {
  // Done once for all tests, with up to 15 minutes allowed.
  engine = await speechEngineFolder();
}, 900_000);

beforeEach(async () => {
  // The accented letter gives the folder a path beyond plain ASCII, which the maker has to cope
  // with.
  folder = await mkdtemp(join(tmpdir(), 'velloc-speech-José-'));
  await mkdir(join(folder, 'models'));
  // The folder goes first, so its `whisper-cli` is found before an installed one.
  vi.stubEnv('PATH', [folder, process.env.PATH].join(delimiter));
  // On Windows the recogniser opens no other paths.
  const asciiOnly = 'case "$*" in *[![:print:]]*) exit 3;; esac';
  // Exits with 3 when an argument has a character the check doesn't accept, and otherwise hands
  // all arguments on unchanged to the real engine.
  const script = `#!/bin/sh\n${asciiOnly}\nexec "${engine}/whisper-cli" "$@"\n`;
  await writeFile(join(folder, 'whisper-cli'), script, { mode: 0o755 });
  maker = new CaptionMaker(folder);
  // The model is tied to the filler prompt and lies where the maker looks for `small.en`, so
  // nothing needs to be downloaded.
  await writeScriptedModel(join(folder, 'models/ggml-small.en.bin'), FILLER_PROMPT, SCRIPT);
});

afterEach(async () => {
  vi.unstubAllEnvs();
  await rm(folder, { recursive: true });
});

/** Its sound begins half a second after its picture, with a tone for each word or two. */
async function film(): Promise<string> {
  const path = join(folder, 'talk.mov');
  // Each `between` is 1 inside its span and 0 outside. Their sum switches one 300 Hz tone on and
  // off, which gives the voice search clear edges.
  const words = ['0.5,0.9', '1.1,1.5', '1.7,2.7', '4.5,4.9', '5.5,6.1'].map((times) => `between(t,${times})`);
  const tones = `0.5*sin(2*PI*300*t)*(${words.join('+')})`;
  // `-itsoffset` applies to the input after it, here the sound. Its 7.5 seconds then end together
  // with the 8 seconds of picture.
  await runFfmpeg([
    ...['-f', 'lavfi', '-i', 'color=s=64x64:d=8', '-itsoffset', '0.5', '-f', 'lavfi'],
    ...['-i', `aevalsrc='${tones}':d=7.5:s=16000`, '-c:a', 'pcm_s16le', '-y', path],
  ]);
  return path;
}

test('speech becomes captions without fillers, which are marked on their sounds', async () => {
  const progress: CaptionsProgress[] = [];
  const making = maker.make(await film(), small, (one) => progress.push(one));
  // The first job is still running here, so the second is refused at once and must not disturb it.
  expect(await maker.make('/other.mp4', small, () => {})).toEqual({
    status: 'failed',
    message: 'Captions are already being made for another file.',
  });
  // Within 0.05 seconds. The last tone of the first sentence ends at 2.7 + 0.5 = 3.2, and the
  // caption stays a tenth longer, until 3.3.
  const near = (sec: number) => expect.closeTo(sec, 1);
  expect(await making).toEqual({
    status: 'done',
    language: 'en',
    cues: [
      { startSec: near(1), endSec: near(3.3), text: 'So, we begin.' },
      { startSec: near(6), endSec: near(6.7), text: 'Right.' },
    ],
    fillers: [
      { startSec: near(1.6), endSec: near(2), kind: 'heard', text: 'uh' },
      { startSec: near(5), endSec: near(5.4), kind: 'heard', text: 'Um' },
    ],
  });
  expect(new Set(progress.map(({ phase }) => phase))).toEqual(new Set(['audio', 'listening']));
  // Only what the test put there may remain, so working files must be gone.
  expect((await readdir(folder)).sort()).toEqual(['models', 'talk.mov', 'whisper-cli']);
}, 300_000);

test('a cancelled job and a file without sound leave nothing behind', async () => {
  const path = await film();
  // Cancelling from the progress callback makes sure that the recogniser's phase has been reached.
  const cancelled = await maker.make(path, small, ({ phase }) => {
    if (phase === 'listening') maker.cancel();
  });
  expect(cancelled).toEqual({ status: 'canceled' });
  const silent = join(folder, 'silent.mov');
  // `-an` drops the sound and `-c copy` keeps the picture as it is. The same maker is then used
  // again, so a cancelled job must not block the next one.
  await runFfmpeg(['-i', path, '-an', '-c', 'copy', silent]);
  expect(await maker.make(silent, small, () => {})).toMatchObject({
    status: 'failed',
    message: expect.stringMatching(/^Could not read the sound of this file: /),
  });
  expect((await readdir(folder)).sort()).toEqual(['models', 'silent.mov', 'talk.mov', 'whisper-cli']);
});

test('captions for which the disk had no room are a failure that says so', async () => {
  // Looks for `-of` among the arguments and writes a lone "{" to the output file named after it.
  // The script still ends with success, so the failure shows in the broken JSON alone.
  const writesHalf =
    '#!/bin/sh\nwhile [ $# -gt 0 ]; do [ "$1" = -of ] && printf "{" > "$2.json"; shift; done\n';
  // Overwriting keeps the mode of the existing file, so the script stays executable.
  await writeFile(join(folder, 'whisper-cli'), writesHalf);
  expect(await maker.make(await film(), small, () => {})).toEqual({
    status: 'failed',
    message: 'The caption engine could not write its captions. The disk may be full.',
  });
});

test('a recogniser that loses its place over the prompt for fillers listens again without it', async () => {
  // Each word becomes a passage with itself as its single token, timed in milliseconds.
  const says = (...words: readonly (readonly [string, number, number])[]) => {
    const timed = words.map(([text, from, to]) => ({ text, offsets: { from, to } }));
    return JSON.stringify({ transcription: timed.map((one) => ({ ...one, tokens: [one] })) });
  };
  await writeFile(join(folder, 'prompted.json'), says([' Hello.', 500, 1000]));
  await writeFile(join(folder, 'plain.json'), says([' Hello.', 500, 1000], [' Goodbye.', 3000, 5000]));
  // Copies one of the two prepared results to the place named by `-of`, chosen by whether a prompt
  // was passed.
  const script = `#!/bin/sh
heard=plain
case "$*" in *--prompt*) heard=prompted;; esac
while [ $# -gt 0 ]; do [ "$1" = -of ] && cp "${folder}/$heard.json" "$2.json"; shift; done
`;
  await writeFile(join(folder, 'whisper-cli'), script);
  const path = join(folder, 'talk.wav');
  // The sound has voice at 3-5 as well, but the prompted result has no words there. Those two
  // seconds are the sign that something was missed.
  const tones = '0.5*sin(2*PI*300*t)*(between(t,0.5,1)+between(t,3,5))';
  await runFfmpeg(['-f', 'lavfi', '-i', `aevalsrc='${tones}':d=6:s=16000`, '-y', path]);
  // "Goodbye." is in the plain result only, so finding it shows that the second run took place and
  // was used.
  expect(await maker.make(path, small, () => {})).toMatchObject({
    cues: [{ text: 'Hello.' }, { text: 'Goodbye.' }],
  });
});
