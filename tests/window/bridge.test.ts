import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { DesktopWindow } from '#desktop/host/types';
import { connect } from '#desktop/page/connection';
import { type Bytes, decodeMessage, encodeMessage } from '#desktop/wire/codec';
import type { ToHost, ToPage } from '#desktop/wire/messages';
import { Bridge } from '#main/bridge';
import type { Velloc } from '#shared/bridge';
import { createVelloc } from '#window/startup/velloc';

/** The page's end of an open socket; what the page sends is kept. */
class OpenSocket {
  static readonly OPEN = 1;
  /**
   * Open from the start, so nothing has to wait for an open event, which this class never sends.
   */
  readonly readyState = OpenSocket.OPEN;
  readonly sent: ToHost[] = [];
  /**
   * Does nothing until the page puts its own handler here, which push() then calls.
   */
  onmessage: (event: { data: unknown }) => void = () => {};

  constructor() {
    // The socket is made inside the code under test, so it hands itself out for the tests to
    // reach.
    socket = this;
  }

  send(message: string | Bytes): void {
    // Decoded with the codec's own function, so the tests compare messages and not their bytes.
    this.sent.push(decodeMessage(message) as ToHost);
  }
}

let socket: OpenSocket;
let velloc: Velloc<File>;

beforeEach(() => {
  // The globals have to be replaced before connect() runs, as it would otherwise meet the real
  // ones or none.
  vi.stubGlobal('WebSocket', OpenSocket);
  vi.stubGlobal('location', { host: 'localhost' });
  velloc = createVelloc(connect({ windowId: 1, platform: 'linux', storage: {} }), 'linux');
});

afterEach(() => vi.unstubAllGlobals());

function push(name: string, payload?: unknown): void {
  const message: ToPage = { type: 'push', name, payload };
  socket.onmessage({ data: encodeMessage(message) });
}

/**
 * Keeps the names of calls in the order they were sent and leaves out messages of other types.
 */
const calls = () => socket.sent.flatMap((message) => (message.type === 'call' ? [message.name] : []));

test('a listener subscribed twice hears a push twice, and unsubscribing ends only one of them', () => {
  const listener = vi.fn();
  const stop = velloc.onSequenceProgress(listener);
  velloc.onSequenceProgress(listener);

  push('onSequenceProgress', { frame: 1, frames: 9 });
  expect(listener.mock.calls).toEqual([[{ frame: 1, frames: 9 }], [{ frame: 1, frames: 9 }]]);

  stop();
  // A second stop must do nothing. Were listeners removed by function, it would end the other
  // subscription too. The count is 2 for the first push and 1 for the second.
  stop();
  push('onSequenceProgress', { frame: 2, frames: 9 });
  expect(listener).toHaveBeenCalledTimes(3);
});

test('a close is confirmed by itself only while nobody in the page listens', () => {
  push('onCloseRequested');
  expect(calls()).toEqual(['confirmClose']);

  const asked = vi.fn();
  const stopFirst = velloc.onCloseRequested(asked);
  const stopSecond = velloc.onCloseRequested(asked);
  stopFirst();
  // Stopping the first one twice must not count as both having gone, or the page would confirm a
  // close that the second listener still wants to decide.
  stopFirst();
  push('onCloseRequested');
  expect(asked).toHaveBeenCalledTimes(1);
  expect(calls()).toEqual(['confirmClose']);

  stopSecond();
  push('onCloseRequested');
  expect(asked).toHaveBeenCalledTimes(1);
  // With the last listener gone the page confirms by itself again, which adds the second call.
  expect(calls()).toEqual(['confirmClose', 'confirmClose']);
});

// The type check does the real work: an expected error that doesn't occur is itself an error. At
// run time the unknown member is merely undefined.
test('a misspelt member does not compile', () => {
  // @ts-expect-error
  expect(velloc.probeMedai).toBeUndefined();
});

test('a call with wrong arguments never reaches what it asks for', async () => {
  const bridge = new Bridge(() => []);
  const revealFile = vi.fn();
  bridge.install({ revealFile });
  // The arguments go in as a list, as they come from the page. No window is needed here, so an
  // empty object takes its place.
  const call = (...args: unknown[]) => bridge.answer({} as DesktopWindow, 'revealFile', args);
  await expect(call({ path: '/a' })).rejects.toThrow('revealFile: "path" must be');
  expect(revealFile).not.toHaveBeenCalled();
  // The right argument does get through, which shows that the refusal above was due to the
  // argument and not to the name.
  await call('/a');
  expect(revealFile).toHaveBeenCalledOnce();
});
