import type { ActionId } from './actionIds';

/** Key chords and what they do; of an action's chords the first is the one shown to the user. */
export type Hotkeys = Readonly<Record<string, ActionId>>;

/**
 * A chord is the held modifiers in the order Ctrl, Alt, Shift and the code that the key's letter has on an English
 * keyboard. Ctrl stands for the Command key on macOS.
 */
export const DEFAULT_HOTKEYS: Hotkeys = {
  Space: 'playback.toggle',
  KeyJ: 'playback.shuttleBack',
  KeyK: 'playback.stop',
  KeyL: 'playback.shuttleForward',
  KeyM: 'marker.toggle',
  'Shift+ArrowUp': 'playhead.prevMarker',
  'Shift+ArrowDown': 'playhead.nextMarker',
  KeyX: 'edit.cut',
  'Shift+KeyX': 'edit.smartCut',
  'Alt+KeyX': 'edit.cutBack',
  'Alt+Shift+KeyX': 'edit.cutBackAll',
  'Shift+KeyQ': 'edit.speedQuiet',
  KeyC: 'edit.copy',
  KeyV: 'edit.paste',
  KeyZ: 'edit.undo',
  'Shift+KeyZ': 'edit.redo',
  KeyE: 'event.add',
  'Shift+KeyE': 'tint.addEvent',
  KeyF: 'flags.drop',
  'Shift+KeyF': 'flags.add',
  'Shift+KeyW': 'view.toggleSpectrum',
  KeyG: 'ghost.toggle',
  KeyA: 'anchor.toggle',
  Delete: 'edit.delete',
  Backspace: 'edit.delete',
  'Alt+Delete': 'edit.rippleDelete',
  'Alt+Backspace': 'edit.rippleDelete',
  'Ctrl+KeyZ': 'edit.undo',
  'Ctrl+KeyY': 'edit.redo',
  'Ctrl+Shift+KeyZ': 'edit.redo',
  'Ctrl+KeyA': 'edit.selectAll',
  'Ctrl+KeyC': 'edit.copy',
  'Ctrl+KeyV': 'edit.paste',
  Escape: 'edit.deselect',
  KeyN: 'edit.toggleSnapping',
  ArrowLeft: 'playhead.frameBack',
  ArrowRight: 'playhead.frameForward',
  'Shift+ArrowLeft': 'playhead.secondBack',
  'Shift+ArrowRight': 'playhead.secondForward',
  'Ctrl+ArrowLeft': 'edit.closeGapLeft',
  'Alt+ArrowLeft': 'playhead.pageBack',
  'Alt+ArrowRight': 'playhead.pageForward',
  'Shift+Comma': 'playhead.prevCut',
  'Shift+Period': 'playhead.nextCut',
  Comma: 'playhead.prevCut',
  Period: 'playhead.nextCut',
  Home: 'playhead.toStart',
  End: 'playhead.toEnd',
  Equal: 'timeline.zoomIn',
  Minus: 'timeline.zoomOut',
  'Ctrl+KeyN': 'project.new',
  'Ctrl+KeyO': 'project.open',
  'Ctrl+KeyS': 'project.save',
  'Ctrl+Shift+KeyS': 'project.saveAs',
  'Ctrl+KeyI': 'media.import',
  'Ctrl+KeyB': 'storyboard.new',
  'Ctrl+KeyT': 'title.new',
  'Ctrl+Shift+KeyT': 'title.newCard',
  'Ctrl+Shift+KeyH': 'highlight.new',
  'Ctrl+Shift+KeyB': 'shape.newRect',
  'Ctrl+KeyR': 'capture.record',
  'Ctrl+Shift+KeyR': 'capture.recordAsk',
  'Ctrl+KeyE': 'project.export',
  'Ctrl+Shift+KeyE': 'project.publish',
  'Ctrl+Shift+KeyC': 'preview.copyFrame',
  'Ctrl+Semicolon': 'guides.toggleVisible',
  'Ctrl+Comma': 'panel.toggleSettings',
  'Ctrl+Digit0': 'settings.resetUiScale',
};

const MAC_NAMES: Readonly<Record<string, string>> = { Ctrl: 'Cmd', Alt: 'Option' };

const CODE_NAMES: Readonly<Record<string, string>> = {
  Space: 'Space',
  Delete: 'Del',
  Backspace: 'Backspace',
  Escape: 'Esc',
  ArrowLeft: 'Left',
  ArrowRight: 'Right',
  ArrowUp: 'Up',
  ArrowDown: 'Down',
  Equal: '=',
  Minus: '-',
  Comma: ',',
  Period: '.',
  Home: 'Home',
  End: 'End',
  Semicolon: ';',
};

/** The words on the key caps that run an action, such as Ctrl, Shift and S; none when no keys do. */
export function keysFor(
  actionId: ActionId,
  platform: string,
  hotkeys: Hotkeys = DEFAULT_HOTKEYS,
): readonly string[] {
  const chord = Object.keys(hotkeys).find((one) => hotkeys[one] === actionId);
  return chord?.split('+').map((part) => keyCap(part, platform)) ?? [];
}

/** The words on one key cap. */
export function keyCap(part: string, platform: string): string {
  const onMac = platform === 'darwin' ? MAC_NAMES[part] : undefined;
  return onMac ?? CODE_NAMES[part] ?? part.replace(/^(Key|Digit)(?=.$)/, '');
}
