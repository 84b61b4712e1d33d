// The tools that an assistant sees. The descriptions are its manual: it gets them word for word.

import { MCP_ACTIONS } from './mcpActions';

/**
 * The part of JSON Schema that an argument can use; another kind needs a member here first. A
 * number without a description does not compile. A list or a boolean has no place for one, so the
 * tool's own description must explain it, as delete_clips does for ripple.
 */
type Property =
  | { readonly type: 'number'; readonly description: string }
  | { readonly type: 'string'; readonly description?: string; readonly enum?: readonly string[] }
  | { readonly type: 'array'; readonly items: { readonly type: 'string' } }
  | { readonly type: 'boolean' };

export interface McpTool {
  readonly name: string;
  readonly description: string;
  /** A JSON Schema. What lies outside of an argument's range is for the window to see to. */
  readonly inputSchema: {
    readonly type: 'object';
    readonly properties: Readonly<Record<string, Property>>;
    /**
     * Each name here must also be a key of properties, which the type does not check. With
     * additionalProperties false, a required name that is no property makes a schema that no
     * arguments can meet.
     */
    readonly required: readonly string[];
    readonly additionalProperties: false;
  };
}

/**
 * Needs as const: otherwise type would widen to string and no longer fit Property. The same object
 * serves several tools, so a change here reaches all of them.
 */
const TEXTS = { type: 'array', items: { type: 'string' } } as const;
/**
 * Spread into the properties of tools that work on one clip. It only describes the argument; each
 * of those tools still has to name clipId in its required list.
 */
const CLIP = { clipId: { type: 'string', description: 'Clip id.' } } as const;

/**
 * Built once when the module loads, and sent as it stands, in this order, in answer to tools/list.
 * The run_action entry is put together from MCP_ACTIONS, so its text runs "playback.toggle (Play /
 * pause from the playhead.); playback.stop (Stop playback.)" and so on, and its enum holds the
 * same ids in the same order.
 */
export const MCP_TOOLS = [
  tool(
    'get_project',
    'The open edit as JSON: canvas, length, playhead, tracks (top first), media in the bin, clips (id, track, ' +
      'start / end on the timeline, the part of the file used, speed, volume, scale, position, transitions, link ' +
      'group), markers, selection, flags and ghost. Read this first; the ids it gives are what the other tools take.',
  ),
  tool(
    'snapshot_frame',
    'A picture of the frame at a time (default: the playhead), exactly as the preview shows it, as a JPEG. Moves ' +
      'the playhead there.',
    { seconds: { type: 'number', description: 'Timeline time. Omit for the playhead.' } },
  ),
  tool(
    'run_action',
    "Run one of the app's named actions, the same as its key or button. Most work on the selection or at the " +
      'playhead, so use select_clips / set_playhead first. Actions: ' +
      MCP_ACTIONS.map(({ id, what }) => `${id} (${what})`).join('; '),
    { action: { type: 'string', enum: MCP_ACTIONS.map(({ id }) => id), description: 'The action id.' } },
    ['action'],
  ),
  tool(
    'set_playhead',
    'Move the playhead (pauses playback). Snaps to a frame.',
    { seconds: { type: 'number', description: 'Timeline time.' } },
    ['seconds'],
  ),
  tool(
    'select_clips',
    'Select clips by id (linked picture / sound partners are selected with them). An empty list selects nothing.',
    { clipIds: TEXTS },
    ['clipIds'],
  ),
  tool(
    'import_media',
    'Add files to the media bin by absolute path (video, audio, pictures, .srt captions). Returns the new media ' +
      'ids. Does not place them on the timeline: use add_clip.',
    { paths: TEXTS },
    ['paths'],
  ),
  tool(
    'add_clip',
    'Place media from the bin on the timeline. A movie with sound also gets its sound on an audio track, linked. ' +
      'Anything already there is overwritten. Returns the new clip ids.',
    {
      assetId: { type: 'string', description: 'Media id from get_project.' },
      startSeconds: { type: 'number', description: 'Where it starts on the timeline.' },
      trackId: { type: 'string', description: 'Track id. Omit to pick the usual track for the media.' },
    },
    ['assetId', 'startSeconds'],
  ),
  tool(
    'move_clip',
    'Move a clip (and its linked partners) to a new start time, and optionally to another track of the same kind. ' +
      'Dropped over one end of another clip it cross fades with it; anything else underneath is overwritten, as ' +
      'when dragging.',
    {
      ...CLIP,
      startSeconds: { type: 'number', description: 'New start on the timeline.' },
      trackId: { type: 'string', description: 'Track id of the same kind. Omit to stay on its track.' },
    },
    ['clipId', 'startSeconds'],
  ),
  tool(
    'trim_clip',
    "Move a clip's start and / or end on the timeline, keeping the picture in place (like dragging its edge): " +
      "earlier start or later end brings back cut-off media. Stops at the file's ends and at neighbouring clips; " +
      'linked partners on the same edge follow. Returns where the edges ended up.',
    {
      ...CLIP,
      startSeconds: { type: 'number', description: 'New start (timeline).' },
      endSeconds: { type: 'number', description: 'New end (timeline).' },
    },
    ['clipId'],
  ),
  tool(
    'delete_clips',
    'Delete clips (with their linked partners). ripple true closes the gap they leave.',
    { clipIds: TEXTS, ripple: { type: 'boolean' } },
    ['clipIds'],
  ),
  tool(
    'set_clip',
    "Change a clip's settings (linked partners too where it applies). speed: 0.1 to 30 (2 = twice as fast). " +
      'volume: 0 to 4 (1 = as recorded). scale: picture size (1 = as fitted). x, y: picture centre offset in ' +
      "canvas pixels. Scale and position apply at the playhead (or the clip's own values before its first event).",
    {
      ...CLIP,
      speed: { type: 'number', description: 'Playback speed.' },
      volume: { type: 'number', description: 'Volume.' },
      scale: { type: 'number', description: 'Picture scale.' },
      x: { type: 'number', description: 'Picture x offset.' },
      y: { type: 'number', description: 'Picture y offset.' },
    },
    ['clipId'],
  ),
  tool(
    'set_transition',
    "Set the transition at a clip's start (in) or end (out). Where two clips touch, the join belongs to the later " +
      "clip's start. kind none removes it.",
    {
      ...CLIP,
      edge: { type: 'string', enum: ['in', 'out'] },
      kind: { type: 'string', enum: ['crossfade', 'fadeBlack', 'none'] },
      seconds: { type: 'number', description: 'Length, 0.1 to 5. Default 1.' },
    },
    ['clipId', 'edge', 'kind'],
  ),
  tool('save_project', 'Save the project to its file (asks where in the app if it was never saved).'),
  tool(
    'export_video',
    'Export the edit to a video file, as the Export page does (its quality, loudness, captions settings). Goes to ' +
      'the export destination; if none is chosen yet a save dialog opens in the app. Waits until it is written and ' +
      'returns the path.',
  ),
] as const;

/**
 * A union of the literal names, which works only because tool() carries each Name into its return
 * type. Were that a plain McpTool, this would be string, and CallTool would accept any name.
 */
export type McpToolName = (typeof MCP_TOOLS)[number]['name'];

/**
 * Takes unknown because the name comes straight from a client's message. Strict comparison with
 * strings turns away numbers, objects and undefined without a check of their type. In
 * mcpProtocol.ts it stands before callTool, so an unlisted name never gets that far.
 */
export function isMcpTool(name: unknown): name is McpToolName {
  return MCP_TOOLS.some((one) => one.name === name);
}

/**
 * Fills in the parts of the schema that are the same for every tool. Without the last two
 * arguments, as for get_project or save_project, the schema allows nothing but an empty object.
 * With only required left out, as for snapshot_frame, every argument is optional. Being a function
 * declaration, it can be used by MCP_TOOLS above it.
 */
function tool<const Name extends string>(
  name: Name,
  description: string,
  properties: Readonly<Record<string, Property>> = {},
  required: readonly string[] = [],
): McpTool & { readonly name: Name } {
  return {
    name,
    description,
    inputSchema: { type: 'object', properties, required, additionalProperties: false },
  };
}
