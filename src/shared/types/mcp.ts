// The assistant link: the state of its server, and the tool calls that the window answers.

export const MCP_DEFAULT_PORT = 47821;
/** Where assistants find the editor. */
export const MCP_ADDRESS = `http://127.0.0.1:${MCP_DEFAULT_PORT}/mcp`;

export interface McpServerState {
  running: boolean;
  port: number;
  /** Why the last start failed. */
  error: string | null;
}

export interface McpCallRequest {
  /** Rises from 1 in each run of the program. */
  id: number;
  /** The tool's name. */
  name: string;
  /** As the client sent them: unchecked. */
  args: Record<string, unknown>;
}

/** Passed on to the client unchanged. */
export interface McpToolResult {
  content: McpContent[];
  /** True when the tool failed or refused. */
  isError?: boolean;
}

export type McpContent =
  | { type: 'text'; text: string }
  | {
      type: 'image';
      /** Base64, without a data URL's prefix. */
      data: string;
      mimeType: 'image/jpeg';
    };

export function mcpText(text: string, isError = false): McpToolResult {
  return { content: [{ type: 'text', text }], ...(isError && { isError }) };
}
