const BLOT = '(hidden)';

/** A text of Google's that may be shown: its errors repeat keys and tokens that came with the request. */
export function blotOut(text: string, secrets: readonly string[]): string {
  return secrets
    .filter(Boolean)
    .flatMap((secret) => [secret, encodeURIComponent(secret)])
    .reduce((shown, secret) => shown.replaceAll(secret, BLOT), text);
}
