/*
 * Tests the protocol as plain functions, without a server or a window. A message goes through
 * answerTo, which gives back both the answer and the list of tool calls that were made on the way.
 * Tables hold the cases for versions, errors, batches and messages that want no answer. The last
 * table checks on its own which request headers are let in.
 */
import { expect, test } from 'vitest';
import { allowedMcpRequest } from '#shared/mcp/mcpGuard';
import { handleRpcBody } from '#shared/mcp/mcpProtocol';
import { mcpText } from '#shared/types/mcp';

/**
 * The default id replaces only undefined, so a test can still send null as an id. The messages
 * from told have no id at all, which in JSON-RPC means that no answer is wanted.
 */
const rpc = (method: string, params?: unknown, id: unknown = 1) => ({ jsonrpc: '2.0', id, method, params });
const told = (method: string, params?: unknown) => ({ jsonrpc: '2.0', method, params });

async function answerTo(body: unknown) {
  const called: string[] = [];
  const answer = await handleRpcBody(
    body,
    async (name, args) => {
      // Noted before the failure below, so a call that fails is in the list too.
      called.push(`${name} ${JSON.stringify(args)}`);
      if (name === 'export_video') throw new Error('the disk is full');
      return mcpText('fine');
    },
    { name: 'sorvane', version: '1' },
  );
  return { answer, called };
}

// A known version is given back as asked; an unknown or absent one is answered with 2025-06-18.
test.each([
  ['2025-03-26', '2025-03-26'],
  ['1999-01-01', '2025-06-18'],
  [undefined, '2025-06-18'],
])('a client that asks for version %s gets %s', async (wanted, given) => {
  const { answer } = await answerTo(rpc('initialize', { protocolVersion: wanted }));
  expect(answer).toMatchObject({
    result: { protocolVersion: given, capabilities: { tools: {} }, serverInfo: { name: 'sorvane' } },
  });
});

// Only the fields named here are compared, but a list must have the same length: the batch of two
// messages expects exactly one answer. Undefined stands for no answer at all.
test.each<[string, unknown, object | undefined]>([
  ['an unknown method', rpc('resources/list', {}, 'a'), { id: 'a', error: { code: -32601 } }],
  ['a request without a meaning', { hello: 1 }, { id: null, error: { code: -32600 } }],
  ['an id that is null', rpc('ping', undefined, null), { id: null, result: {} }],
  ['a tool that there is not', rpc('tools/call', { name: 'x' }), { error: { message: 'Unknown tool: x' } }],
  ['a tool without a name', rpc('tools/call'), { error: { code: -32602 } }],
  [
    'a tool that fails',
    rpc('tools/call', { name: 'export_video' }),
    { result: { isError: true, content: [{ text: 'Sorvane: the disk is full' }] } },
  ],
  ['a batch', [rpc('ping', {}, 8), told('ping')], [{ jsonrpc: '2.0', id: 8, result: {} }]],
  ['an empty batch', [], undefined],
  ['a word without a question', told('notifications/initialized'), undefined],
])('%s is answered', async (_, body, expected) => {
  const { answer } = await answerTo(body);
  if (expected) expect(answer).toMatchObject(expected);
  else expect(answer).toBeUndefined();
});

test('a call that wants no answer is done all the same, in its turn', async () => {
  const { called } = await answerTo([
    told('tools/call', { name: 'set_playhead', arguments: { seconds: 3 } }),
    rpc('tools/call', { name: 'get_project', arguments: null }),
  ]);
  // The first message has no id and still comes first. Arguments of null reach the tool as an
  // empty object.
  expect(called).toEqual(['set_playhead {"seconds":3}', 'get_project {}']);
});

test('every tool can be listed, with the actions in the order of their table', async () => {
  const { answer } = await answerTo(rpc('tools/list'));
  const { tools } = (answer as { result: { tools: { name: string; description: string }[] } }).result;
  // Counted as a set, so two tools of the same name would make it fall short of 14.
  expect(new Set(tools.map(({ name }) => name)).size).toBe(14);
  const runAction = tools.find(({ name }) => name === 'run_action');
  expect(runAction?.description).toMatch(
    /Actions: playback\.toggle \(Play .*guides\.toggleVisible \(Guides on \/ off\.\)$/,
  );
});

// The port may be missing and capitals don't matter, but a colon without a port is refused, and so
// is a name that merely begins with localhost. An empty origin counts as none; a web page on
// localhost is refused like the origin "null".
test.each([
  [{ host: '127.0.0.1:47821' }, true],
  [{ host: 'LOCALHOST:47821' }, true],
  [{ host: '[::1]' }, true],
  [{ host: 'localhost:47821', origin: '' }, true],
  [{ host: 'localhost:47821', origin: 'http://localhost:3000' }, false],
  [{ host: 'localhost:47821', origin: 'null' }, false],
  [{ host: 'evil.example:47821' }, false],
  [{ host: 'localhost.evil.example' }, false],
  [{ host: 'localhost:' }, false],
  [{}, false],
])('who may ask: %o', (headers, allowed) => {
  expect(allowedMcpRequest(headers)).toBe(allowed);
});
