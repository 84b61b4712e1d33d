/** Longer runs of nothing but base64 are pictures. */
const LONG_STRING = 400;
const BASE64 = /^[A-Za-z0-9+/=_-]*$/;
const MAX_DEPTH = 40;
const MAX_BODY_CHARS = 40_000;

/** An answer of the service as the log shows it: whole, but with a word in place of each picture. */
export function redactBody(body: string): string {
  const text = body.trim();
  if (text === '') return '(empty answer)';
  try {
    return cut(JSON.stringify(shorten(JSON.parse(text)), null, 2));
  } catch {
    return cut(text);
  }
}

export function shorten(value: unknown, depth = 0): unknown {
  if (typeof value === 'string') {
    return value.length > LONG_STRING && BASE64.test(value)
      ? `<${base64Kb(value.length)} KB of base64 data>`
      : value;
  }
  if (depth >= MAX_DEPTH || typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) return value.map((item) => shorten(item, depth + 1));
  return Object.fromEntries(Object.entries(value).map(([name, one]) => [name, shorten(one, depth + 1)]));
}

/** What this many characters of base64 hold. */
export function base64Kb(length: number): number {
  return Math.round((length * 3) / 4 / 1024);
}

export function cut(text: string, maxChars = MAX_BODY_CHARS): string {
  const rest = text.length - maxChars;
  return rest <= 0 ? text : `${text.slice(0, maxChars)}\n... (${rest} more characters not shown)`;
}
