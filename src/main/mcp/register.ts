import { endWithWindow } from '../closing';
import type { Program } from '../program';
import { programVersion } from '../version';
import { McpServer } from './mcpServer';
import { WindowTools } from './windowTools';

export function registerMcpIpc({ bridge, desktop }: Program): void {
  const tools = new WindowTools(() => desktop.windows);
  const server = new McpServer(tools.callInWindow, { name: 'sorvane', version: programVersion() });

  // The next start of the program needs the port, however long this one goes on with an export.
  endWithWindow(() => void server.stop());

  bridge.install({
    mcpSetEnabled: (_caller, on) => (on ? server.start() : server.stop()),
    mcpReply: (_caller, id, result) => tools.reply(id, result),
  });
}
