/*
 * Maps each tool name to the function that does its work, and runs the one that is asked for. Work
 * that reports to the user through the status line goes through heard, so that those lines can be
 * passed on to the assistant as well. Bad arguments throw, while work that was refused or came to
 * nothing is answered as a result marked as an error.
 */
import { isMcpAction } from '#shared/mcp/mcpActions';
import type { McpToolName } from '#shared/mcp/mcpTools';
import { type McpToolResult, mcpText } from '#shared/types/mcp';
import { isOffered, runAction } from '../input/dispatcher';
import { importPaths } from '../project/importFiles';
import { saveProject } from '../project/projectLife';
import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import { type Args, needNum, needStr, strList } from './args';
import {
  addClipTool,
  deleteClipsTool,
  moveClipTool,
  setClipTool,
  setTransitionTool,
  trimClipTool,
} from './clipTools';
import { type Heard, heard } from './heard';
import { projectView } from './projectView';
import { snapshotTool } from './snapshotTool';
import { type ClaudeLink, mcpJson, type Tool, withNote } from './tool';

/**
 * The Record type makes the compiler demand an entry for every McpToolName. runActionTool can be
 * named before it is defined because function declarations are hoisted.
 */
const TOOLS: Readonly<Record<McpToolName, Tool>> = {
  get_project: ({ ctx: { store } }) => mcpJson(projectView(store)),
  snapshot_frame: snapshotTool,
  run_action: runActionTool,
  set_playhead: ({ ctx: { store, clock } }, args) => {
    clock.pause();
    store.setPlayhead(Math.max(0, needNum(args, 'seconds')));
    return mcpText(`Playhead at ${store.playheadSec.toFixed(3)} s.`);
  },
  select_clips: ({ ctx: { store } }, args) => {
    const clipIds = strList(args, 'clipIds');
    // Clears the old selection, since the loop below only adds to it. An empty list therefore
    // deselects everything.
    store.selectClip(null);
    for (const id of clipIds) store.selectClip(id, true);
    return mcpJson({ selectedClipIds: store.selectedClipIds });
  },
  import_media: async ({ ctx: { store } }, args) => {
    const paths = strList(args, 'paths');
    const { result: media, said, refused } = await heard(() => importPaths(store, paths, false));
    const added = media.map(({ id, name, kind, durationSec }) => ({ id, name, kind, durationSec }));
    // An error only when something was refused and nothing came in. If one of two files is
    // refused, the other is listed as added and the reason stands in said.
    return { ...mcpJson({ added, said }), isError: refused && added.length === 0 };
  },
  add_clip: addClipTool,
  move_clip: moveClipTool,
  trim_clip: trimClipTool,
  delete_clips: deleteClipsTool,
  set_clip: setClipTool,
  set_transition: setTransitionTool,
  save_project: async ({ ctx: { store } }) => {
    const { result: isSaved, ...told } = await heard(() => saveProject(store));
    if (!isSaved) return failed('Not saved (the save dialog was cancelled, or writing failed).', told);
    // Comes after heard has stopped listening, so this line goes to the user and the assistant
    // gets its own text.
    ports.feedback.status(`Saved to ${store.projectPath}`);
    return mcpText(`Saved ${store.projectPath}.`);
  },
  export_video: async ({ exportVideo }) => {
    const { result: path, ...told } = await heard(exportVideo);
    if (path) return mcpText(`Exported ${path}.`);
    return failed('Not exported (refused, cancelled or failed: the Export page says why).', told);
  },
};

/** Runs one tool. Fails with a text for the assistant. */
export async function dispatchMcp(link: ClaudeLink, name: string, args: Args): Promise<McpToolResult> {
  // Asks for own keys only, so inherited names such as toString are not taken for tools. As this
  // function is async, a tool that throws at once also ends in a rejected promise.
  if (!Object.hasOwn(TOOLS, name)) throw new Error(`Unknown tool ${name}.`);
  return TOOLS[name as McpToolName](link, args);
}

/** The user was told why, at last. */
function failed(message: string, { said, refused }: Omit<Heard<unknown>, 'result'>): McpToolResult {
  // Only after a refusal is the last line said worth passing on; otherwise the message stands
  // alone.
  return withNote(mcpText(message, true), refused ? said.at(-1) : undefined);
}

async function runActionTool({ ctx }: ClaudeLink, args: Args): Promise<McpToolResult> {
  const action = needStr(args, 'action');
  if (!isMcpAction(action)) throw new Error(`${action} is not one of the actions run_action takes.`);
  if (!isOffered(action)) throw new Error(`${action} is not part of this version yet.`);
  const { said, refused } = await heard(() => runAction(action, ctx));
  // What was said replaces "done.", which appears only when there was silence. The state is read
  // after the action, so it shows its effect.
  return mcpText(`${action}: ${said.join(' ') || 'done.'} ${stateOf(ctx.store)}`, refused);
}

/** What most next steps depend on. */
function stateOf(store: ProjectStore): string {
  const { project, playheadSec, selectedClipIds } = store;
  const clips = `${project.clips.length} clips, ${selectedClipIds.length} selected`;
  return `Playhead ${playheadSec.toFixed(3)} s, ${clips}, length ${store.timelineDurationSec().toFixed(3)} s.`;
}
