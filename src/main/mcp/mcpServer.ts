import { type CallTool, handleRpcBody, type ServerInfo } from '#shared/mcp/mcpProtocol';
import { MCP_DEFAULT_PORT, type McpServerState } from '#shared/types/mcp';
import { openMcpPort } from './mcpPort';

/** The assistant link's server, which is on or off. */
export class McpServer {
  readonly #callTool: CallTool;
  readonly #info: ServerInfo;
  #state: McpServerState = { running: false, port: MCP_DEFAULT_PORT, error: null };
  #closePort: (() => void) | null = null;
  /** Whoever switches quickly gets what was asked for last. */
  #switched: Promise<unknown> = Promise.resolve();

  constructor(callTool: CallTool, info: ServerInfo) {
    this.#callTool = callTool;
    this.#info = info;
  }

  /** Never fails: the answered state says why it doesn't run. */
  start(port = MCP_DEFAULT_PORT): Promise<McpServerState> {
    return this.#inTurn(async () => {
      if (this.#closePort) return;
      this.#state = { running: true, port, error: null };
      try {
        this.#closePort = await openMcpPort(port, (body) =>
          handleRpcBody(body, this.#callWhileOn, this.#info),
        );
      } catch (error) {
        this.#state = { running: false, port, error: reasonFor(error as NodeJS.ErrnoException, port) };
      }
    });
  }

  stop(): Promise<McpServerState> {
    return this.#inTurn(async () => {
      this.#state = { ...this.#state, running: false, error: null };
      this.#closePort?.();
      this.#closePort = null;
    });
  }

  /** The rest of a batch may come after the link was switched off. */
  readonly #callWhileOn: CallTool = async (name, args) => {
    if (!this.#state.running) throw new Error('Vozero Zodi is off.');
    return this.#callTool(name, args);
  };

  #inTurn(change: () => Promise<void>): Promise<McpServerState> {
    const done = this.#switched.then(change).then(() => ({ ...this.#state }));
    this.#switched = done;
    return done;
  }
}

function reasonFor({ code, message }: NodeJS.ErrnoException, port: number): string {
  return code === 'EADDRINUSE' ? `port ${port} is in use by another program` : message;
}
