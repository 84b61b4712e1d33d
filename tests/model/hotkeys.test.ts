/*
 * Checks which keys an action shows on a platform: the same action has Ctrl on linux and Cmd on
 * darwin, and one without keys gives an empty text.
 */
import { expect, test } from 'vitest';
import { keysFor } from '#shared/actions/hotkeys';

test.each([
  ['project.saveAs', 'linux', 'Ctrl+Shift+S'],
  ['project.saveAs', 'darwin', 'Cmd+Shift+S'],
  ['edit.cutBack', 'darwin', 'Option+X'],
  ['playhead.prevCut', 'win32', 'Shift+,'],
  ['settings.resetUiScale', 'linux', 'Ctrl+0'],
  ['edit.delete', 'linux', 'Del'],
  ['track.addVideo', 'linux', ''],
] as const)('%s on %s is shown as "%s"', (actionId, platform, keys) => {
  expect(keysFor(actionId, platform).join('+')).toBe(keys);
});
