import { type Bytes, decodeMessage, encodeMessage, encodeParts, joinParts } from '../wire/codec';
import { BOOT_ELEMENT_ID, type BootData, SOCKET_PATH, type ToPage, type WireError } from '../wire/messages';
import { fetchAnswer, postCall } from './largeMessages';

/** The page's one socket to its host. */
export interface Connection {
  /** Byte arrays among the arguments must stay as they are until the answer. */
  call(name: string, args: readonly unknown[]): Promise<unknown>;
  /** Answers the function that ends exactly this listening. */
  listen(name: string, listener: (payload: unknown) => void): () => void;
  hasListeners(name: string): boolean;
}

/** Larger calls are posted, which is much faster but may let a later call overtake; documents keep their order. */
const LARGE_FRAME_BYTES = 1024 * 1024;
const LARGE_TEXT_LENGTH = 8 * 1024 * 1024;
const RECONNECT_AFTER_MS = 250;
/** Name of the error of a call whose answer can no longer arrive; what it asked for may have been done. */
export const CONNECTION_LOST = 'ConnectionLostError';

const LOST: WireError = {
  name: CONNECTION_LOST,
  message: 'The connection to the program was lost. Please try again.',
};

interface Asker {
  resolve(value: unknown): void;
  reject(error: Error): void;
}

interface Listening {
  readonly listener: (payload: unknown) => void;
}

export function readBootData(): BootData {
  const element = document.getElementById(BOOT_ELEMENT_ID);
  if (!element) throw new Error('The page was not opened by the program.');
  return JSON.parse(element.textContent) as BootData;
}

export function connect(boot: BootData): Connection {
  const askers = new Map<number, Asker>();
  const listenings = new Map<string, Set<Listening>>();
  /** Calls made while the socket is not open. */
  const waiting: (() => void)[] = [];
  let lastId = 0;
  let socket = openSocket();

  function openSocket(): WebSocket {
    const opened = new WebSocket(`ws://${location.host}${SOCKET_PATH}`);
    opened.binaryType = 'arraybuffer';
    opened.onopen = () => {
      opened.send(encodeMessage({ type: 'hello', windowId: boot.windowId }));
      for (const goOn of waiting.splice(0)) goOn();
    };
    opened.onmessage = ({ data }: MessageEvent<string | ArrayBuffer>) => {
      receive(decodeMessage(typeof data === 'string' ? data : new Uint8Array(data)) as ToPage);
    };
    opened.onclose = () => {
      for (const { reject } of askers.values()) reject(errorFrom(LOST));
      askers.clear();
      setTimeout(() => {
        socket = openSocket();
      }, RECONNECT_AFTER_MS);
    };
    return opened;
  }

  function receive(message: ToPage): void {
    if (message.type === 'push') {
      for (const { listener } of [...(listenings.get(message.name) ?? [])]) {
        try {
          listener(message.payload);
        } catch (error) {
          reportError(error);
        }
      }
      return;
    }
    if (message.type === 'held') {
      void fetchAnswer(boot.windowId, message.id).then((answer) =>
        receive(answer ?? { type: 'failure', id: message.id, error: LOST }),
      );
      return;
    }
    const asker = askers.get(message.id);
    askers.delete(message.id);
    if (message.type === 'answer') asker?.resolve(message.value);
    else asker?.reject(errorFrom(message.error));
  }

  async function post(id: number, parts: string | Bytes[]): Promise<unknown> {
    const message = await postCall(boot.windowId, id, parts);
    if (message?.type === 'answer') return message.value;
    throw message?.type === 'failure' ? errorFrom(message.error) : errorFrom(LOST);
  }

  return {
    async call(name, args) {
      const id = ++lastId;
      // JSON would turn arguments left out at the end into null.
      const given = args.slice(0, args.findLastIndex((argument) => argument !== undefined) + 1);
      const parts = encodeParts({ type: 'call', id, name, args: given });
      if (socket.readyState !== WebSocket.OPEN) await new Promise<void>((open) => waiting.push(open));
      if (isLarge(parts)) return post(id, parts);
      return new Promise((resolve, reject) => {
        askers.set(id, { resolve, reject });
        socket.send(joinParts(parts));
      });
    },
    listen(name, listener) {
      const listening = { listener };
      const all = listenings.get(name) ?? new Set();
      listenings.set(name, all.add(listening));
      return () => all.delete(listening);
    },
    hasListeners: (name) => (listenings.get(name)?.size ?? 0) > 0,
  };
}

function isLarge(parts: string | readonly Bytes[]): boolean {
  return typeof parts === 'string'
    ? parts.length > LARGE_TEXT_LENGTH
    : parts.reduce((size, part) => size + part.length, 0) > LARGE_FRAME_BYTES;
}

function errorFrom({ name, message }: WireError): Error {
  return Object.assign(new Error(message), { name });
}
