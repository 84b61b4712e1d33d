/*
 * Turns the two directions of one pipe into calls that return promises and events that reach
 * listeners. Sending files a call under a fresh id; a message with that id settles it, and one
 * without an id goes to the listeners of its session and event. The browser and all pages share
 * the id counter and both maps. Once the pipe closes, open calls are rejected and new ones
 * refused.
 */
import type { Readable, Writable } from 'node:stream';
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping';

export type Commands = ProtocolMapping.Commands;
export type Events = ProtocolMapping.Events;

/** One attached target of the browser's debugging protocol, or the browser itself. */
export interface ProtocolSession {
  send<M extends keyof Commands>(
    method: M,
    ...params: Commands[M]['paramsType']
  ): Promise<Commands[M]['returnType']>;
  /** Answers the function that ends the listening. */
  on<E extends keyof Events>(event: E, listener: (...payload: Events[E]) => void): () => void;
}

export interface Protocol {
  /** The browser itself. */
  readonly root: ProtocolSession;
  session(sessionId: string): ProtocolSession;
  /** Settled when the browser has ended. */
  readonly closed: Promise<void>;
}

/**
 * Either a reply, with an id and a result or error, or an event, with a method and params but no
 * id.
 */
interface Message {
  readonly id?: number;
  readonly sessionId?: string;
  readonly method?: string;
  readonly params?: unknown;
  readonly result?: unknown;
  readonly error?: { readonly message: string };
}

/**
 * The method goes into error texts; the session tells which calls to fail when a page goes.
 */
interface PendingCall {
  readonly method: string;
  readonly sessionId: string;
  readonly resolve: (result: unknown) => void;
  readonly reject: (error: Error) => void;
}

type Listener = (params: unknown) => void;

const ROOT = '';

/** Speaks the debugging protocol over the browser's pipe: JSON texts, each ended by a zero byte. */
export function speakProtocol(input: Writable, output: Readable): Protocol {
  const pending = new Map<number, PendingCall>();
  const listeners = new Map<string, Set<Listener>>();
  // Replaced at once, as a promise runs its function while it is being made.
  let tellClosed = () => {};
  const closed = new Promise<void>((resolve) => {
    tellClosed = resolve;
  });
  let lastId = 0;
  let isClosed = false;

  function failCalls(reason: string, isMeant: (call: PendingCall) => boolean): void {
    for (const [id, call] of pending) {
      if (!isMeant(call)) continue;
      pending.delete(id);
      call.reject(new Error(`${call.method}: ${reason}`));
    }
  }

  function close(): void {
    // Several stream events lead here, often one after another; only the first counts.
    if (isClosed) return;
    isClosed = true;
    tellClosed();
    failCalls('the browser has ended', () => true);
  }

  function receive(message: Message): void {
    if (message.id !== undefined) {
      const call = pending.get(message.id);
      pending.delete(message.id);
      if (message.error) call?.reject(new Error(`${call.method}: ${message.error.message}`));
      else call?.resolve(message.result);
      return;
    }
    const heard = listeners.get(`${message.sessionId ?? ROOT} ${message.method}`);
    // Goes through a copy, as a listener may add or remove others while it runs. One that throws
    // is logged, so the rest still hear the event.
    for (const listener of [...(heard ?? [])]) {
      try {
        listener(message.params);
      } catch (error) {
        console.error('[window]', error);
      }
    }
    // No reply will come for a session that is detached, so its calls would wait for ever. The id
    // of that session stands in the params, not in the message's own field.
    if (message.method === 'Target.detachedFromTarget') {
      const { sessionId } = message.params as { sessionId: string };
      failCalls('the page has gone', (call) => call.sessionId === sessionId);
    }
  }

  function session(sessionId: string): ProtocolSession {
    return {
      send(method, ...[params]) {
        if (isClosed) return Promise.reject(new Error(`${method}: the browser has ended`));
        lastId += 1;
        const id = lastId;
        const call = { id, method, params, ...(sessionId === ROOT ? {} : { sessionId }) };
        return new Promise((resolve, reject) => {
          // Filed before it is written, so that the reply finds it.
          pending.set(id, { method, sessionId, resolve: resolve as PendingCall['resolve'], reject });
          input.write(`${JSON.stringify(call)}\0`);
        });
      },
      on(event, listener) {
        const key = `${sessionId} ${event}`;
        // A set keeps a listener that is added twice for the same event only once, and either
        // returned function removes it.
        const heard = listeners.get(key) ?? new Set();
        listeners.set(key, heard);
        heard.add(listener as Listener);
        return () => heard.delete(listener as Listener);
      },
    };
  }

  readMessages(output, receive);
  // Writing to a browser that has just died is an error of the stream, which its end already reports.
  input.on('error', close);
  output.on('error', close);
  output.on('close', close);
  return { root: session(ROOT), session, closed };
}

function readMessages(output: Readable, receive: (message: Message) => void): void {
  // The pieces of a message whose zero byte has not arrived yet, kept from one chunk to the next.
  let parts: Buffer[] = [];
  output.on('data', (chunk: Buffer) => {
    let start = 0;
    // One chunk may end several messages: in "ab", zero, "c" the zero is at 2, "ab" completes a
    // message, start becomes 3 and "c" waits for more.
    for (let end = chunk.indexOf(0); end !== -1; end = chunk.indexOf(0, start)) {
      parts.push(chunk.subarray(start, end));
      // Joined before decoding, since a chunk may end in the middle of a character.
      receive(JSON.parse(Buffer.concat(parts).toString('utf8')));
      parts = [];
      start = end + 1;
    }
    if (start < chunk.length) parts.push(chunk.subarray(start));
  });
}
