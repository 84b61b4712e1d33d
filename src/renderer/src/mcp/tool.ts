import { type McpToolResult, mcpText } from '#shared/types/mcp';
import type { ActionContext } from '../input/dispatcher';
import type { Args } from './args';

/** What the tools work with. */
export interface ClaudeLink {
  readonly ctx: ActionContext;
  /** Answers the path of a video that shows the edit as it is now, or null when there is none. */
  exportVideo(): Promise<string | null>;
}

/** A tool that fails does so with a text for the assistant. */
export type Tool = (link: ClaudeLink, args: Args) => McpToolResult | Promise<McpToolResult>;

export function mcpJson(value: unknown): McpToolResult {
  return mcpText(JSON.stringify(value, null, 2));
}

/** Adds what the user was told besides, if anything. */
export function withNote(result: McpToolResult, note: string | undefined): McpToolResult {
  return note ? { ...result, content: [...result.content, ...mcpText(note).content] } : result;
}
