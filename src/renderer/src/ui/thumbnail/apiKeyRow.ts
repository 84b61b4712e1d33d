/*
 * Builds the settings row in which a Google API key and a model name are typed, saved and deleted.
 * The main process does the storing; the row holds only the last state it was told, and each
 * change of that state is followed by a repaint of the help text, the model field and the Forget
 * key. Until shown() has fetched the state, the row looks as if no key were saved. Failures of the
 * keys are told at the key that was pressed.
 */
import './thumbnail.css';
import { KEY_PAGE } from '#shared/google/hosts';
import { type ApiKeyState, DEFAULT_NANO_BANANA_MODEL } from '#shared/types/thumbnail';
import { complete, fw, refuse, status } from '../../faywick/fw';
import { textField } from '../../parts/dialogs/dialogForm';
import { make } from '../../parts/make';
import { ports } from '../../state/ports';
import { buildRow, type SettingsRow } from '../settings/row';
import { keepKeysInField } from './fieldKeys';

const NO_KEY_STORE =
  'This computer has no key store: the key is kept only until Sorvane closes, or, when it comes from a key file ' +
  'written in plain text before, that file is still used.';

/** Where the user keeps the key for Google's models. */
export class ApiKeyRow implements SettingsRow {
  readonly el: HTMLElement;
  readonly #key = textField('API key', '', 'Paste the API key');
  readonly #model = textField('Model name', '', DEFAULT_NANO_BANANA_MODEL);
  readonly #help = make('p');
  readonly #saveKey: HTMLElement | undefined;
  readonly #forgetKey: HTMLElement | undefined;
  /**
   * Null before the first answer, and again when shown() could not get one; #paint then falls back
   * to "not saved".
   */
  #state: ApiKeyState | null = null;

  constructor() {
    this.#key.type = 'password';
    // Browsers offer to fill in a password whatever else the field says.
    this.#key.autocomplete = 'new-password';
    for (const field of [this.#key, this.#model]) keepKeysInField(field, () => void this.save());
    fw()?.attachTip(this.#model, {
      name: 'Model name',
      desc: 'Model name. Leave as it is unless Google renames it.',
    });
    this.#saveKey = fw()?.iconKey({
      icon: 'key-save',
      name: 'Save Key',
      size: 'sm',
      onPress: () => void this.save(),
      desc:
        'Store this API key (and model) on this computer for Make Thumbnail. Encrypted with your Windows login when ' +
        'possible.',
    });
    this.#forgetKey = fw()?.iconKey({
      icon: 'key-clear',
      name: 'Forget Key',
      size: 'sm',
      onPress: () => void this.forget(),
      desc: 'Delete the saved API key from this computer.',
    });
    const pageKey = fw()?.iconKey({
      icon: 'key-page',
      name: 'Get A Key',
      size: 'sm',
      onPress: (key) => void openKeyPage(key),
      desc: `Open ${KEY_PAGE} in your browser, where Google gives you a key.`,
    });
    const keys = make('div', 'fw-irow', pageKey ?? '', this.#saveKey ?? '', this.#forgetKey ?? '');
    const fields = make('div', 'api-key__fields', this.#key, this.#model);
    this.el = buildRow({ name: 'Nano Banana API Key', desc: '' }, fields, keys, this.#help);
    this.el.classList.add('account-row');
    this.#paint();
  }

  async shown(): Promise<void> {
    this.#state = await ports.main.nanoBananaKeyState().catch(() => null);
    this.#paint();
  }

  async save(): Promise<void> {
    const key = this.#key.value.trim();
    // An empty key field is refused only while no key is saved. With one saved, the empty key is
    // sent on together with the model name, so the model can be changed without pasting the key
    // again.
    if (key === '' && !this.#state?.saved) {
      refuse(this.#saveKey, 'Save Key: paste the API key into the field first.');
      this.#key.focus();
      return;
    }
    try {
      this.#state = await ports.main.nanoBananaKeySave(key, this.#model.value.trim());
    } catch (error) {
      refuse(this.#saveKey, `Save Key failed: ${(error as Error).message}`);
      return;
    }
    // Reached only after a successful save: a failed one returns above and leaves the typed key in
    // place for another try.
    this.#key.value = '';
    this.#key.blur();
    // The blur has to come before #finish, because #paint leaves the model field alone while it
    // has the focus, and the name in the new state would not show.
    this.#model.blur();
    this.#finish(`Nano Banana key saved (ends in ${this.#state.last4}).`, 'confirm');
  }

  async forget(): Promise<void> {
    if (!this.#state?.saved) return;
    try {
      this.#state = await ports.main.nanoBananaKeyClear();
      this.#finish('Nano Banana key deleted from this computer.');
    } catch (error) {
      refuse(this.#forgetKey, `Forget Key: ${(error as Error).message}`);
    }
  }

  #finish(message: string, sound?: 'confirm'): void {
    this.#paint();
    complete(this.el.querySelector('.setting-row__well'), 'fw-drop', sound);
    status(message);
  }

  #paint(): void {
    // The defaults serve a null state. Encrypted counts as true there, so the warning about a
    // missing key store shows only when a state says so.
    const { saved = false, last4 = '', model, encrypted = true } = this.#state ?? {};
    // A repaint must not overwrite a model name that is being typed.
    if (model !== undefined && document.activeElement !== this.#model) this.#model.value = model;
    if (this.#forgetKey) this.#forgetKey.hidden = !saved;
    this.#help.textContent = saved
      ? `Saved: the key ending in ${last4}. Make Thumbnail and the export summaries, titles and tags use it. Paste ` +
        `a new key and press Save Key to replace it.${encrypted ? '' : ` ${NO_KEY_STORE}`}`
      : 'Used by Make Thumbnail and by the summaries, titles and tags written on export. Get a key at ' +
        `${KEY_PAGE}, paste it here and press Save Key. It is stored on this computer only.`;
  }
}

/**
 * Takes the pressed key so that a failure can be shown on it.
 */
async function openKeyPage(key: HTMLElement): Promise<void> {
  try {
    await ports.main.nanoBananaKeyPage();
    status('Opening the page for API keys in your browser.');
  } catch (error) {
    refuse(key, `Get A Key: ${(error as Error).message}`);
  }
}
