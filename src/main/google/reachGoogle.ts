import { blotOut } from './blotOut';
import { googleError, readJson } from './readAnswer';

/** The line broke, or there is none: the same may go well later. */
export class Unreachable extends Error {
  constructor(error: unknown, secrets: readonly string[]) {
    super(`Could not reach Google: ${transportWords(error, secrets)}`);
  }
}

export interface GoogleAnswer {
  readonly ok: boolean;
  readonly status: number;
  readonly headers: Headers;
  readonly body: Record<string, unknown>;
  /** What went wrong, in one line for the user. */
  readonly fault: string;
}

/**
 * Sends a request and reads the whole answer. Fails as `Unreachable`, or with the signal's reason. The secrets are
 * those that go with the request: no message repeats them.
 */
export async function reachGoogle(
  address: string,
  secrets: readonly string[],
  request: RequestInit = {},
): Promise<GoogleAnswer> {
  try {
    const answer = await fetch(address, request);
    const { ok, status, headers } = answer;
    const body = readJson(await answer.text());
    return { ok, status, headers, body, fault: blotOut(googleError(status, body), secrets) };
  } catch (error) {
    request.signal?.throwIfAborted();
    throw new Unreachable(error, secrets);
  }
}

/** Node.js says only "fetch failed", and the reason in the cause. It repeats a header that can't be sent. */
export function transportWords(error: unknown, secrets: readonly string[]): string {
  const { message, cause } = error as Error;
  return blotOut(
    cause instanceof Error && cause.message ? `${message} (${cause.message})` : message,
    secrets,
  );
}
