import type { ToHost, ToPage } from './messages';

export type Message = ToHost | ToPage;

/**
 * A message is JSON text; one that carries byte arrays is a binary frame with the JSON in front and the bytes
 * behind it. Byte arrays are looked for down to the members of list items inside an argument or an answer,
 * so that a large document is not searched through.
 */
export function encodeMessage(_message: Message): string | Uint8Array<ArrayBuffer> {
  throw new Error('not built');
}

export function decodeMessage(_data: string | Uint8Array): Message {
  throw new Error('not built');
}
