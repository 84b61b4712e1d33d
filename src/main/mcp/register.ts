import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { programFolder } from '../folders';
import type { Program } from '../program';
import { McpServer } from './mcpServer';
import { WindowTools } from './windowTools';

export function registerMcpIpc({ bridge, desktop }: Program): void {
  const { version } = JSON.parse(readFileSync(join(programFolder, 'package.json'), 'utf8'));
  const tools = new WindowTools(() => desktop.windows);
  const server = new McpServer(tools.callInWindow, { name: 'sorvane', version });

  bridge.install({
    mcpSetEnabled: (_caller, on) => (on ? server.start() : server.stop()),
    mcpReply: (_caller, id, result) => tools.reply(id, result),
  });
}
