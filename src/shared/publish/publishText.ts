import { isRecord } from '../checks';
import type { publishPaths } from './publishPaths';
import { tagsLine } from './tagsLine';

/** What the text model writes for one video. */
export interface PublishText {
  readonly youtube: string;
  readonly facebook: string;
  /** Title ideas. */
  readonly hooks: readonly string[];
  readonly tags: readonly string[];
}

const TEXTS = { type: 'ARRAY', items: { type: 'STRING' } };

/** The form of the answer, in the service's own notation. */
export const PUBLISH_SCHEMA = {
  type: 'OBJECT',
  properties: { youtube: { type: 'STRING' }, facebook: { type: 'STRING' }, hooks: TEXTS, tags: TEXTS },
  required: ['youtube', 'facebook', 'hooks', 'tags'],
};

/** Reads the model's answer. Fails with a sentence for the user. */
export function parsePublishText(text: string): PublishText {
  const answer = readAnswer(text);
  if (!isRecord(answer) || typeof answer.youtube !== 'string' || typeof answer.facebook !== 'string') {
    throw new Error('The model left out the summaries. Try again.');
  }
  return {
    youtube: answer.youtube.trim(),
    facebook: answer.facebook.trim(),
    hooks: textsOf(answer.hooks).map(bareTitle).filter(Boolean),
    tags: textsOf(answer.tags),
  };
}

/** The contents of the files beside the video, under the names of their paths. */
export function publishFiles({ youtube, facebook, hooks, tags }: PublishText) {
  const texts = { youtube, facebook, hooks: hooks.join('\n'), tags: tagsLine(tags) };
  const lines = Object.entries(texts).map(([name, text]) => [name, `${text}\n`]);
  return Object.fromEntries(lines) as Record<keyof ReturnType<typeof publishPaths>, string>;
}

function readAnswer(text: string): unknown {
  const json = text
    .trim()
    .replace(/^```(?:json)?\s*/i, '')
    .replace(/\s*```$/, '');
  try {
    return JSON.parse(json);
  } catch {
    throw new Error('The model did not answer in the expected form. Try again.');
  }
}

function textsOf(list: unknown): string[] {
  return Array.isArray(list) ? list.filter((item) => typeof item === 'string') : [];
}

/** Without its place in the list, a dash or quotes around it. "3.5 million views" begins with no such place. */
function bareTitle(title: string): string {
  return title
    .replace(/^\s*(?:\d+[.)](?!\d)|-)\s*/, '')
    .replace(/^["']/, '')
    .replace(/["']$/, '')
    .trim();
}
