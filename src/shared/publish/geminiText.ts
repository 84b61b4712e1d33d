import { isRecord } from '../checks';

export interface GeminiText {
  readonly text: string;
  /** A sentence for the user when there is no text. */
  readonly error: string | null;
}

/** What a text model has answered, without what it thought on the way. */
export function readGeminiText(body: unknown): GeminiText {
  const fault = serviceFault(body);
  if (fault !== null || !isRecord(body)) return { text: '', error: fault };
  const candidates = Array.isArray(body.candidates) ? body.candidates : [];
  const first = candidates.find(isRecord) ?? {};
  const parts = isRecord(first.content) && Array.isArray(first.content.parts) ? first.content.parts : [];
  const text = parts
    .filter(isRecord)
    .filter((part) => typeof part.text === 'string' && part.thought !== true)
    .map((part) => part.text)
    .join('');
  if (text !== '') return { text, error: null };
  const { finishReason } = first;
  const detail = typeof finishReason === 'string' && finishReason ? ` (it stopped: ${finishReason})` : '';
  return { text, error: `No words came back${detail}.` };
}

/** What is wrong with an answer of Google's models as a whole; null when it can be read. */
export function serviceFault(body: unknown): string | null {
  if (!isRecord(body)) return 'The answer was not JSON.';
  if (!isRecord(body.error)) return null;
  const { message, status } = body.error;
  const said = [message, status].find((words) => typeof words === 'string' && words !== '');
  return (said as string | undefined) ?? 'The API returned an error.';
}
