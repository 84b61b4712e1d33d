/*
 * Lists the app actions that an assistant may run, each as an id with the sentence that explains
 * it, and derives from that one list both a type and a runtime check. The satisfies clause makes
 * an id that is no ActionId a compile error, while the entries keep their literal ids for the
 * type. mcpTools.ts builds its run_action tool from the same list: the ids become the allowed
 * values of its argument, and ids and sentences are joined into its description. So a new, removed
 * or reworded entry changes what an assistant is offered without an edit there.
 */
import type { ActionId } from '../actions/actionIds';

/** What an assistant may have done as if by a key, in the words that it reads. Saving and exporting are tools. */
export const MCP_ACTIONS = [
  { id: 'playback.toggle', what: 'Play / pause from the playhead.' },
  { id: 'playback.stop', what: 'Stop playback.' },
  { id: 'playback.wrapNormal', what: 'At the end: Normal, playback stops at the end.' },
  { id: 'playback.wrapAuto', what: 'At the end: Auto Wrap, playback loops at the end (the default).' },
  {
    id: 'playback.wrapEnd',
    what: 'At the end: End Wrap, the first 2 s of sound play after the end, then it stops.',
  },
  { id: 'edit.cut', what: 'Cut the selected clips at the playhead (or the top clip under it).' },
  { id: 'edit.smartCut', what: 'Cut every clip on every unlocked track at the playhead.' },
  {
    id: 'edit.cutBack',
    what: 'Cut at the playhead and delete back to the previous cut on the selected / top clip.',
  },
  { id: 'edit.cutBackAll', what: 'Cut every track at the playhead and delete back to the previous cut.' },
  { id: 'edit.speedQuiet', what: 'Speed Up Quiet: quiet stretches of 3 s+ play at 5x, talk at 1x.' },
  { id: 'edit.delete', what: 'Delete the selected clips, leaving the gap.' },
  { id: 'edit.rippleDelete', what: 'Delete the selected clips and close the gap.' },
  { id: 'edit.undo', what: 'Undo the last edit.' },
  { id: 'edit.redo', what: 'Redo.' },
  { id: 'edit.selectAll', what: 'Select every clip.' },
  { id: 'edit.deselect', what: 'Select nothing.' },
  { id: 'edit.copy', what: 'Copy the selected clips.' },
  { id: 'edit.paste', what: 'Paste the copied clips at the playhead.' },
  { id: 'edit.closeGapLeft', what: 'Slide the selection left to close the gap before it.' },
  { id: 'edit.toggleSnapping', what: 'Snapping on / off.' },
  { id: 'playhead.toStart', what: 'Playhead to the start.' },
  { id: 'playhead.toEnd', what: 'Playhead to the end.' },
  { id: 'playhead.prevCut', what: 'Playhead to the previous cut.' },
  { id: 'playhead.nextCut', what: 'Playhead to the next cut.' },
  { id: 'playhead.prevMarker', what: 'Playhead to the previous marker.' },
  { id: 'playhead.nextMarker', what: 'Playhead to the next marker.' },
  { id: 'marker.toggle', what: 'Add a marker at the playhead, or remove the one there.' },
  { id: 'flags.drop', what: 'Drop a flag at the playhead (F).' },
  { id: 'flags.add', what: 'Second flag: flags the area between the two (Shift+F).' },
  { id: 'flags.clear', what: 'Remove the flags.' },
  { id: 'flags.deleteArea', what: 'Delete the flagged area on every unlocked track and close the gap.' },
  { id: 'flags.playArea', what: 'Play the flagged area.' },
  {
    id: 'ghost.toggle',
    what: 'Ghost on / off: the frame under the playhead held as an outline over the preview.',
  },
  {
    id: 'anchor.toggle',
    what: 'Cross fade anchor at the playhead on the clip there (first half: start anchor, second half: end anchor; on an anchor: remove it). Moving a clip so a start anchor meets an end anchor cross fades on those frames.',
  },
  { id: 'event.add', what: 'Add a zoom / move event on the selected clip at the playhead.' },
  { id: 'tint.addTrack', what: 'Add the Tint Track (colours the whole picture) and open its panel.' },
  { id: 'tint.addEvent', what: 'Add a Tint Track event at the playhead (it starts with the look there).' },
  { id: 'tint.toggle', what: 'Turn the Tint Track on or off.' },
  { id: 'title.new', what: 'New title over the picture at the playhead.' },
  { id: 'title.newCard', what: 'New title card at the playhead.' },
  { id: 'storyboard.new', what: 'New storyboard page at the playhead.' },
  { id: 'track.addVideo', what: 'Add a video track.' },
  { id: 'track.addAudio', what: 'Add an audio track.' },
  { id: 'canvas.portrait', what: 'Canvas 1080 x 1920 (tall).' },
  { id: 'canvas.landscape', what: 'Canvas 1920 x 1080 (wide).' },
  { id: 'timeline.zoomIn', what: 'Zoom the timeline in.' },
  { id: 'timeline.zoomOut', what: 'Zoom the timeline out.' },
  { id: 'captions.toggleVisible', what: 'Captions in the preview on / off.' },
  { id: 'guides.toggleVisible', what: 'Guides on / off.' },
] as const satisfies readonly { readonly id: ActionId; readonly what: string }[];

/**
 * The union of just the listed ids, taken from the entries, so it follows the list by itself. If
 * the list were annotated with a type in place of satisfies, this would widen to the whole
 * ActionId, and code could no longer tell the offered actions from the rest.
 */
export type McpActionId = (typeof MCP_ACTIONS)[number]['id'];

/**
 * Narrows a string from outside to a listed id. An ActionId that the list leaves out gives false
 * as well, so this tells what is offered, not what exists. The match is exact: 'edit.undo' passes,
 * while 'edit.Undo' and an empty string do not.
 */
export function isMcpAction(id: string): id is McpActionId {
  return MCP_ACTIONS.some((action) => action.id === id);
}
