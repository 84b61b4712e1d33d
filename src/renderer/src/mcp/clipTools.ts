// The tools that edit clips, the same way as keys and the pointer do. The user reads what was done.

import { findClips } from '#shared/project/clips';
import { clipEndSec } from '#shared/speed/clipTime';
import { clampTransitionSec } from '#shared/transitions/transitions';
import { type McpToolResult, mcpText } from '#shared/types/mcp';
import { type Clip, DEFAULT_TRANSITION_SEC, type Transition } from '#shared/types/project';
import { formatTimecode, plural, sentences } from '#shared/words';
import { moveClipTo, type PlaceResult, trimClipEdge } from '../state/ops/drag/byNumbers';
import { coveredText, noteClips } from '../state/ops/lay/covered';
import { setTransitionForSelected } from '../state/ops/transitions/edges';
import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import { expandLinked } from '../state/selection';
import { clipOrThrow, needNum, needStr, numArg, strArg, strList } from './args';
import { mcpJson, type Tool, withNote } from './tool';

/**
 * Looks up the media id and, if given, the track id before the project is touched, so a wrong id
 * throws with nothing placed.
 */
export const addClipTool: Tool = ({ ctx: { store } }, args) => {
  const assetId = needStr(args, 'assetId');
  const asset = store.getAsset(assetId);
  if (!asset) throw new Error(`No media ${assetId}. get_project lists the media ids.`);
  const trackId = strArg(args, 'trackId');
  if (trackId && !store.getTrack(trackId)) throw new Error(`No track ${trackId}.`);
  // A negative start counts as 0: -2 places the media at the very beginning.
  const startSec = Math.max(0, needNum(args, 'startSeconds'));
  // Noted while the project is still as it was. After the insert, the returned function is asked
  // about the added clips, and its answer becomes the note on what they covered.
  const coveredBy = noteClips(store.project);
  if (store.insertAssetAt(asset.id, startSec, trackId) === null) {
    throw new Error(`${asset.name} has no length, so there is nothing to place.`);
  }
  // The insert's own result is only compared with null; the ids of the added clips come from the
  // selection, so read it before anything else selects.
  const added = store.selectedClipIds;
  const covered = coveredText(store.project, coveredBy(added));
  return done({ added: edges(store, added) }, `placed ${asset.name} at ${startOf(store, added)}.`, covered);
};

/**
 * Moves one clip in time and, if trackId is given, to that track. The answer is built from the
 * project after the edit, so it shows the place the clip got rather than the one asked for.
 */
export const moveClipTool: Tool = ({ ctx: { store } }, args) => {
  const clip = clipOrThrow(store, needStr(args, 'clipId'));
  const startSec = needNum(args, 'startSeconds');
  const trackId = strArg(args, 'trackId');
  const coveredBy = noteClips(store.project);
  // The edit callback hands back only whether the move worked, so the reason is carried out
  // through this variable. Anything but ok ends in the error below and leaves the selection alone.
  let result: PlaceResult | undefined;
  store.edit(() => {
    result = moveClipTo(store.project, clip.id, startSec, trackId);
    return result.ok;
  });
  if (result?.ok !== true) throw new Error(`Not moved: ${result?.why}.`);
  store.selectClip(clip.id);
  // Clips linked with this one are counted in, both in the answer and when asking what was
  // covered.
  const moved = expandLinked(store.project, [clip.id]);
  const covered = coveredText(store.project, coveredBy(moved));
  const what = `moved ${mediaOf(store, clip)} to ${startOf(store, [clip.id])}.`;
  return done({ moved: edges(store, moved) }, what, covered);
};

export const trimClipTool: Tool = ({ ctx: { store } }, args) => {
  const clip = clipOrThrow(store, needStr(args, 'clipId'));
  const startSec = numArg(args, 'startSeconds');
  const endSec = numArg(args, 'endSeconds');
  // The left side is undefined only when both times are missing; a 0 counts as given.
  if ((startSec ?? endSec) === undefined) throw new Error('Give startSeconds, endSeconds or both.');
  // Both edges are trimmed within one edit, the start before the end, so the end meets a start
  // that has already been handled. The resulting times are read back afterwards.
  store.edit(() => {
    if (startSec !== undefined) trimClipEdge(store.project, clip.id, 'start', startSec);
    if (endSec !== undefined) trimClipEdge(store.project, clip.id, 'end', endSec);
    return true;
  });
  const trimmed = edges(store, expandLinked(store.project, [clip.id]));
  return done({ trimmed }, `trimmed ${mediaOf(store, clip)}.`);
};

export const deleteClipsTool: Tool = ({ ctx: { store, timeline } }, args) => {
  const clipIds = strList(args, 'clipIds');
  // Checks the whole list first, so one unknown id throws before any clip is deleted.
  for (const id of clipIds) clipOrThrow(store, id);
  // Only the boolean true closes the gap; the text "true" or a 1 does not.
  const ripple = args.ripple === true;
  if (!store.deleteClipIds(clipIds, ripple, (deltaSec) => timeline.shiftView(deltaSec))) {
    throw new Error('Nothing deleted (locked track?).');
  }
  tell(`deleted ${plural(clipIds.length, 'clip')}${ripple ? ' and closed the gap' : ''}.`);
  const gap = ripple ? ', gap closed' : '';
  // The number is that of the ids passed in: for two ids it says 2, however many linked partners
  // went with them.
  return mcpText(`Deleted ${clipIds.length} clip(s) and their linked partners${gap}.`);
};

/**
 * The setters used here work on the selection, which is why the clip is selected before any of
 * them runs. Arguments left out are not touched.
 */
export const setClipTool: Tool = ({ ctx: { store } }, args) => {
  const { id } = clipOrThrow(store, needStr(args, 'clipId'));
  store.selectClip(id);
  const [speed, volume, scale, x, y] = ['speed', 'volume', 'scale', 'x', 'y'].map((key) => numArg(args, key));
  // Each keeps to its own limits, and is an undo step of its own.
  const speeding = speed === undefined ? null : store.setSpeedForSelected(speed);
  // Each entry is a property's name if it changed, else something falsy that the filter drops. If
  // speed is refused and a new volume is accepted, the list is just "volume". The undefined checks
  // also keep a setter from running for a missing argument.
  const changed = [
    speeding?.changed && 'speed',
    volume !== undefined && store.setVolumeForSelected(volume) && 'volume',
    scale !== undefined && store.setScaleForSelected(scale) && 'scale',
    (x !== undefined || y !== undefined) && moveView(store, x, y) && 'position',
  ].filter(Boolean);
  // Looked up again by id, so that the speed and volume in the answer are those after the setters
  // ran.
  const clip = clipOrThrow(store, id);
  const [{ startSec, endSec }] = edges(store, [id]) as [ClipEdges];
  const now = { id, startSec, endSec, speed: clip.speed, volume: clip.volume, view: viewOf(store) };
  // A refusal of the speed goes before a mere note on it.
  const note = speeding?.refused ?? speeding?.note;
  // With nothing changed the user is told nothing, but the assistant still gets the state and the
  // note.
  if (changed.length === 0) return withNote(mcpJson(now), note);
  return done(now, `changed the ${changed.join(', ')} of ${mediaOf(store, clip)}.`, note);
};

export const setTransitionTool: Tool = ({ ctx: { store } }, args) => {
  const clip = clipOrThrow(store, needStr(args, 'clipId'));
  const edge = needStr(args, 'edge');
  const kind = needStr(args, 'kind');
  // Besides refusing other words, these checks narrow the text to the listed literals, which lets
  // the object below pass as a Transition.
  if (edge !== 'in' && edge !== 'out') throw new Error('edge must be in or out.');
  if (kind !== 'crossfade' && kind !== 'fadeBlack' && kind !== 'none') {
    throw new Error('kind must be crossfade, fadeBlack or none.');
  }
  // Without seconds the default length is used. For "none" the length is worked out too but goes
  // nowhere, as the transition is null.
  const durationSec = clampTransitionSec(numArg(args, 'seconds') ?? DEFAULT_TRANSITION_SEC);
  const transition: Transition | null = kind === 'none' ? null : { kind, durationSec };
  store.selectClip(clip.id);
  const isSet = setTransitionForSelected(store, edge, transition);
  if (!isSet) return mcpText('Already like that; nothing changed.');
  tell(`set the transition at the ${edge === 'in' ? 'start' : 'end'} of ${mediaOf(store, clip)}.`);
  return mcpText(`Transition set: ${edge} = ${transition ? `${kind} ${durationSec} s` : 'cut'}.`);
};

/** Answers the new state, and tells the user what was done. What neither would expect is told to both. */
function done(now: object, what: string, note?: string): McpToolResult {
  tell(sentences(what, note ?? ''));
  return withNote(mcpJson(now), note);
}

function tell(what: string): void {
  ports.feedback.status(`Vozero Zodi: ${what}`);
}

function mediaOf(store: ProjectStore, { assetId }: Clip): string {
  return store.getAsset(assetId)?.name ?? 'a clip';
}

function startOf({ project }: ProjectStore, clipIds: readonly string[]): string {
  // The first clip found stands for all of them; if none is found, the time shown is that of 0 s.
  const [clip] = findClips(project, clipIds);
  return formatTimecode(clip?.timelineStartSec ?? 0, project.canvas.fps);
}

/** A missing coordinate stays as it is. */
function moveView(store: ProjectStore, x: number | undefined, y: number | undefined): boolean {
  // The setter takes both coordinates, so the missing one is filled in from the current view: x 40
  // with a current y of -10 sends 40 and -10. Without a target clip it becomes 0.
  const now = viewOf(store);
  return store.setOffsetForSelected(x ?? now?.x ?? 0, y ?? now?.y ?? 0);
}

/** The scale and position that an edit at the playhead would change. */
function viewOf(store: ProjectStore) {
  const target = store.eventTargetClip();
  // The answer of setClipTool then carries a view of null.
  if (!target) return null;
  const { scale, x, y } = store.editValuesFor(target);
  return { scale, x, y };
}

interface ClipEdges {
  readonly id: string;
  readonly trackId: string;
  readonly startSec: number;
  readonly endSec: number;
  readonly transitionIn: Transition | null;
}

/**
 * Reads the project at the moment of the call, so call it after the edit whose outcome it should
 * show.
 */
function edges({ project }: ProjectStore, clipIds: readonly string[]): ClipEdges[] {
  return findClips(project, clipIds).map((clip) => ({
    id: clip.id,
    trackId: clip.trackId,
    startSec: clip.timelineStartSec,
    endSec: clipEndSec(clip),
    transitionIn: clip.transitionIn ?? null,
  }));
}
