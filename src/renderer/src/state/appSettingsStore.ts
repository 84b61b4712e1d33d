import {
  type AppChoices,
  type AppSettings,
  type ChoiceId,
  type ChoiceValue,
  choiceDef,
  clampSetting,
  isOption,
  parseAppChoices,
  parseAppSettings,
  type SettingId,
  settingDef,
} from './appSettings';
import { ports } from './ports';

// The preferences in force, read from the window's storage once and written whole on every change. Whoever
// changes one notifies the store, which is how the views that show it hear of it.

const SETTINGS_KEY = 'sorvane.settings';
const SOUNDS_KEY = 'velloc.clickSounds';

interface Preferences {
  readonly settings: AppSettings;
  readonly choices: AppChoices;
}

let current: Preferences | null = null;

/** Reads what is stored. The first question does so by itself. */
export function loadAppSettings(): Preferences {
  const stored = readStored();
  current = { settings: parseAppSettings(stored), choices: parseAppChoices(stored) };
  return current;
}

export function appSetting(id: SettingId): number {
  return preferences().settings[id];
}

export function appChoice<Id extends ChoiceId>(id: Id): AppChoices[Id] {
  return preferences().choices[id];
}

/** Takes the nearest allowed value; true when that is a change. */
export function setAppSetting(id: SettingId, value: number): boolean {
  const { settings, choices } = preferences();
  const allowed = clampSetting(settingDef(id), value);
  if (allowed === settings[id]) return false;
  save({ settings: { ...settings, [id]: allowed }, choices });
  return true;
}

export function setAppChoice<Id extends ChoiceId>(id: Id, value: ChoiceValue<Id>): boolean {
  const { settings, choices } = preferences();
  if (value === choices[id] || !isOption(choiceDef(id), value)) return false;
  save({ settings, choices: { ...choices, [id]: value } });
  return true;
}

export function spectrumShown(): boolean {
  return appChoice('soundView') === 'spectrum';
}

/** Whether the preview shows captions; the timeline and exports always have them. */
export function captionsShown(): boolean {
  return appChoice('previewCaptions') === 'show';
}

/** Keeps the window's zoom at the Interface Size. */
export function watchUiScale(store: { subscribe(listener: () => void): unknown }): void {
  let applied: number | null = null;
  const apply = () => {
    const factor = appSetting('uiScale') / 100;
    if (factor === applied) return;
    applied = factor;
    ports.main.setUiScale(factor);
  };
  apply();
  store.subscribe(apply);
}

export function loadSoundsSetting(): boolean {
  return (ports.storage.getItem(SOUNDS_KEY) ?? '1') === '1';
}

export function saveSoundsSetting(on: boolean): void {
  ports.storage.setItem(SOUNDS_KEY, on ? '1' : '0');
}

function preferences(): Preferences {
  return current ?? loadAppSettings();
}

function readStored(): unknown {
  try {
    return JSON.parse(ports.storage.getItem(SETTINGS_KEY) ?? '');
  } catch {
    return null;
  }
}

function save(preferences: Preferences): void {
  current = preferences;
  ports.storage.setItem(SETTINGS_KEY, JSON.stringify({ ...preferences.settings, ...preferences.choices }));
}
