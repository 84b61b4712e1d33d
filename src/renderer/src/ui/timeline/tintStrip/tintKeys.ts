/*
 * Puts a switch for the tint on the tint row and keeps it aligned with that row. The face is
 * worked out from the project by a callback, while the position is set by a separate layout call,
 * which the timeline view makes after it has redrawn its whole ground.
 */
import { registerUi } from '../../../faywick/uiRegistry';
import type { SwitchFace } from '../../../parts/iconSwitch';
import { toggleTintAction } from '../../../state/ops/picture/tintTrackCommands';
import { KEYS_HEIGHT, THIN_ROW_KEY_LEFT } from '../headerKeyPlaces';
import { KeyLayer } from '../keyLayer';
import { type TimelineViewport, tintRowTop } from '../layout';
import type { TimelineView } from '../timelineView';

/** The key at the strip's left end: the tint on or off. */
export class TintRowKeys {
  readonly #viewport: TimelineViewport;
  readonly #layer: KeyLayer;

  constructor({ element, store, viewport }: TimelineView, surface: HTMLElement) {
    this.#viewport = viewport;
    this.#layer = new KeyLayer(element, surface, [
      {
        // Only an explicit false shows the off face; a project without a tint gets the on face.
        face: () => (store.project.tint?.enabled === false ? OFF : ON),
        onPress: (key) => toggleTintAction(store, key),
      },
    ]);
    const [key] = this.#layer.element.children;
    if (key) registerUi('tintOn', key as HTMLElement);
  }

  /** Follows what has just been drawn. */
  layout(): void {
    const height = this.#viewport.tintRow ?? 0;
    const top = tintRowTop(this.#viewport) + Math.round((height - KEYS_HEIGHT) / 2);
    // A row lower than the key, or one with no height set, hides the key. Otherwise it is centred:
    // a row 6 px taller than the key puts it 3 px down.
    this.#layer.place(height >= KEYS_HEIGHT ? { left: THIN_ROW_KEY_LEFT + 2, top } : null);
  }
}

const ON: SwitchFace = {
  icon: 'tint-on',
  name: 'Tint: On',
  desc:
    'The Tint Track colours the whole picture in the preview and the export. Press to see it untinted, to compare. ' +
    'Its looks and events are kept.',
};

const OFF: SwitchFace = {
  icon: 'tint-off',
  name: 'Tint: Off',
  desc: 'The picture shows untinted, in the preview and the export. Press to turn the Tint Track back on.',
};
