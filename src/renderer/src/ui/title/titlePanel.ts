/*
 * Builds the inspector columns where a title clip's words, size, motion, place, alignment,
 * switches and colors are edited, and writes the edits to the title's asset in the project store.
 * An edit runs from a control through #change, which merges the partial change into the title the
 * store holds now and hands it to editTitle with a burst. The other way, show() takes a clip,
 * reads its title and sets the controls from it. Both ways meet in #assetId: show() records the
 * asset there, and #change edits whatever it names. Typing and ruler drags share #burst, while
 * presses on keys and swatches bring a new one each time.
 */
import './titlePanel.css';
import type { Clip, Project } from '#shared/types/project';
import {
  CARD_COLORS,
  defaultTitle,
  type TitleAlign,
  type TitleDoc,
  type TitleMotion,
  type TitlePlace,
  WORD_COLORS,
} from '#shared/types/title';
import { complete, fw } from '../../faywick/fw';
import { showSwitch } from '../../faywick/switchKey';
import { registerUi } from '../../faywick/uiRegistry';
import { bezel, make, setText } from '../../parts/make';
import { settingNote } from '../../parts/panel/settingColumn';
import { SegSlot } from '../../parts/segSlot';
import { SwatchRow } from '../../parts/swatchRow';
import { editTitle, newBurst } from '../../state/ops/drawn/titles';
import type { ProjectStore } from '../../state/projectStore';
import type { ClipPanel, ShownClip } from '../inspector/panel';
import { ALIGNS, MOTIONS, PLACES, SWITCHES, type Switch } from './titleChoices';
import { TitleSizeControl } from './titleSizeControl';

/** The words of the selected title and how they look. */
export class TitlePanel implements ClipPanel {
  readonly stands = 'first';
  readonly columns: readonly HTMLElement[];
  readonly #store: ProjectStore;
  readonly #words = make('textarea', 'title-words__field');
  readonly #together = settingNote();
  readonly #size: TitleSizeControl;
  readonly #motion: SegSlot<TitleMotion>;
  readonly #place: SegSlot<TitlePlace>;
  readonly #align: SegSlot<TitleAlign>;
  readonly #switches: readonly { readonly field: Switch['field']; readonly key: HTMLButtonElement }[];
  readonly #wordColors: SwatchRow;
  readonly #cardColors: SwatchRow;
  /**
   * The asset that #change writes to. The asset is remembered and not the clip, because clips with
   * the same asset share one title.
   */
  #assetId = '';
  /**
   * The project last shown, compared by identity: another object in the store makes show() treat
   * the title as another one.
   */
  #project: Project | null = null;
  /** What is typed or dragged in one burst is one undo step. */
  #burst = newBurst();

  constructor(store: ProjectStore) {
    this.#store = store;
    this.#listenToWords();
    this.#size = new TitleSizeControl({
      preview: (size) => void this.#change({ size }, this.#burst),
      commit: (size) => this.#finish({ size }),
    });
    this.#motion = this.#choice('Motion', MOTIONS, (motion) => ({ motion }));
    this.#place = this.#choice('Place', PLACES, (place) => ({ place }));
    this.#align = this.#choice('Lines', ALIGNS, (align) => ({ align }));
    // Without the kit there is no key, and the empty array vanishes in flatMap. So #switches can
    // be shorter than SWITCHES, and show() walks it without having to check for missing keys.
    this.#switches = SWITCHES.flatMap(({ field, ...looks }) => {
      const onToggle = (isOn: boolean, pressed: HTMLElement) => this.#pick({ [field]: isOn }, pressed);
      const key = fw()?.iconKey({ ...looks, size: 'sm', toggle: true, onToggle });
      return key ? [{ field, key }] : [];
    });
    this.#wordColors = new SwatchRow({
      name: 'Words',
      what: 'the words',
      colors: WORD_COLORS,
      // A missing color is dropped here: unlike the card's row below, this one is given no choice
      // for none.
      onPick: (color) => void (color && this.#change({ color })),
    });
    this.#cardColors = new SwatchRow({
      name: 'Card',
      what: 'the card behind the words',
      colors: CARD_COLORS,
      none: {
        icon: 'title-clear',
        name: 'Card: See-Through',
        desc: 'No card: the words sit over the picture on the tracks below.',
      },
      onPick: (background) => void this.#change({ background }),
    });

    const label = (text: string) => make('div', 'fw-label', text);
    const well = make('div', 'fw-well title-words__well', this.#words);
    // typeWords looks up this name and searches inside it for the textarea, so the field has to
    // stay within the well.
    registerUi('inspectorTitle', well);
    this.columns = [
      make('div', 'title-words', label('Title'), bezel('', well), this.#together, this.#size.el),
      make(
        'div',
        'title-look',
        label('Look'),
        make(
          'div',
          'title-look__row',
          this.#motion.el,
          this.#place.el,
          this.#align.el,
          make('div', 'fw-irow', ...this.#switches.map(({ key }) => key)),
        ),
      ),
      make('div', 'title-colors', label('Words'), this.#wordColors.el, label('Card'), this.#cardColors.el),
    ];
  }

  serves({ asset, isOnVideoTrack }: ShownClip): boolean {
    return isOnVideoTrack && asset?.title !== undefined;
  }

  /**
   * Two things the panel draws lie outside the clip itself: the title on its asset, and the number
   * of clips that share that asset.
   */
  alsoDraws(clip: Clip): unknown {
    return [this.#store.getAsset(clip.assetId)?.title, this.#sharedBy(clip)];
  }

  /** How many clips show the same words, as the parts of one that was cut. */
  #sharedBy({ assetId }: Clip): number {
    return this.#store.project.clips.filter((clip) => clip.assetId === assetId).length;
  }

  /**
   * Sets the controls from the clip's title. With null, or a clip without a title, it lets go of
   * the ruler and returns, and #assetId stays as it was. For another title the ruler has to be
   * dropped before #size.show(), which does nothing while the ruler is held.
   */
  show(clip: Clip | null): void {
    const { project } = this.#store;
    const title = clip && this.#store.getAsset(clip.assetId)?.title;
    // An undo puts another title in its place, too.
    const isOther = clip?.assetId !== this.#assetId || project !== this.#project;
    if (!title || isOther) this.#size.drop();
    if (!title) return;
    this.#assetId = clip.assetId;
    this.#project = project;
    // What is being typed is never overwritten, nor typed into another title.
    if ((isOther || document.activeElement !== this.#words) && this.#words.value !== title.text) {
      this.#words.value = title.text;
    }
    const count = this.#sharedBy(clip);
    // A single clip needs no note. A title cut into three parts gives a count of 3, and the note
    // says that 3 clips change together.
    this.#together.hidden = count < 2;
    const own = 'Copy and paste one for words of its own.';
    setText(this.#together, `${count} clips show these words, and change together. ${own}`);
    this.#size.show(title.size);
    this.#motion.show(title.motion);
    this.#place.show(title.place);
    this.#align.show(title.align);
    for (const { field, key } of this.#switches) showSwitch(key, title[field]);
    this.#wordColors.show(title.color);
    this.#cardColors.show(title.background);
  }

  #listenToWords(): void {
    const words = this.#words;
    Object.assign(words, { rows: 3, spellcheck: true, ariaLabel: 'Words', dir: 'auto' });
    // Each stay in the field gets a burst of its own, so what is typed now does not join what was
    // typed before the field was left.
    words.addEventListener('focus', () => {
      this.#burst = newBurst();
    });
    words.addEventListener('input', () => void this.#change({ text: words.value }, this.#burst));
    words.addEventListener('keydown', (event) => {
      // Keys typed here do not bubble to handlers further out. The default action is not
      // prevented, so the browser still edits the text.
      event.stopPropagation();
      // While an input method is composing, Escape belongs to it, and leaving the field would cut
      // the composition short.
      if (event.key === 'Escape' && !event.isComposing) words.blur();
    });
    words.addEventListener('blur', () => this.#store.gesture.end());
    // Words that nobody has written yet are there to be replaced. Pressed while they are picked, they would be unpicked
    // after the click.
    const isUnwritten = () => [true, false].some((isCard) => defaultTitle(isCard).text === words.value);
    words.addEventListener('mousedown', () => isUnwritten() && getSelection()?.empty());
    words.addEventListener('click', () => isUnwritten() && words.select());
  }

  #choice<V extends string>(
    name: string,
    options: ConstructorParameters<typeof SegSlot<V>>[1],
    changeOf: (value: V) => Partial<TitleDoc>,
  ): SegSlot<V> {
    return new SegSlot<V>(name, options, (value, key) => this.#pick(changeOf(value), key));
  }

  /**
   * For presses that are whole edits. No burst is passed on, so #change makes a new one and the
   * press stays apart from typing or dragging before it.
   */
  #pick(change: Partial<TitleDoc>, key: HTMLElement): void {
    this.#change(change);
    complete(key, 'fw-pop');
  }

  /** Ends a drag, which leaves no undo step when everything is as before. */
  #finish(change: Partial<TitleDoc>): boolean {
    // The final size still goes under the burst of its previews, and only then is a new one made.
    // The other way round, the commit would be a step apart from its own drag. What gesture.end()
    // answers decides whether the size control flashes.
    this.#change(change, this.#burst);
    this.#burst = newBurst();
    return this.#store.gesture.end();
  }

  /**
   * The title is read from the store at each call because an edit passes on the whole title: a
   * copy kept from show() could put back older values in the other fields. If the asset is gone or
   * has no title, nothing happens.
   */
  #change(change: Partial<TitleDoc>, burst = newBurst()): void {
    const title = this.#store.getAsset(this.#assetId)?.title;
    if (title) editTitle(this.#store, this.#assetId, { ...title, ...change }, burst);
  }
}
