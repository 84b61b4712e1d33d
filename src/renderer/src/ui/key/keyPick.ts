/*
 * Links a colour pick in the preview to the key of the selected clips. `show` keeps the clip and
 * the ids and puts the key's present colour in the row. A pick then comes back through `#take`,
 * which hands the colour and those kept ids to `pickKeyColor` and words the status line by the
 * outcome. So a pick acts on whatever the last `show` was given.
 */
import { type Rgb, rgbToHex } from '#shared/grade/rgb';
import { keyModeOf } from '#shared/key/keyAmounts';
import { findClip } from '#shared/project/clips';
import type { Clip } from '#shared/types/project';
import { complete, status } from '../../faywick/fw';
import { undoHint } from '../../state/keyText';
import { pickKeyColor } from '../../state/ops/picture/keyCommands';
import type { ProjectStore } from '../../state/projectStore';
import { PickRow } from '../grade/pickRow';

/** Takes the screen's colour from the preview. */
export class KeyPick {
  readonly el: HTMLElement;
  readonly #store: ProjectStore;
  readonly #row: PickRow;
  #clip: Clip | null = null;
  #clipIds: readonly string[] = [];

  constructor(store: ProjectStore) {
    this.#store = store;
    this.#row = new PickRow(store, {
      name: 'Pick Screen Color',
      icon: 'key-pick',
      wellName: 'Screen Color',
      desc: 'Then click the green (or blue) screen in the preview: that colour is keyed out. Pick a middle-lit part of the screen. Click black (or white) to key by brightness instead (Luma). Esc stops.',
      picking: 'Click the screen in the preview',
      request: () => 'click the green or blue screen in the preview. Esc stops.',
      write: rgbToHex,
      take: (color) => this.#take(color),
    });
    this.el = this.#row.el;
  }

  show(clip: Clip | null, clipIds: readonly string[]): void {
    // Compared by id, so a new object for the same clip leaves a running pick alone.
    const isOther = clip?.id !== this.#clip?.id;
    this.#clip = clip;
    this.#clipIds = clipIds;
    const color = clip?.key?.color;
    this.#row.show(clip?.trackId ?? null, color ?? 'Press, then click the screen', color ?? null);
    // A pick begun for one clip must not land on the next one, so it ends with the change.
    if (isOther) this.#row.stop();
  }

  #take(picked: Readonly<Rgb>): null {
    const color = rgbToHex(picked);
    if (!this.#clip || !pickKeyColor(this.#store, this.#clipIds, color)) {
      status(`Key: the colour is already ${color}.`);
      return null;
    }
    complete(this.#row.well.el, 'fw-flash');
    // Looked up by id after the command, so the message goes by the key the project holds now and
    // not by the clip that `show` was given.
    const key = findClip(this.#store.project, this.#clip.id)?.key;
    status(
      key && keyModeOf(key) === 'luma'
        ? `Luma key: ${color} and darker go (lighter for a white pick). Raise Tolerance if dark specks are left. ${undoHint()}`
        : `Chroma key: screen colour ${color}. Raise Tolerance if parts of the screen are left. ${undoHint()}`,
    );
    return null;
  }
}
