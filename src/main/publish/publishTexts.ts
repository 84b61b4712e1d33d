/*
 * Asks a Gemini model for the texts that go with a video and writes each to its own file. A
 * request is first tested for captions, a saved key and a job that is still running; then one
 * model call is made, its JSON is parsed and the chapters are joined to the description. Where
 * captions or key are missing, or the writing fails, chapters that came with the request still go
 * into the description file alone.
 */
import { fileNameOf } from '#shared/paths';
import { readGeminiText } from '#shared/publish/geminiText';
import { publishPaths } from '#shared/publish/publishPaths';
import { publishPrompt } from '#shared/publish/publishPrompt';
import { PUBLISH_SCHEMA, parsePublishText, publishFiles } from '#shared/publish/publishText';
import type { PublishTextRequest, PublishTextResult } from '#shared/types/publish';
import { writeWholeFile } from '../files/partFile';
import { readTextFile } from '../files/textFile';
import type { GoogleApiKey } from '../google/apiKey';
import { askModel, jsonOf, requireGood } from '../google/askModel';
import { reasonOf } from '../process/lastLines';

const DEFAULT_TEXT_MODEL = 'gemini-3.8-flash';
const TIMEOUT_MS = 120_000;

/** Writes the texts beside a video, for one video at a time. */
export class PublishTexts {
  readonly #apiKey: GoogleApiKey;
  #isWriting = false;

  constructor(apiKey: GoogleApiKey) {
    this.#apiKey = apiKey;
  }

  /** Every failure is an answer. */
  async make(request: PublishTextRequest): Promise<PublishTextResult> {
    // Chapters of nothing but blanks count as none, so the tests below need only ask whether the
    // text is empty.
    const chapters = request.chapters?.trim() ?? '';
    if (request.transcript.trim() === '') {
      return chapters
        ? chaptersOnly(request, chapters, 'the edit has no captions to write summaries from')
        : failed('The edit has no captions.');
    }
    // A key that fails to load is treated like one that was never saved.
    const key = await this.#apiKey.load().catch(() => null);
    if (!key) {
      if (chapters) return chaptersOnly(request, chapters, 'no Google API key is saved in Settings');
      const message = 'No Google API key is saved. Add it in Settings (the Nano Banana key works).';
      return { status: 'nokey', paths: [], message };
    }
    // No await lies between this test and the setting, so of two calls that both waited for the
    // key only one goes on. The other is turned away even when it brings chapters.
    if (this.#isWriting) return failed('Already writing them.');
    this.#isWriting = true;
    try {
      return { status: 'done', paths: await writeTexts(key.key, request, chapters) };
    } catch (error) {
      const why = reasonOf(error as Error);
      // The await keeps #isWriting set until the chapters are written; without it the finally
      // block would run first and let the next call in.
      return chapters ? await chaptersOnly(request, chapters, why) : failed(why);
    } finally {
      this.#isWriting = false;
    }
  }
}

async function writeTexts(apiKey: string, request: PublishTextRequest, chapters: string): Promise<string[]> {
  const { videoPath, durationSec, transcript } = request;
  const prompt = publishPrompt(fileNameOf(videoPath), durationSec, chapters !== '');
  const text = parsePublishText(await callGeminiJson(apiKey, prompt, transcript, PUBLISH_SCHEMA));
  const youtube = chapters ? `${text.youtube}\n\n${chapters}` : text.youtube;
  const files = publishFiles({ ...text, youtube });
  const paths = Object.entries(publishPaths(videoPath)) as [keyof typeof files, string][];
  // Written one after another: when one fails, those before it are already in place and the error
  // goes to the catch in make.
  for (const [name, path] of paths) await writeWholeFile(path, files[name]);
  return paths.map(([, path]) => path);
}

/** Answers the model's words, which are JSON of the schema's form. */
async function callGeminiJson(
  apiKey: string,
  prompt: string,
  transcript: string,
  schema: object,
): Promise<string> {
  const answer = await askModel({
    apiKey,
    model: DEFAULT_TEXT_MODEL,
    limitMs: TIMEOUT_MS,
    lateMessage: 'Google did not answer within 2 minutes.',
    body: JSON.stringify({
      contents: [{ role: 'user', parts: [{ text: prompt }, { text: transcript }] }],
      generationConfig: { responseMimeType: 'application/json', responseSchema: schema },
    }),
  });
  const { text, error } = readGeminiText(jsonOf(answer));
  requireGood(answer, error);
  return text;
}

/** The other texts beside the video stay as they are, and so does a description that was written before. */
async function chaptersOnly(
  { videoPath }: PublishTextRequest,
  chapters: string,
  why: string,
): Promise<PublishTextResult> {
  const { youtube } = publishPaths(videoPath);
  try {
    // Keeps what stands before the first line that reads just "Chapters" and puts the new chapters
    // in place of the rest. From "My film\n\nChapters\n0:00 Start" only "My film" stays. A file
    // that can't be read counts as empty, and filter(Boolean) then drops the empty part, so the
    // result doesn't begin with blank lines.
    const [before = ''] = (await readTextFile(youtube).catch(() => '')).split(/^Chapters$/m);
    await writeWholeFile(youtube, `${[before.trim(), chapters].filter(Boolean).join('\n\n')}\n`);
    return { status: 'chapters', paths: [youtube], message: why };
  } catch (error) {
    return failed(reasonOf(error as Error));
  }
}

function failed(message: string): PublishTextResult {
  return { status: 'failed', paths: [], message };
}
