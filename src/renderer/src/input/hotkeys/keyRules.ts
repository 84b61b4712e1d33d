import type { ActionId } from '#shared/actions/actionIds';
import { halfFrame } from '#shared/project/time';
import { currentFlagRange, hasFlags } from '../../state/flags';

/** These run once however long their key is held; all others repeat with the keyboard. */
export const NO_REPEAT: ReadonlySet<ActionId> = new Set<ActionId>([
  'playback.toggle',
  'playback.shuttleBack',
  'playback.shuttleForward',
  'marker.toggle',
  'flags.playArea',
  'flags.deleteArea',
  'ghost.toggle',
  'anchor.toggle',
  'edit.cutBack',
  'edit.cutBackAll',
  'edit.speedQuiet',
  'edit.undo',
  'edit.redo',
  'edit.paste',
  // Each opens a dialog of the system, which takes the keyboard only after a moment.
  'project.open',
  'project.save',
  'project.saveAs',
  'media.import',
]);

type KeyPress = Pick<KeyboardEvent, 'code' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'>;

/** The press as the table of keys writes it: by the key's place, whatever letter the keyboard has there. */
export function eventToChord(press: KeyPress, onMac: boolean): string {
  const modifiers = [
    (onMac ? press.metaKey : press.ctrlKey) && 'Ctrl',
    press.altKey && 'Alt',
    press.shiftKey && 'Shift',
  ];
  return [...modifiers.filter(Boolean), press.code].join('+');
}

/** While flags are down, three keys work on them instead. */
export function flagKeyAction(id: ActionId, fps: number): ActionId {
  if (id === 'edit.deselect') return hasFlags() ? 'flags.clear' : id;
  if (id !== 'playback.toggle' && id !== 'edit.cutBack') return id;
  if (!currentFlagRange(halfFrame(fps))) return id;
  return id === 'playback.toggle' ? 'flags.playArea' : 'flags.deleteArea';
}
