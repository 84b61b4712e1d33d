import { isRecord } from '../checks';
import { serviceFault } from '../publish/geminiText';

export interface ModelPicture {
  readonly mimeType: string;
  readonly base64: string;
}

export interface ImageAnswer {
  readonly picture: ModelPicture | null;
  /** What the model said besides, in one line. */
  readonly words: string;
  readonly error: string | null;
}

/** No answer nests deeper than this. */
const MAX_DEPTH = 12;

/** Members that hold what has been read already. */
const READ = new Set(['inlineData', 'inline_data', 'text', 'data']);

/** Reads the picture out of an answer, in whichever of its forms and spellings the service sends it. */
export function readNanoBananaResponse(body: unknown): ImageAnswer {
  const fault = serviceFault(body);
  if (fault !== null || !isRecord(body)) return { picture: null, words: '', error: fault };
  let picture: ModelPicture | null = null;
  const said: string[] = [];

  const walk = (value: unknown, depth: number): void => {
    if (depth > MAX_DEPTH) return;
    if (Array.isArray(value)) for (const item of value) walk(item, depth + 1);
    if (!isRecord(value)) return;
    // Drafts come before the finished picture.
    picture = pictureIn(value) ?? picture;
    if (typeof value.text === 'string' && value.thought !== true) said.push(value.text);
    for (const [name, member] of Object.entries(value)) if (!READ.has(name)) walk(member, depth + 1);
  };
  walk(body, 0);
  const words = said.join(' ').replace(/\s+/g, ' ').trim();
  return { picture, words, error: picture === null ? missingReason(body) : null };
}

function pictureIn(value: Record<string, unknown>): ModelPicture | null {
  const inline = [value.inlineData, value.inline_data].find(isRecord);
  if (inline) {
    const type = mimeTypeOf(inline);
    if (type === '' || type.startsWith('image/')) return pictureOf(inline.data, type);
  }
  return value.type === 'image' ? pictureOf(value.data, mimeTypeOf(value)) : null;
}

function pictureOf(data: unknown, mimeType: string): ModelPicture | null {
  return typeof data === 'string' && data !== '' ? { mimeType: mimeType || 'image/png', base64: data } : null;
}

function mimeTypeOf({ mimeType, mime_type }: Record<string, unknown>): string {
  return [mimeType, mime_type].find((type) => typeof type === 'string') ?? '';
}

/** Why there is no picture, when the service says so. */
function missingReason({ promptFeedback, candidates }: Record<string, unknown>): string | null {
  const blockReason = isRecord(promptFeedback) && promptFeedback.blockReason;
  if (blockReason) return `The request was blocked (${blockReason}).`;
  const first: unknown = Array.isArray(candidates) ? candidates[0] : null;
  const finishReason = isRecord(first) && first.finishReason;
  return finishReason && finishReason !== 'STOP' ? `No picture came back (${finishReason}).` : null;
}
