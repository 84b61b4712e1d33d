/*
 * Holds the words of the shortcut list and turns them into rows with key caps for one platform. A
 * source row names either an action, whose caps `keysFor` looks up, or literal key words, which go
 * through `keyCap` one by one. Rows that depend on an action that is not offered drop out first.
 * The others keep the order of the table, which the card shows as its order by task.
 */
import type { ActionId } from '#shared/actions/actionIds';
import { keyCap, keysFor } from '#shared/actions/hotkeys';
import { isOffered } from '../../input/dispatcher';

/** One line of the keys card. */
export interface KeyRow {
  /** The words on the key caps. */
  readonly keys: readonly string[];
  readonly text: string;
}

/** An action brings its own keys. `needs` is what must be there for a row whose keys do something else then. */
type RowSource = readonly [keys: ActionId | readonly string[], text: string, needs?: ActionId];

/**
 * An action may stand here more than once with other words, as 'edit.cutBack' and 'flags.add' do,
 * so it can't serve as a row's identity. Mouse rows need a word that `MOUSE_WORDS` in keysOrder.ts
 * knows, such as 'Drag' or 'Wheel'; without one they sort among the named keys.
 */
const ROWS: readonly RowSource[] = [
  ['playback.toggle', 'Play / pause'],
  ['edit.cut', 'Cut selected clip'],
  ['edit.smartCut', 'Cut every track'],
  ['edit.cutBack', 'Cut, delete back to prior cut'],
  ['edit.cutBackAll', 'Cut all, delete back to prior cut'],
  ['edit.speedQuiet', 'Quiet parts (3 s+) play 5x'],
  ['event.add', 'Add an event at the playhead (selects the clip under it)'],
  ['tint.addEvent', 'Add a Tint Track event at the playhead (fades, colour changes)'],
  ['flags.drop', 'Drop a flag'],
  ['flags.add', 'Second flag: flag the area'],
  [['Space'], 'With two flags: play the area'],
  ['edit.cutBack', 'With two flags: delete the area, close gap'],
  [['Esc'], 'With flags: remove them'],
  ['ghost.toggle', 'Ghost the frame (again: remove)'],
  ['anchor.toggle', 'Cross fade anchor on the clip (again: remove)'],
  ['view.toggleSpectrum', 'Audio clips: waveform / spectrum'],
  ['flags.add', 'With a ghost: flag from the ghost', 'ghost.toggle'],
  ['edit.delete', 'Delete'],
  ['edit.rippleDelete', 'Delete, close gap'],
  ['edit.closeGapLeft', 'Slide selection left, flush'],
  ['playhead.secondBack', 'Back one second'],
  ['playhead.secondForward', 'Forward one second'],
  ['playhead.pageBack', 'Back one timeline width'],
  ['playhead.pageForward', 'Forward one timeline width'],
  ['playhead.prevCut', 'Previous cut'],
  ['playhead.nextCut', 'Next cut'],
  ['edit.undo', 'Undo'],
  ['edit.redo', 'Redo'],
  ['edit.toggleSnapping', 'Snapping'],
  ['edit.copy', 'Copy clips'],
  ['edit.paste', 'Paste at the playhead'],
  ['title.new', 'New title'],
  ['title.newCard', 'New title card'],
  ['highlight.new', 'New highlight'],
  ['shape.newRect', 'New rectangle'],
  ['capture.record', 'Record / stop'],
  ['capture.recordAsk', 'Record, pick devices'],
  [['Right Drag'], 'Pan the timeline'],
  [['Alt', 'Left Drag'], 'Pan the timeline'],
  [['Wheel'], 'Scroll the tracks; on the ruler, zoom'],
  [['Ctrl', 'Wheel'], 'Zoom the timeline'],
  [['Shift', 'Wheel'], 'Scroll in time'],
  [['Double Click'], 'Select related clips'],
  [['Drag Empty'], 'Box select'],
  [['Shift', 'Drag Empty'], 'Box: add to selection'],
  [['Ctrl', 'Click / Drag'], 'Toggle clips in / out'],
  [['Edge Drag'], 'Trim, or stretch a graphic'],
  [['Click Clip'], 'Show its details here'],
  [['Header Edge'], 'Drag: resize a track row'],
  [['Shift', 'Header Edge'], 'Drag: resize every row'],
  [['Panel Border'], 'Drag: resize; double-click: reset'],
  [['Drop Files'], 'Import; on the timeline or preview, place'],
];

/** The shortcuts of everything that is offered, in the order of the jobs. */
export function buildRows(platform: string): KeyRow[] {
  // A string is an action and must be offered itself; an array of literal words has nothing to ask
  // for. The row 'With a ghost: flag from the ghost' stays only while both 'flags.add' and
  // 'ghost.toggle' are offered.
  return ROWS.filter(([keys, , needs]) => isThere(needs) && (typeof keys !== 'string' || isThere(keys))).map(
    ([keys, text]) => ({
      text,
      keys: typeof keys === 'string' ? keysFor(keys, platform) : keys.map((key) => keyCap(key, platform)),
    }),
  );
}

/**
 * No action counts as there, which lets rows without `needs` through.
 */
function isThere(action: ActionId | undefined): boolean {
  return action === undefined || isOffered(action);
}
