/*
 * Builds the form in which the title, description, tags, options and thumbnail of a video are
 * checked, and hands the result out as plain values. The constructor makes the keys and fields
 * first, then fills them through showThumb() and write(), so that first values and later ones take
 * the same path. Typed text lives in the input elements, while the kids answer, the captions
 * switch and the thumbnail path live in private fields; values() joins both. Code that sets a text
 * field must call count() afterwards, since setting a value by code fires no input event.
 */
import './publish.css';
import { toMediaUrl } from '#desktop/page/mediaUrl';
import { fileNameOf } from '#shared/paths';
import { countTags } from '#shared/publish/tagsLine';
import { DESCRIPTION_MAX_BYTES, type PublishFiles, TAGS_MAX, TITLE_MAX } from '#shared/types/youtube';
import { defaultTitle } from '#shared/youtube/publishReview';
import { parseTags, utf8Length } from '#shared/youtube/youtubeMeta';
import { complete, fw, refuse } from '../../faywick/fw';
import { showSwitch } from '../../faywick/switchKey';
import { row, textArea, textField } from '../../parts/dialogs/dialogForm';
import { make, setText } from '../../parts/make';
import { SegSlot } from '../../parts/segSlot';
import { ports } from '../../state/ports';
import { LanguageField } from './languageField';

/** What there is for publishing a video. */
export interface PublishMaterial {
  readonly videoPath: string;
  readonly files: PublishFiles;
  /** Null lets YouTube pick a frame. */
  readonly thumbnailPath: string | null;
  readonly thumbnailNote: string;
  /** Empty when nobody has told it. */
  readonly captionsLanguage: string;
}

/**
 * What values() returns and, apart from the thumbnail, what write() takes. Tags are a list here,
 * though the form shows them as one comma separated line.
 */
export interface PublishValues {
  readonly title: string;
  readonly description: string;
  readonly tags: string[];
  readonly madeForKids: boolean;
  readonly captions: boolean;
  readonly captionsLanguage: string;
  readonly thumbnailPath: string | null;
}

const FOR_KIDS = [
  {
    value: 'no',
    icon: 'kids-no',
    name: 'Not made for kids',
    desc: 'The usual answer for a channel made for adults. YouTube requires an answer.',
  },
  {
    value: 'yes',
    icon: 'kids-yes',
    name: 'Made for kids',
    desc: 'Turns off comments and personalised ads on the video (YouTube and COPPA rules).',
  },
] as const;

/** What YouTube is told of the video, to be checked before the upload. */
export class PublishForm {
  readonly el: HTMLElement;
  readonly #hooks: readonly string[];
  readonly #hasCaptions: boolean;
  readonly #title: HTMLInputElement;
  readonly #titleCount = make('span', 'publish-count');
  readonly #description = textArea('Description', 7);
  readonly #descriptionCount = make('span', 'publish-count');
  readonly #tags: HTMLInputElement;
  readonly #tagsCount = make('span', 'publish-count');
  readonly #picture = make('img', 'publish-thumb');
  readonly #thumbNote = make('div', 'publish-thumb__note');
  readonly #chooseKey: HTMLElement | undefined;
  readonly #kidsChoice: SegSlot<'no' | 'yes'>;
  readonly #captionsKey: HTMLElement | undefined;
  readonly #language = new LanguageField();
  /**
   * Index into #hooks of the title idea that was shown last; editing the title by hand does not
   * move it.
   */
  #hook: number;
  #madeForKids = false;
  #captions = false;
  #thumbnailPath: string | null = null;

  constructor({ files, videoPath, thumbnailPath, thumbnailNote, captionsLanguage }: PublishMaterial) {
    this.#hooks = files.hooks;
    this.#hasCaptions = files.captionsPath !== null;
    this.#kidsChoice = new SegSlot('Made For Kids', FOR_KIDS, (picked) => {
      this.#madeForKids = picked === 'yes';
    });
    // Made before write() runs below, because #showCaptions() also sets this key. Without a
    // captions file there is no key, and the row gets an empty string in its place.
    if (this.#hasCaptions) this.#captionsKey = this.#makeCaptionsKey();
    const title = defaultTitle(files.hooks, videoPath);
    // indexOf gives -1 when the default title is not one of the ideas. It is raised to 0, so the
    // next press goes on to index 1.
    this.#hook = Math.max(0, files.hooks.indexOf(title));
    this.#title = textField('Title', '');
    this.#tags = textField('Tags', '', 'Comma separated');
    this.#description.placeholder = 'No -yt.txt beside the video: type a description, or leave it empty.';
    for (const field of [this.#title, this.#description, this.#tags]) {
      field.spellcheck = true;
      field.addEventListener('input', () => this.count());
    }
    // Without a result from fw() there are no icon keys. The form is still built, with empty
    // strings where the keys would stand.
    this.#chooseKey = fw()?.iconKey({
      icon: 'thumb-own',
      name: 'Choose Picture...',
      size: 'sm',
      onPress: () => void this.chooseThumb(),
      desc:
        'Use another picture from disk as the thumbnail (PNG, JPG, WebP...). Over 2 MB it is made into a smaller ' +
        'JPEG for YouTube; your file is not changed.',
    });
    this.#picture.alt = '';
    const thumbnail = make('div', 'publish-thumb__row', this.#thumbNote, this.#chooseKey ?? '');
    this.el = make(
      'div',
      'publish-form',
      row('Title', this.#title, this.#titleCount, this.#nextTitleKey() ?? ''),
      row('Description', this.#description, this.#descriptionCount),
      row('Tags', this.#tags, this.#tagsCount),
      row('Options', this.#kidsChoice.el, this.#captionsKey ?? '', this.#language.el),
      row('Thumbnail', this.#picture, thumbnail),
    );
    this.showThumb(thumbnailPath, thumbnailNote);
    // The spread brings in the description and tags from the files. Captions are asked for here in
    // any case; #showCaptions() turns that down when the video has no captions file.
    this.write({ ...files, title, madeForKids: false, captions: true, captionsLanguage });
  }

  focus(): void {
    this.#title.focus();
    this.#title.select();
  }

  values(): PublishValues {
    // The title loses the spaces around it, the description goes out as typed, and the tags are
    // parsed anew from their line. Lengths are not checked here: the counters warn but hold
    // nothing back.
    return {
      title: this.#title.value.trim(),
      description: this.#description.value,
      tags: parseTags(this.#tags.value),
      madeForKids: this.#madeForKids,
      captions: this.#captions,
      captionsLanguage: this.#language.code,
      thumbnailPath: this.#thumbnailPath,
    };
  }

  /** All but the thumbnail, which may be a newer one. */
  write(values: Omit<PublishValues, 'thumbnailPath'>): void {
    // Usable after the constructor too, for instance to put other values back. The thumbnail is
    // left out of the type so that a picture chosen in the meantime is not overwritten.
    const { title, description, tags, madeForKids, captions, captionsLanguage } = values;
    this.#madeForKids = madeForKids;
    this.#kidsChoice.show(madeForKids ? 'yes' : 'no');
    this.#showCaptions(captions);
    this.#language.show(captionsLanguage);
    this.#title.value = title;
    this.#description.value = description;
    this.#tags.value = tags.join(', ');
    // The lines above have set the fields without an input event, so the counters would still show
    // the old lengths.
    this.count();
  }

  setEnabled(on: boolean): void {
    for (const field of [this.#title, this.#description, this.#tags]) field.disabled = !on;
    // Disabling covers the three text fields. Inert also keeps clicks and focus away from the
    // rest, such as the switches, the language field and the icon keys.
    this.el.inert = !on;
  }

  showThumb(path: string | null, note: string): void {
    // The bare path is kept for values(). The time stamp added below belongs to the address of the
    // preview alone.
    this.#thumbnailPath = path;
    this.#thumbNote.textContent = note;
    this.#picture.hidden = path === null;
    // A file that was made anew shows anew.
    if (path !== null) this.#picture.src = `${toMediaUrl(path)}?v=${Date.now()}`;
  }

  async chooseThumb(): Promise<void> {
    try {
      // The first picked file is used. An empty list means that nothing was chosen, and the
      // present thumbnail and its note stay.
      const [path] = await ports.main.pickImageFiles();
      if (path === undefined) return;
      this.showThumb(path, `${fileNameOf(path)} (your own picture).`);
      complete(this.#picture, 'fw-flash');
    } catch (error) {
      refuse(this.#chooseKey, `Choose Picture: ${(error as Error).message}`);
    }
  }

  nextHook(): void {
    // Wraps round at the end: with 3 ideas, index 2 gives (2 + 1) % 3 = 0, the first one. The idea
    // replaces whatever stands in the title field, typed text included.
    this.#hook = (this.#hook + 1) % this.#hooks.length;
    this.#title.value = this.#hooks[this.#hook] ?? '';
    this.count();
    complete(this.#title, 'fw-flash');
  }

  /** What is too long is cut for YouTube, and stands in the warning colour until then. */
  count(): void {
    // Each limit has its own unit. The title is counted in code points, so an emoji such as 😀
    // counts 1 where .length would give 2. The description is counted in UTF-8 bytes, so é counts
    // 2.
    showCount(this.#titleCount, [...this.#title.value].length, TITLE_MAX);
    showCount(this.#descriptionCount, utf8Length(this.#description.value), DESCRIPTION_MAX_BYTES);
    showCount(this.#tagsCount, countTags(parseTags(this.#tags.value)), TAGS_MAX);
  }

  #nextTitleKey(): HTMLElement | undefined {
    // With a single idea there is nothing to step to, and with none the remainder in nextHook()
    // would be NaN.
    if (this.#hooks.length < 2) return undefined;
    const key = fw()?.iconKey({
      icon: 'yt-next-title',
      name: 'Next Title Idea',
      size: 'sm',
      onPress: () => this.nextHook(),
      desc: `Use the next of the ${this.#hooks.length} title ideas Gemini wrote (-hooks.txt).`,
    });
    key?.classList.add('publish-next');
    return key;
  }

  /**
   * Starts pressed to agree with the captions: true that the constructor passes to write().
   */
  #makeCaptionsKey(): HTMLElement | undefined {
    return fw()?.iconKey({
      icon: 'yt-captions',
      name: 'Add Captions',
      size: 'sm',
      toggle: true,
      pressed: true,
      descOn: "The .srt beside the video goes up as the video's caption track (viewers can turn it on).",
      descOff: 'No caption track; YouTube makes its own automatic captions.',
      onToggle: (isOn) => {
        this.#showCaptions(isOn);
      },
    });
  }

  #showCaptions(isWanted: boolean): void {
    // Both must hold, so values() can't report captions for a video that has no captions file.
    // Asked for true without a file, this stores false and hides the language field as well.
    this.#captions = isWanted && this.#hasCaptions;
    this.#language.el.hidden = !this.#captions;
    if (this.#captionsKey) showSwitch(this.#captionsKey, this.#captions);
  }
}

function showCount(counter: HTMLElement, count: number, max: number): void {
  setText(counter, `${count}/${max}`);
  // The limit itself is still allowed: with a max of 10, a count of 10 is not marked and 11 is.
  counter.classList.toggle('is-over', count > max);
}
