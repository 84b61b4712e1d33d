import { type Bytes, encodeMessage } from '../wire/codec';
import type { ToHost } from '../wire/messages';

export type Call = Extract<ToHost, { type: 'call' }>;
export type CallHandler = (windowId: number, name: string, args: readonly unknown[]) => Promise<unknown>;

/** The encoded answer, or the encoded failure; never rejects. */
export async function answerCall(
  windowId: number,
  { id, name, args }: Call,
  handler: CallHandler,
): Promise<string | Bytes> {
  try {
    return encodeMessage({ type: 'answer', id, value: await handler(windowId, name, args) });
  } catch (thrown) {
    return encodeFailure(id, thrown);
  }
}

/** A name and a message are all that leaves this process: no stack, no further members. */
export function encodeFailure(id: number, thrown: unknown): string | Bytes {
  const { name, message } = thrown instanceof Error ? thrown : new Error(String(thrown));
  return encodeMessage({ type: 'failure', id, error: { name, message } });
}
