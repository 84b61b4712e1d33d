// The Model Context Protocol: JSON-RPC 2.0 messages, whatever carries them.

import { isRecord } from '../checks';
import { type McpToolResult, mcpText } from '../types/mcp';
import { isMcpTool, MCP_TOOLS, type McpToolName } from './mcpTools';

/** The preferred one first. */
const MCP_PROTOCOL_VERSIONS = ['2025-06-18', '2025-03-26', '2024-11-05'] as const;

const INSTRUCTIONS =
  'Sorvane is a video editor. Start with get_project to see the edit and its ids; times are timeline seconds. ' +
  'Edits go through the app like key presses: each is one undo step (run_action edit.undo). Use snapshot_frame to ' +
  'look at a frame.';

/**
 * Whoever implements this has to check the arguments: before the call it is only made sure that
 * the name is a known tool and that args is an object.
 */
export type CallTool = (name: McpToolName, args: Record<string, unknown>) => Promise<McpToolResult>;

export interface ServerInfo {
  readonly name: string;
  readonly version: string;
}

/**
 * The type would allow both or neither, but a response built here has either a result or an error.
 */
export interface RpcResponse {
  readonly jsonrpc: '2.0';
  readonly id: unknown;
  readonly result?: unknown;
  readonly error?: RpcError;
}

interface RpcError {
  readonly code: number;
  readonly message: string;
}

/**
 * The id is null because a body that can't be parsed has none to give back. The call works this
 * early since failure is a hoisted function declaration.
 */
export const PARSE_ERROR = failure(null, { code: -32700, message: 'Parse error.' });

/** Answers a request's parsed body; undefined when it asks for no answer. The messages of a batch take turns. */
export async function handleRpcBody(
  body: unknown,
  callTool: CallTool,
  info: ServerInfo,
): Promise<RpcResponse | RpcResponse[] | undefined> {
  if (!Array.isArray(body)) return handleRpc(body, callTool, info);
  const answers: RpcResponse[] = [];
  for (const message of body) {
    // Awaited one by one, so a later message finds the effect of an earlier one, such as
    // select_clips before a run_action that works on the selection.
    const answer = await handleRpc(message, callTool, info);
    if (answer) answers.push(answer);
  }
  // A batch made up only of messages without an id gets no answer at all, not an empty list.
  return answers.length > 0 ? answers : undefined;
}

/** A message without an id is only told: it is done and never answered. */
async function handleRpc(
  message: unknown,
  callTool: CallTool,
  info: ServerInfo,
): Promise<RpcResponse | undefined> {
  if (!isRecord(message) || message.jsonrpc !== '2.0' || typeof message.method !== 'string') {
    return failure(null, { code: -32600, message: 'Invalid request.' });
  }
  const { id, method, params } = message;
  const answer = await run(method, isRecord(params) ? params : {}, callTool, info);
  // Checked after the run, so that such a message still takes effect; even its error is dropped.
  // An id that is present but null does get an answer.
  if (!Object.hasOwn(message, 'id')) return undefined;
  return 'error' in answer ? failure(id, answer.error) : { jsonrpc: '2.0', id, result: answer.result };
}

type Answer = { readonly result: unknown } | { readonly error: RpcError };

async function run(
  method: string,
  params: Record<string, unknown>,
  callTool: CallTool,
  info: ServerInfo,
): Promise<Answer> {
  switch (method) {
    case 'initialize':
      return { result: welcome(params.protocolVersion, info) };
    case 'ping':
      return { result: {} };
    case 'tools/list':
      return { result: { tools: MCP_TOOLS } };
    case 'tools/call':
      return call(params, callTool);
    default:
      return { error: { code: -32601, message: `Method not found: ${method}` } };
  }
}

function welcome(wanted: unknown, serverInfo: ServerInfo) {
  // A version from the list is given back as asked: '2024-11-05' stays so. Anything else, a
  // missing one included, gets the first, '2025-06-18'.
  const protocolVersion = MCP_PROTOCOL_VERSIONS.find((one) => one === wanted) ?? MCP_PROTOCOL_VERSIONS[0];
  return { protocolVersion, capabilities: { tools: {} }, serverInfo, instructions: INSTRUCTIONS };
}

async function call(params: Record<string, unknown>, callTool: CallTool): Promise<Answer> {
  const { name, arguments: args } = params;
  if (!isMcpTool(name)) {
    // JSON.stringify gives undefined for a missing name, hence the fallback to an empty string.
    const given = typeof name === 'string' ? name : (JSON.stringify(name) ?? '');
    return { error: { code: -32602, message: `Unknown tool: ${given}` } };
  }
  // A list is passed on as well: the tool finds none of its arguments in it.
  const isGiven = typeof args === 'object' && args !== null;
  try {
    // The await matters: without it a rejected promise would leave this function past the catch.
    return { result: await callTool(name, isGiven ? (args as Record<string, unknown>) : {}) };
  } catch (error) {
    // A tool that fails still yields a result, not a JSON-RPC error, so its message comes back as
    // the tool's text.
    return { result: mcpText(`Sorvane: ${(error as Error).message}`, true) };
  }
}

function failure(id: unknown, error: RpcError): RpcResponse {
  return { jsonrpc: '2.0', id, error };
}
