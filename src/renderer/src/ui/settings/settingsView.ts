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
import { make } from '../make';
import { stripFrame } from '../stripFrame';
import { ChoiceRow } from './choiceRow';
import { SettingRow } from './settingRow';

/** What only features that are still to come would read: each row appears with its feature. */
const NOT_YET_READ = new Set<SettingId | ChoiceId>([
  'onionOpacity',
  'prompterWpm',
  'prompterTextPx',
  'captionModel',
  'previewCaptions',
  'thumbnailFormat',
  'burnCaptions',
  'claudeLink',
]);

/** The page of the user's preferences. */
export class SettingsView {
  readonly el: HTMLElement;
  readonly #store: ProjectStore;
  readonly #settings: readonly { readonly id: SettingId; readonly row: SettingRow }[];
  readonly #choices: readonly { readonly id: ChoiceId; readonly row: ChoiceRow }[];

  constructor(store: ProjectStore) {
    this.#store = store;
    this.#settings = SETTING_DEFS.filter(({ id }) => !NOT_YET_READ.has(id)).map((def) => ({
      id: def.id,
      row: new SettingRow(def, appSetting(def.id), (value) => this.#set(def.id, def, value)),
    }));
    this.#choices = CHOICE_DEFS.filter(({ id }) => !NOT_YET_READ.has(id)).map((def) => ({
      id: def.id,
      row: new ChoiceRow(def, appChoice(def.id), (value) => this.#choose(def.id, def, value)),
    }));
    const rows = [...this.#settings, ...this.#choices].map(({ row }) => row.el);
    this.el = stripFrame('Settings', 'settings-frame', make('div', 'setting-rows', ...rows)).frame;
    store.subscribeToChanges(() => this.#follow());
  }

  /** The page has come on screen. */
  shown(): void {
    for (const { id, row } of this.#settings) row.show(appSetting(id));
    for (const { id, row } of this.#choices) row.show(appChoice(id));
  }

  #follow(): void {
    for (const { id, row } of this.#settings) row.sync(appSetting(id));
    for (const { id, row } of this.#choices) row.show(appChoice(id));
  }

  #set(id: SettingId, def: SettingDef, value: number): void {
    if (!setAppSetting(id, value)) return;
    status(`${def.name}: ${formatSetting(def, appSetting(id))}${def.unit}.`);
    this.#store.notifyWindow();
  }

  #choose(id: ChoiceId, { name, options }: ChoiceDef, value: string): void {
    if (!setAppChoice(id, value as ChoiceValue<ChoiceId>)) return;
    status(`${name}: ${options.find((option) => option.value === value)?.name}.`);
    this.#store.notifyWindow();
  }
}
