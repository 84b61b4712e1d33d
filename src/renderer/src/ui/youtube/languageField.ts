import { make } from '../../parts/make';

const LANGUAGES = (
  'ar bg bn ca cs da de el en es et fa fi fil fr he hi hr hu id it ja ko lt lv ms nl no pl pt ro ru sk sl sr sv ta te ' +
  'th tr uk ur vi zh'
).split(' ');

const names = new Intl.DisplayNames('en', { type: 'language' });

/** Shows the language of the captions, and offers others. */
export class LanguageField {
  readonly el = make('select', 'form-field');

  constructor() {
    this.el.ariaLabel = 'Language of the captions';
  }

  get code(): string {
    return this.el.value;
  }

  show(code: string): void {
    const options = [...new Set([...LANGUAGES, code])]
      .map((one) => new Option(nameOf(one), one))
      .sort((a, b) => a.text.localeCompare(b.text, 'en'));
    this.el.replaceChildren(...options);
    this.el.value = code;
  }
}

/** A project may hold any text as its language. */
function nameOf(code: string): string {
  try {
    return names.of(code) ?? code;
  } catch {
    return code;
  }
}
