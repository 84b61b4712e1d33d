import type { TipData } from '#faywick/tips';
import { isTrackVisible } from '#shared/project/tracks';
import type { Track } from '#shared/types/project';
import { make } from '../make';
import { KeyLayer, type LayerKey } from './keyLayer';
import { lanesTop, trackHeightOf, trackTop } from './layout';
import { SCROLLBAR_HEIGHT } from './scrollbarGeometry';
import type { TimelineView } from './timelineView';
import { trackPanelKey } from './trackPanels';

const KEYS_LEFT = 18;
const KEYS_TOP = 24;
const KEYS_HEIGHT = 28;
/** How far the ring of the key with the focus stands out. */
const FOCUS_RING = 4;
/** Lower rows have room for the name alone. */
const MIN_ROW_HEIGHT = KEYS_TOP + KEYS_HEIGHT + 2;

/** The keys under the tracks' names. */
export class TrackHeaderKeys {
  readonly #view: TimelineView;
  readonly #surface: HTMLElement;
  readonly #layer = make('div', 'timeline-header-keys');
  readonly #rows = new Map<string, KeyLayer>();
  /** What the rows were built for. */
  #signature = '';

  constructor(view: TimelineView, surface: HTMLElement) {
    this.#view = view;
    this.#surface = surface;
    this.#layer.style.bottom = `${SCROLLBAR_HEIGHT}px`;
    this.#layer.addEventListener('focusin', ({ target }) => this.#reveal(target));
    view.element.append(this.#layer);
  }

  /** Follows what has just been drawn. */
  layout(): void {
    const { viewport, store } = this.#view;
    const { tracks } = store.project;
    const signature = tracks.map(({ id, kind, name }) => `${id}:${kind}:${name}`).join('|');
    if (signature !== this.#signature) this.#rebuild(tracks, signature);
    const layerTop = lanesTop(viewport);
    this.#layer.style.top = `${layerTop}px`;
    for (const [at, { id }] of tracks.entries()) {
      const hasRoom = trackHeightOf(id, viewport) >= MIN_ROW_HEIGHT;
      const top = trackTop(tracks, at, viewport) - layerTop + KEYS_TOP;
      this.#rows.get(id)?.place(hasRoom ? { left: KEYS_LEFT, top } : null);
    }
  }

  #rebuild(tracks: readonly Track[], signature: string): void {
    this.#signature = signature;
    this.#rows.clear();
    this.#layer.replaceChildren();
    for (const track of tracks) {
      const keys = new KeyLayer(this.#layer, this.#surface, this.#keysOf(track));
      keys.element.role = 'group';
      keys.element.ariaLabel = track.name;
      this.#rows.set(track.id, keys);
    }
  }

  /** Scrolls the tracks to the key that the keyboard has reached. A pressed one must stay under the pointer. */
  #reveal(key: EventTarget | null): void {
    if (!(key instanceof HTMLElement) || !key.matches(':focus-visible')) return;
    const top = (key.offsetParent as HTMLElement).offsetTop;
    const above = top - KEYS_TOP;
    const below = top + KEYS_HEIGHT + FOCUS_RING - this.#layer.offsetHeight;
    if (above < 0) this.#view.scrollRowsBy(above);
    else if (below > 0) this.#view.scrollRowsBy(below);
  }

  #keysOf({ id, kind }: Track): LayerKey[] {
    const view = this.#view;
    const { store } = view;
    const isShown = () => {
      const track = store.getTrack(id);
      return track === undefined || isTrackVisible(track);
    };
    const panelKey = trackPanelKey(store, id, kind);
    return [
      {
        icon: () => (isShown() ? 'track-visible' : 'track-hidden'),
        tip: () => visibilityTip(kind, isShown()),
        onPress: () => store.setTrackVisible(id, !isShown()),
      },
      ...(panelKey ? [panelKey] : []),
      {
        icon: () => 'track-delete',
        tip: () => DELETE_TIP,
        finish: 'danger',
        onPress: () => view.onDeleteTrack?.(id),
      },
    ];
  }
}

const DELETE_TIP: TipData = {
  name: 'Delete Track',
  desc: 'Remove this track and everything on it. Asks first if the track has clips.',
};

function visibilityTip(kind: Track['kind'], isShown: boolean): TipData {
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
    name: `Visibility: ${isShown ? 'Shown' : 'Hidden'}`,
    desc: descs[kind][isShown ? 0 : 1],
  };
}
