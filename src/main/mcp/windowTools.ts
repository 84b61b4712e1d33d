import type { DesktopWindow } from '#desktop/host/types';
import type { CallTool } from '#shared/mcp/mcpProtocol';
import type { McpToolName } from '#shared/mcp/mcpTools';
import { type McpCallRequest, type McpToolResult, mcpText } from '#shared/types/mcp';

const TIMEOUT_SEC = 120;
const LONG_TIMEOUT_SEC = 10_800;
/** Tools that may wait for the user, or for hours of work. */
const LONG_TOOLS: readonly McpToolName[] = ['export_video', 'import_media', 'save_project'];

/** All tools run in the editor window, which has the project: this hands calls over and waits for the answers. */
export class WindowTools {
  readonly #windows: () => readonly DesktopWindow[];
  readonly #pending = new Map<number, (result: McpToolResult) => void>();
  #lastId = 0;

  constructor(windows: () => readonly DesktopWindow[]) {
    this.#windows = windows;
  }

  /** Never fails. */
  readonly callInWindow: CallTool = (name, args) => {
    const window = this.#windows().find(({ isLoaded }) => isLoaded);
    if (!window) return Promise.resolve(mcpText('Sorvane: the editor window is not ready.', true));
    this.#lastId += 1;
    const request: McpCallRequest = { id: this.#lastId, name, args };
    const limitSec = LONG_TOOLS.includes(name) ? LONG_TIMEOUT_SEC : TIMEOUT_SEC;
    return new Promise((resolve) => {
      const timer = setTimeout(() => {
        const late = `Sorvane: ${name} got no answer from the editor in ${limitSec} s.`;
        this.reply(request.id, mcpText(late, true));
      }, limitSec * 1000);
      this.#pending.set(request.id, (result) => {
        clearTimeout(timer);
        resolve(result);
      });
      window.push('onMcpCall', request);
    });
  };

  /** Ignored for a call that has its answer already. */
  reply(id: number, result: McpToolResult): void {
    this.#pending.get(id)?.(result);
    this.#pending.delete(id);
  }
}
