import { isRecord } from '#shared/checks';

/** As much of an answer that is no JSON as a message can hold. */
const SHOWN_CHARS = 300;

/** The body of an answer; one that is no JSON stands under "raw". */
export function readJson(text: string): Record<string, unknown> {
  if (text === '') return {};
  try {
    const value: unknown = JSON.parse(text);
    return typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : {};
  } catch {
    return { raw: text.slice(0, SHOWN_CHARS) };
  }
}

/** What Google says went wrong, in one line that begins with the status. */
export function googleError(
  status: number,
  { error, error_description, raw }: Record<string, unknown>,
): string {
  if (isRecord(error)) {
    const first: unknown = Array.isArray(error.errors) ? error.errors[0] : null;
    const reason = isRecord(first) && typeof first.reason === 'string' ? `${first.reason}: ` : '';
    // YouTube's hold links as HTML.
    const message = typeof error.message === 'string' ? error.message.replace(/<\/?a\b[^>]*>/g, '') : '';
    return `${status} ${reason}${message}`.trim();
  }
  if (typeof error === 'string') {
    return `${status} ${error}${typeof error_description === 'string' ? `: ${error_description}` : ''}`;
  }
  return `${status} ${typeof raw === 'string' ? raw : 'no details'}`;
}
