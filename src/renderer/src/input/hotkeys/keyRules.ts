import { letterOf } from '#desktop/page/browserKeys';
import type { ActionId } from '#shared/actions/actionIds';
import { DEFAULT_HOTKEYS } from '#shared/actions/hotkeys';
import { flaggedArea } from '../../state/ops/marks/flags';
import type { ProjectStore } from '../../state/projectStore';

/** Actions that run once however long their key is held; all others repeat with the keyboard. */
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
  'preview.copyFrame',
  // Each opens a dialog of the system, which takes the keyboard only after a moment.
  'project.open',
  'project.save',
  'project.saveAs',
  'media.import',
]);

/** What the same keys do to text, here or in other programs: Ctrl+B and Ctrl+I stand for bold and italic. */
const TEXT_EDITS: ReadonlySet<ActionId> = new Set<ActionId>([
  'edit.undo',
  'edit.redo',
  'edit.selectAll',
  'edit.copy',
  'edit.paste',
  'edit.closeGapLeft',
  'storyboard.new',
  'media.import',
]);

/** Signs that are bound to actions lie elsewhere on other keyboards. */
const SIGN_CODES: Readonly<Record<string, string>> = {
  ',': 'Comma',
  '.': 'Period',
  ';': 'Semicolon',
  '-': 'Minus',
  '=': 'Equal',
  '+': 'Equal',
};

type KeyPress = Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'>;

/** What the table of keys binds to a press. Some keyboards have a bound sign only with Shift. */
export function boundAction(press: KeyPress, onMac: boolean): ActionId | undefined {
  const { key, code, ctrlKey, metaKey, altKey, shiftKey } = press;
  // There the two together are the system's.
  if (onMac && ctrlKey && metaKey) return undefined;
  const bound = DEFAULT_HOTKEYS[eventToChord(press, onMac)];
  if (bound || !shiftKey || !(key in SIGN_CODES)) return bound;
  return DEFAULT_HOTKEYS[eventToChord({ key, code, ctrlKey, metaKey, altKey, shiftKey: false }, onMac)];
}

/** Whether a press that is bound to this action has no meaning in a field, so that it works from there, too. */
export function worksFromFields(id: ActionId, { ctrlKey, metaKey }: KeyPress): boolean {
  return (ctrlKey || metaKey) && !TEXT_EDITS.has(id);
}

/** The press as the table of keys writes it. */
export function eventToChord(press: KeyPress, onMac: boolean): string {
  const modifiers = [
    (onMac ? press.metaKey : press.ctrlKey) && 'Ctrl',
    press.altKey && 'Alt',
    press.shiftKey && 'Shift',
  ];
  return [...modifiers.filter(Boolean), codeFor(press)].join('+');
}

/** The code of the key that has this letter or sign on an English keyboard. */
function codeFor(press: KeyPress): string {
  const { key, code, shiftKey } = press;
  const letter = letterOf(press);
  if (/^[a-z]$/.test(letter)) return `Key${letter.toUpperCase()}`;
  const sign = shiftKey ? undefined : SIGN_CODES[key];
  // Where English keyboards have a letter, others may have a sign.
  return sign ?? (code.startsWith('Key') && key.length === 1 ? key : code);
}

/** While flags are down, three keys work on them instead. */
export function flagKeyAction(id: ActionId, store: ProjectStore): ActionId {
  if (id === 'edit.deselect') return store.view.flags.length > 0 ? 'flags.clear' : id;
  if (id !== 'playback.toggle' && id !== 'edit.cutBack') return id;
  if (!flaggedArea(store)) return id;
  return id === 'playback.toggle' ? 'flags.playArea' : 'flags.deleteArea';
}
