/** The line broke, or there is none: the same may go well later. */
export class Unreachable extends Error {
  constructor(error: unknown) {
    super(`Could not reach Google: ${transportWords(error)}`, { cause: error });
  }
}

/** Sends a request. Fails as `Unreachable`, or with the signal's reason. */
export async function reachGoogle(address: string, request: RequestInit = {}): Promise<Response> {
  try {
    return await fetch(address, request);
  } catch (error) {
    request.signal?.throwIfAborted();
    throw new Unreachable(error);
  }
}

/** Node.js says only "fetch failed", and the reason in the cause. */
export function transportWords(error: unknown): string {
  const { message, cause } = error as Error;
  return cause instanceof Error && cause.message ? `${message} (${cause.message})` : message;
}
