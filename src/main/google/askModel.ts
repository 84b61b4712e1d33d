import { googleAddress } from './address';
import { blotOut } from './blotOut';
import { transportWords, Unreachable } from './reachGoogle';

export interface ModelRequest {
  readonly apiKey: string;
  readonly model: string;
  /** As JSON. */
  readonly body: string;
  readonly limitMs: number;
  /** What the user is told when the limit has passed. */
  readonly lateMessage: string;
  readonly signal?: AbortSignal;
}

export interface ModelAnswer {
  readonly isOk: boolean;
  readonly status: number;
  readonly statusText: string;
  readonly text: string;
  /** What broke the answer off. */
  readonly fault: Error | null;
}

/**
 * Asks one of Google's models. The limit and the signal hold until the whole answer is there. Nothing that comes back
 * repeats the key.
 */
export async function askModel(request: ModelRequest): Promise<ModelAnswer> {
  const { apiKey, model, body, limitMs, lateMessage, signal } = request;
  const limit = AbortSignal.timeout(limitMs);
  const secrets = [apiKey];
  const ended = signal ? AbortSignal.any([signal, limit]) : limit;
  const throwIfEnded = () => {
    signal?.throwIfAborted();
    if (limit.aborted) throw new Error(lateMessage);
  };
  try {
    const answer = await fetch(modelAddress(encodeURIComponent(model)), {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', 'x-goog-api-key': apiKey },
      body,
      signal: ended,
    });
    const { ok: isOk, status, statusText } = answer;
    const read = await answer.text().then(
      (text) => ({ text: blotOut(text, secrets), fault: null }),
      (error) => ({
        text: `(could not read the answer: ${transportWords(error, secrets)})`,
        fault: new Unreachable(error, secrets),
      }),
    );
    throwIfEnded();
    return { isOk, status, statusText, ...read };
  } catch (error) {
    throwIfEnded();
    throw new Unreachable(error, secrets);
  }
}

export function modelAddress(model: string): string {
  return googleAddress('models', `/v1beta/models/${model}:generateContent`);
}

/** Nothing for an answer that is no JSON. */
export function jsonOf({ text }: ModelAnswer): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

/** Fails with a sentence for the user unless the answer is good. `error` is what its body says is wrong. */
export function requireGood({ isOk, status, statusText, fault }: ModelAnswer, error: string | null): void {
  if (fault) throw fault;
  if (!isOk) throw new Error(`Google said ${status}: ${error ?? statusText}`);
  if (error !== null) throw new Error(error);
}
