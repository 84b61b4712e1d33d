/*
 * Turns screenshots, a prompt and a transcript into one request to the image model and takes one
 * picture out of the answer. The shots are read to base64 JPEG first, then the body is built, a
 * summary of it is logged, and it is sent through `askModel`. The reply is logged with
 * `redactBody` applied before it is judged, so a failed call leaves its trace in the log too. An
 * answer without a picture throws.
 */
import { type ModelPicture, readNanoBananaResponse } from '#shared/thumbnail/imageAnswer';
import { base64Kb, redactBody } from '#shared/thumbnail/redactBody';
import type { ThumbnailAspect } from '#shared/types/thumbnail';
import { askModel, jsonOf, modelAddress, requireGood } from '../google/askModel';
import { readShot } from './shotPart';
import type { ThumbnailLog } from './thumbnailLog';

const TIMEOUT_MS = 180_000;
const SHOWN_WORDS = 300;

export interface ImageRequest {
  readonly apiKey: string;
  readonly model: string;
  readonly prompt: string;
  readonly transcript: string;
  readonly shotPaths: readonly string[];
  readonly aspect: ThumbnailAspect;
}

/** Has the image model make one picture. Answers it with what the model said. */
export async function callNanoBanana(
  request: ImageRequest,
  log: ThumbnailLog,
  signal: AbortSignal,
): Promise<{ readonly picture: ModelPicture; readonly words: string }> {
  const { apiKey, model, prompt, transcript, shotPaths, aspect } = request;
  const shots: string[] = [];
  // Read one after the other, so that `shots[i]` belongs to `shotPaths[i]`, which the labels and
  // the log count on. The first one that can't be read ends the call before anything is sent.
  for (const path of shotPaths) shots.push(await readShot(path, signal));
  const shotParts = shots.flatMap((data, index) => [
    { text: `Screenshot ${index + 1}:` },
    { inlineData: { mimeType: 'image/jpeg', data } },
  ]);
  const body = JSON.stringify({
    contents: [{ role: 'user', parts: [{ text: prompt }, { text: transcript }, ...shotParts] }],
    generationConfig: { responseModalities: ['TEXT', 'IMAGE'], imageConfig: { aspectRatio: aspect } },
  });
  log.add('send', describeRequest(request, shots, body.length));

  const lateMessage = 'Nano Banana did not answer within 3 minutes.';
  const answer = await askModel({ apiKey, model, body, limitMs: TIMEOUT_MS, lateMessage, signal });
  const { isOk, status, statusText, text } = answer;
  log.add(isOk ? 'reply' : 'error', `Google answered HTTP ${status} ${statusText}\n${redactBody(text)}`);
  // Parsed before it is judged, as `requireGood` also takes the error found in the body. An answer
  // that passes may still hold words alone, which then go into the message below.
  const { picture, words, error } = readNanoBananaResponse(jsonOf(answer));
  requireGood(answer, error);
  if (picture) return { picture, words };
  const said = words ? ` The model said: ${words.slice(0, SHOWN_WORDS)}` : '';
  throw new Error(`No picture came back.${said}`);
}

/** Everything but the pictures and the key. */
function describeRequest(
  { model, prompt, transcript, shotPaths, aspect }: ImageRequest,
  shots: readonly string[],
  bodyLength: number,
): string {
  const size = (bodyLength / 1024 ** 2).toFixed(2);
  return [
    `POST ${modelAddress(model)}`,
    `Model: ${model}   Aspect: ${aspect}   Request size: ${size} MB`,
    `Screenshots (${shots.length}):`,
    ...shots.map((data, index) => `  ${index + 1}. ${shotPaths[index]} (${base64Kb(data.length)} KB JPEG)`),
    `Transcript: ${transcript.length} characters`,
    '--- Prompt ---',
    prompt,
  ].join('\n');
}
