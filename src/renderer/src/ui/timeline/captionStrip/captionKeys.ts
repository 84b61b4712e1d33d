/*
 * Puts a single switch on the timeline's header that shows or hides captions in the preview. The
 * constructor builds the key in its own layer and registers its element; layout() then has to run
 * after each drawing, because the strip's height is read anew there and decides whether the key
 * shows at all.
 */
import { registerUi } from '../../../faywick/uiRegistry';
import type { SwitchFace } from '../../../parts/iconSwitch';
import { captionsShown } from '../../../state/appSettingsStore';
import { toggleCaptionsShown } from '../../../state/viewSwitches';
import { KEYS_HEIGHT, THIN_ROW_KEY_LEFT } from '../headerKeyPlaces';
import { KeyLayer } from '../keyLayer';
import { TimelineLayout, type TimelineViewport } from '../layout';
import type { TimelineView } from '../timelineView';

/** The eye key at the strip's left end: captions over the preview on or off. */
export class CaptionRowKeys {
  /**
   * Kept by reference: layout() reads the current row height from this same object.
   */
  readonly #viewport: TimelineViewport;
  readonly #layer: KeyLayer;

  constructor({ element, store, viewport }: TimelineView, surface: HTMLElement) {
    this.#viewport = viewport;
    this.#layer = new KeyLayer(element, surface, [
      { face: () => (captionsShown() ? SHOWN : HIDDEN), onPress: () => toggleCaptionsShown(store) },
    ]);
    const [key] = this.#layer.element.children;
    if (key) registerUi('captionsVisible', key as HTMLElement);
  }

  /** Follows what has just been drawn. */
  layout(): void {
    // Without a caption row the height counts as 0, which is too low for the key, so the layer is
    // placed at null.
    const height = this.#viewport.captionRow ?? 0;
    // Centred in the strip: one that is 4 pixels taller than the key puts it 2 below the ruler.
    const top = TimelineLayout.rulerHeight + Math.round((height - KEYS_HEIGHT) / 2);
    this.#layer.place(height >= KEYS_HEIGHT ? { left: THIN_ROW_KEY_LEFT + 2, top } : null);
  }
}

const SHOWN: SwitchFace = {
  icon: 'track-visible',
  name: 'Captions: Shown',
  desc:
    'The caption under the playhead is drawn over the preview, on top of everything. Press to hide it. Hiding ' +
    'keeps every caption on the timeline and in the exported .srt.',
};

const HIDDEN: SwitchFace = {
  icon: 'track-hidden',
  name: 'Captions: Hidden',
  desc:
    'Not drawn in the preview. Every caption is kept on the timeline and still exported as .srt. Press to show ' +
    'them again.',
};
