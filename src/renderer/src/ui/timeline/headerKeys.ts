/*
 * Keeps real page elements, the keys for visibility, panel and deletion, in line with the track
 * headers of the timeline. `layout` is to be called after each drawing: it rebuilds the keys when
 * the list of tracks has changed, then moves them to where the rows now stand. Key faces and
 * presses ask the store at the time they are needed, so a track can be hidden or shown without a
 * rebuild. In the other direction, focus that reaches a key out of sight scrolls the rows.
 */
import { isTrackVisible } from '#shared/project/tracks';
import type { Track } from '#shared/types/project';
import type { SwitchFace } from '../../parts/iconSwitch';
import { make } from '../../parts/make';
import { KEYS_HEIGHT, KEYS_LEFT, KEYS_ROW_HEIGHT, KEYS_TOP, THIN_ROW_KEY_LEFT } from './headerKeyPlaces';
import { KeyLayer, type LayerKey } from './keyLayer';
import { lanesTop, trackHeightOf, trackTop } from './layout';
import { SCROLLBAR_HEIGHT } from './scrollbarGeometry';
import type { TimelineView } from './timelineView';
import { trackPanelKey } from './trackPanels';

/** How far the ring of the key with the focus stands out. */
const FOCUS_RING = 4;

/**
 * Both sets are built for every track, so a row that grows or shrinks past the limit only swaps
 * them.
 */
interface RowKeys {
  readonly under: KeyLayer;
  readonly beside: KeyLayer;
}

/** The keys under the tracks' names. */
export class TrackHeaderKeys {
  readonly #view: TimelineView;
  readonly #surface: HTMLElement;
  readonly #layer = make('div', 'timeline-header-keys');
  readonly #rows = new Map<string, RowKeys>();
  /** What the rows were built for. */
  #signature = '';

  constructor(view: TimelineView, surface: HTMLElement) {
    this.#view = view;
    this.#surface = surface;
    // Ends the layer above the scrollbar, so that keys do not lie over it.
    this.#layer.style.bottom = `${SCROLLBAR_HEIGHT}px`;
    this.#layer.addEventListener('focusin', ({ target }) => this.#reveal(target));
    view.element.append(this.#layer);
  }

  /** Follows what has just been drawn. */
  layout(): void {
    const { viewport, store } = this.#view;
    const { tracks } = store.project;
    // Holds just what the built keys depend on: order, id, kind, and the name, which labels the
    // group. Heights and visibility are left out, as they need no new elements.
    const signature = tracks.map(({ id, kind, name }) => `${id}:${kind}:${name}`).join('|');
    // Must come before the placing below, which looks the rows up by id.
    if (signature !== this.#signature) this.#rebuild(tracks, signature);
    const layerTop = lanesTop(viewport);
    this.#layer.style.top = `${layerTop}px`;
    for (const [at, { id }] of tracks.entries()) {
      const height = trackHeightOf(id, viewport);
      // The limit is 54 px: 24 above the keys, 28 for them and 2 below.
      const hasRoom = height >= KEYS_ROW_HEIGHT;
      // The layer itself starts at the top of the lanes, so places within it are counted from
      // there.
      const rowTop = trackTop(tracks, at, viewport) - layerTop;
      const keys = this.#rows.get(id);
      keys?.under.place(hasRoom ? { left: KEYS_LEFT, top: rowTop + KEYS_TOP } : null);
      // Centred in the thin row: with a height of 40 the key stands 6 px below the row's top.
      const besideTop = rowTop + (height - KEYS_HEIGHT) / 2;
      keys?.beside.place(hasRoom ? null : { left: THIN_ROW_KEY_LEFT, top: besideTop });
    }
  }

  #rebuild(tracks: readonly Track[], signature: string): void {
    this.#signature = signature;
    // Old entries and their elements go together, or keys of deleted tracks would stay behind.
    this.#rows.clear();
    this.#layer.replaceChildren();
    for (const track of tracks) {
      const deleteKey = this.#deleteKeyOf(track);
      this.#rows.set(track.id, {
        under: this.#layerOf(track, [...this.#keysOf(track), deleteKey]),
        beside: this.#layerOf(track, [deleteKey]),
      });
    }
  }

  #layerOf({ name }: Track, keys: readonly LayerKey[]): KeyLayer {
    const layer = new KeyLayer(this.#layer, this.#surface, keys);
    layer.element.role = 'group';
    layer.element.ariaLabel = name;
    return layer;
  }

  #deleteKeyOf({ id }: Track): LayerKey {
    return {
      face: () => DELETE,
      finish: 'danger',
      // Does nothing while the view has no handler for deleting.
      onPress: () => this.#view.onDeleteTrack?.(id),
    };
  }

  /** Scrolls the tracks to the key that the keyboard has reached. A pressed one must stay under the pointer. */
  #reveal(key: EventTarget | null): void {
    // Browsers match `:focus-visible` on a button reached by keyboard but as a rule not on one
    // that was clicked, so a click does not move the rows.
    if (!(key instanceof HTMLElement) || !key.matches(':focus-visible')) return;
    const top = (key.offsetParent as HTMLElement).offsetTop;
    // Counts from the row's top, so that the track's name comes into view with its key.
    const above = top - KEYS_TOP;
    // Room for the focus ring is included: in a layer 200 px high, a key at 180 asks for 12 px of
    // scrolling.
    const below = top + KEYS_HEIGHT + FOCUS_RING - this.#layer.offsetHeight;
    // The upper side wins when a row fits on neither side.
    if (above < 0) this.#view.scrollRowsBy(above);
    else if (below > 0) this.#view.scrollRowsBy(below);
  }

  #keysOf({ id, kind }: Track): LayerKey[] {
    const { store } = this.#view;
    const isShown = () => {
      const track = store.getTrack(id);
      // A key may be asked for its face when its track is already gone; it then counts as shown.
      return track === undefined || isTrackVisible(track);
    };
    // Not every track has a panel key; without one the row simply has a key less.
    const panelKey = trackPanelKey(store, id, kind);
    return [
      {
        face: () => visibilityFace(kind, isShown()),
        // Reads the state at the press, not the one from when the key was built.
        onPress: () => store.setTrackVisible(id, !isShown()),
      },
      ...(panelKey ? [panelKey] : []),
    ];
  }
}

const DELETE: SwitchFace = {
  icon: 'track-delete',
  name: 'Delete Track',
  desc: 'Remove this track and everything on it. Asks first if the track has clips.',
};

/**
 * Each pair of texts holds the shown state first, the hidden one second, matching the index below.
 */
function visibilityFace(kind: Track['kind'], isShown: boolean): SwitchFace {
  const descs = {
    video: [
      'This track is drawn in the picture. Press to hide it.',
      'Not drawn in the picture. Press to show it again.',
    ],
    audio: [
      'This track is heard. Press to hide it; a hidden audio track is muted.',
      'Muted. Press to show it and hear it again.',
    ],
  } as const;
  return {
    icon: isShown ? 'track-visible' : 'track-hidden',
    name: `Visibility: ${isShown ? 'Shown' : 'Hidden'}`,
    desc: descs[kind][isShown ? 0 : 1],
  };
}
