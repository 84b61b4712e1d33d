/*
 * Makes every settings row once, puts them in a frame in the order of the list, and then passes
 * two events on to them: the page coming on screen and any change in the project store.
 */
import { make } from '../../parts/make';
import { stripFrame } from '../../parts/stripFrame';
import type { ProjectStore } from '../../state/projectStore';
import type { SettingsRow } from './row';
import { SETTINGS_ROWS } from './settingsRows';

/** The page of the user's preferences. */
export class SettingsView {
  readonly el: HTMLElement;
  readonly #rows: readonly SettingsRow[];

  constructor(store: ProjectStore) {
    this.#rows = SETTINGS_ROWS.map((makeRow) => makeRow(store));
    const rows = make('div', 'setting-rows', ...this.#rows.map(({ el }) => el));
    this.el = stripFrame('Settings', 'settings-frame', rows).frame;
    store.subscribeToChanges(() => {
      // Rows without a `follow` are refreshed only when the page is shown.
      for (const row of this.#rows) row.follow?.();
    });
  }

  /** The page has come on screen. */
  shown(): void {
    for (const row of this.#rows) row.shown();
  }
}
