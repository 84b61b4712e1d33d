// The editor's half of the assistant link: it keeps the server on while the user wants it, and answers its calls.

import type { McpCallRequest } from '#shared/types/mcp';
import { MCP_ADDRESS, mcpText } from '#shared/types/mcp';
import { appChoice } from '../state/appSettingsStore';
import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import type { ClaudeLink } from './tool';
import { dispatchMcp } from './tools';

export function startClaudeLink(store: ProjectStore, link: ClaudeLink): void {
  let asked: boolean | null = null;
  const follow = () => {
    const wanted = appChoice('claudeLink') === 'on';
    if (wanted === asked) return;
    const isStart = asked === null;
    // Noted before it is done: a start that fails is not tried again until the user switches.
    asked = wanted;
    void switchServer(wanted, isStart);
  };
  follow();
  store.subscribeToChanges(follow);
  ports.main.onMcpCall((call) => void answer(link, call));
}

/** At the start of the window only a failure is worth a word. */
async function switchServer(on: boolean, isStart: boolean): Promise<void> {
  const { running, error } = await ports.main.mcpSetEnabled(on);
  if (on && !running) {
    ports.feedback.refuse(null, `Vozero Zodi: could not start (${error ?? 'unknown reason'}).`);
  } else if (!isStart) {
    ports.feedback.status(
      on ? `Vozero Zodi on: Claude can connect at ${MCP_ADDRESS}.` : 'Vozero Zodi off: nothing listens.',
    );
  }
}

async function answer(link: ClaudeLink, { id, name, args }: McpCallRequest): Promise<void> {
  const result = await dispatchMcp(link, name, args).catch(({ message }: Error) => mcpText(message, true));
  await ports.main.mcpReply(id, result);
}
