/** "#" and six hexadecimal digits in either case. */
export function isHexColor(value: unknown): value is string {
  return typeof value === 'string' && /^#[0-9a-f]{6}$/i.test(value);
}

/** A stored colour in the form documents keep, or the fallback for anything else. */
export function cleanColor(value: unknown, fallback: string): string {
  return isHexColor(value) ? value.toLowerCase() : fallback;
}
