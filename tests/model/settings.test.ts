/*
 * Checks how stored settings are read, repaired, written and applied. Each test that needs storage
 * takes the stored map of a new editor, puts raw text in it and loads the settings from there.
 */
import { expect, test, vi } from 'vitest';
import { CHOICE_DEFS, clampSetting, SETTING_DEFS, settingDef } from '#window/state/appSettings';
import {
  appChoice,
  appSetting,
  loadAppSettings,
  loadSoundsSetting,
  setAppChoice,
  setAppSetting,
  watchUiScale,
} from '#window/state/appSettingsStore';
import { newEditor } from '../support/editor';

const KEY = 'sorvane.settings';

// The cases cover both limits, a half that rounds up, a value that is no number and falls back to
// the default, and steps: 103 goes to 105. The sum 0.1 + 0.2 must come out as exactly 0.3, since
// toBe allows no remainder.
test.each([
  ['onionOpacity', 0, 1],
  ['onionOpacity', 80, 50],
  ['onionOpacity', 12.5, 13],
  ['onionOpacity', 'x', 30],
  ['scaleStep', 0.04, 0.1],
  ['scaleStep', 0.1 + 0.2, 0.3],
  ['uiScale', 103, 105],
] as const)('%s of %s is read as %s', (id, value, allowed) => {
  expect(clampSetting(settingDef(id), value)).toBe(allowed);
});

test('a stored record is repaired, and the first change writes it whole', () => {
  const { stored } = newEditor();
  expect([appSetting('keyRampSec'), appChoice('guideKeysCorner')]).toEqual([2, 'top-right']);
  // Setting the value it already has reports no change and writes nothing.
  expect(setAppSetting('keyRampSec', 2)).toBe(false);
  expect(stored.size).toBe(0);

  const record = {
    onionOpacity: 99,
    guideSnapPx: 'x',
    guideKeysCorner: 'middle',
    soundView: 'spectrum',
    old: 1,
  };
  stored.set(KEY, JSON.stringify(record));
  loadAppSettings();
  expect([appSetting('onionOpacity'), appSetting('guideSnapPx')]).toEqual([50, 10]);
  expect([appChoice('guideKeysCorner'), appChoice('soundView')]).toEqual(['top-right', 'spectrum']);

  expect(setAppChoice('soundView', 'wave')).toBe(true);
  const ids = [...SETTING_DEFS, ...CHOICE_DEFS].map(({ id }) => id);
  // The written record has every known id in the order of the definitions, and the unknown key old
  // is gone.
  expect(Object.keys(JSON.parse(stored.get(KEY) ?? ''))).toEqual(ids);
});

test('a record that is no JSON counts as none', () => {
  const { stored } = newEditor();
  stored.set(KEY, '{"uiScale":');
  loadAppSettings();
  expect(appSetting('uiScale')).toBe(100);
});

test('the interface size is applied at the start and after each change of it', () => {
  const setUiScale = vi.fn();
  const { store } = newEditor({ setUiScale });
  watchUiScale(store);
  // Nothing has changed since the start, so this must not apply the size again. The percentage is
  // passed on as a factor: 150 becomes 1.5.
  store.notify();
  setAppSetting('uiScale', 150);
  store.notify();
  expect(setUiScale.mock.calls).toEqual([[1], [1.5]]);
});

test('click sounds are on unless switched off', () => {
  const { stored } = newEditor();
  expect(loadSoundsSetting()).toBe(true);
  stored.set('velloc.clickSounds', 'true');
  expect(loadSoundsSetting()).toBe(false);
});
