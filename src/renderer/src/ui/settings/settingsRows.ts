/*
 * Lists the makers of the settings rows, in page order: numbers, choices, then the special ones.
 * Each maker ties a row to the stored settings: a commit is stored, announced in the status line
 * and passed on to the window through the project store. In the other direction `shown` and
 * `follow` read the stored value back into the row.
 */
import { status } from '../../faywick/fw';
import {
  CHOICE_DEFS,
  type ChoiceDef,
  type ChoiceId,
  type ChoiceValue,
  formatSetting,
  SETTING_DEFS,
  type SettingDef,
  type SettingId,
} from '../../state/appSettings';
import { appChoice, appSetting, setAppChoice, setAppSetting } from '../../state/appSettingsStore';
import type { ProjectStore } from '../../state/projectStore';
import { ApiKeyRow } from '../thumbnail/apiKeyRow';
import { YouTubeRow } from '../youtube/youtubeRow';
import { ChoiceRow } from './choiceRow';
import type { SettingsRow } from './row';
import { SettingRow } from './settingRow';

/** A row that is neither a number nor a choice joins here with one line. */
export const SETTINGS_ROWS: readonly ((store: ProjectStore) => SettingsRow)[] = [
  ...SETTING_DEFS.map((def) => (store: ProjectStore) => numberRow(store, def)),
  ...CHOICE_DEFS.map((def) => (store: ProjectStore) => choiceRow(store, def)),
  () => new ApiKeyRow(),
  () => new YouTubeRow(),
];

function numberRow(store: ProjectStore, def: SettingDef & { readonly id: SettingId }): SettingsRow {
  const row = new SettingRow(def, appSetting(def.id), (value) => {
    // When the setter answers false, nothing is announced and nobody is notified.
    if (!setAppSetting(def.id, value)) return;
    // Read back from the settings, so the message tells what is stored rather than what was asked
    // for.
    status(`${def.name}: ${formatSetting(def, appSetting(def.id))}${def.unit}.`);
    store.notifyWindow();
  });
  return {
    el: row.el,
    shown: () => row.show(appSetting(def.id)),
    // `sync` rather than `show`: a change elsewhere must not make the ruler jump while it is being
    // dragged.
    follow: () => row.sync(appSetting(def.id)),
  };
}

function choiceRow(store: ProjectStore, def: ChoiceDef & { readonly id: ChoiceId }): SettingsRow {
  const row = new ChoiceRow(def, appChoice(def.id), (value) => {
    if (!setAppChoice(def.id, value as ChoiceValue<ChoiceId>)) return;
    status(`${def.name}: ${def.options.find((option) => option.value === value)?.name}.`);
    store.notifyWindow();
  });
  // Pressing the key that is already pressed changes nothing, so one function serves both calls.
  const show = () => row.show(appChoice(def.id));
  return { el: row.el, shown: show, follow: show };
}
