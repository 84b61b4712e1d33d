import { type Rgb, rgbToHex } from '#shared/grade/rgb';
import { fw, refuse, status } from '../../faywick/fw';
import { showSwitch } from '../../faywick/switchKey';
import { make } from '../../parts/make';
import type { ProjectStore } from '../../state/projectStore';
import type { ColourPick } from './colourAt';
import { TextWell } from './textWell';
import { WbPicker } from './wbPicker';

export interface PickRowOptions {
  /** The key's name; it begins what is said of the pick. */
  readonly name: string;
  readonly icon: string;
  readonly desc: string;
  /** The name of what is picked, and the line under it while the pick goes on. */
  readonly wellName: string;
  readonly picking: string;
  /** Asks for the click, after the name. */
  readonly request: () => string;
  /** A colour as it is written under the pointer. */
  readonly write: (color: Readonly<Rgb>) => string;
  /** Answers null, which ends the pick, or why the colour is of no use. */
  readonly take: (color: Readonly<Rgb>) => string | null;
}

/** A key that lets the user click a colour in the preview, and what is known of it. */
export class PickRow {
  readonly el: HTMLElement;
  readonly well: TextWell;
  readonly #options: PickRowOptions;
  readonly #picker: WbPicker;
  readonly #key: HTMLElement | undefined;
  #trackId: string | null = null;
  /** What the well shows while nothing is picked. */
  #line: readonly [text: string, color: string | null] = ['', null];

  constructor(store: ProjectStore, options: PickRowOptions) {
    const { name, icon, desc, wellName } = options;
    this.#options = options;
    this.well = new TextWell(wellName);
    this.#picker = new WbPicker(store, {
      hover: (pick) => this.#showHover(pick),
      pick: (pick) => this.#take(pick),
      stop: () => {
        this.stop();
        status(`${name}: stopped, nothing changed.`);
      },
    });
    this.#key = fw()?.iconKey({
      icon,
      name,
      desc,
      size: 'sm',
      toggle: true,
      onToggle: (isOn) => (isOn ? this.#start() : this.stop()),
    });
    this.el = make('div', 'grade-line', this.#key ?? '', this.well.el);
  }

  /** The track whose picture is picked from, and what the well shows until then. */
  show(trackId: string | null, text: string, color: string | null = null): void {
    this.#trackId = trackId;
    this.#line = [text, color];
    if (!this.#picker.active) this.well.show(text, color);
  }

  stop(): void {
    this.#picker.stop();
    if (this.#key) showSwitch(this.#key, false);
    this.well.show(...this.#line);
  }

  #start(): void {
    if (!this.#trackId) return;
    const { name, picking, request } = this.#options;
    this.#picker.start(this.#trackId);
    this.well.show(picking);
    status(`${name}: ${request()}`);
  }

  #showHover(pick: ColourPick | null): void {
    const { picking, write } = this.#options;
    if (pick?.ok) this.well.show(write(pick.rgb), rgbToHex(pick.rgb));
    else this.well.show(pick ? 'Off the picture' : picking);
  }

  #take(pick: ColourPick): void {
    const why = pick.ok ? this.#options.take(pick.rgb) : pick.why;
    if (why === null) this.stop();
    else refuse(this.#key, `${this.#options.name}: ${why}`);
  }
}
