import { buildExportPlan } from '#shared/export/exportPlan';
import { fxTracks, stemKey } from '#shared/fx/stemKey';
import { findClip } from '#shared/project/clips';
import type { Track } from '#shared/types/project';
import { onFileChanged } from './fileChanges';
import { isScanning, onPluginListChanged } from './pluginList';
import { ports } from './ports';
import type { ProjectStore } from './projectStore';
import { type RenderStatus, RenderTracker } from './renderTracker';

let running: FxStems | null = null;

/** Null until the window's start has made it. */
export function fxStems(): FxStems | null {
  return running;
}

export function initFxStems(store: ProjectStore): FxStems {
  running ??= new FxStems(store);
  return running;
}

/** The rendered sound of the tracks that are heard through plug-ins. */
export class FxStems {
  readonly #store: ProjectStore;
  readonly #plan;
  readonly #stems: RenderTracker<string, string>;
  /** By track, as of the last look at the project. */
  #keys: ReadonlyMap<string, string> = new Map();

  constructor(store: ProjectStore) {
    this.#store = store;
    this.#plan = store.untilEdit(buildExportPlan);
    this.#stems = new RenderTracker<string, string>(store, {
      wanted: () => this.#wanted(),
      ask: async (trackId) => {
        const result = await ports.main.fxRender(store.project, trackId);
        if (!result.ok) throw new Error(result.why);
        return result.path;
      },
      giveUp: (key) => void ports.main.fxGiveUp(key),
      onReady: () => {},
      onFailed: () => {},
    });
    ports.main.onFxRenderProgress(({ trackId, fraction }) => {
      const key = this.#keys.get(trackId);
      if (key) this.#stems.tellProgress(key, fraction);
    });
    onFileChanged((path) =>
      this.#stems.renew((trackId) =>
        store.clipsOnTrack(trackId).some(({ assetId }) => store.getAsset(assetId)?.path === path),
      ),
    );
    // What was missing may be there now.
    onPluginListChanged(() => {
      if (!isScanning()) this.#stems.retry();
    });
  }

  /** The files to play in place of the clips of whole tracks, by track. */
  playedAsStems(): Map<string, string> {
    const { project, view } = this.#store;
    const played = new Map<string, string>();
    // The noise of a clip is heard by itself.
    const listenedTo = view.noiseClipId === null ? null : findClip(project, view.noiseClipId)?.trackId;
    for (const { id } of fxTracks(project)) {
      const path = this.#stems.ready(this.#keys.get(id) ?? '');
      if (path !== undefined && id !== listenedTo) played.set(id, path);
    }
    return played;
  }

  /** The player can't read a stem, which may have been removed: the clips are heard again. */
  reportUnplayable(trackId: string): void {
    const key = this.#keys.get(trackId);
    if (key) this.#stems.fail(key, 'the rendered sound could not be played.');
  }

  statusOf(track: Track): RenderStatus<string> {
    return this.#stems.statusOf(stemKey(this.#plan(), track));
  }

  onChange(listener: () => void): void {
    this.#stems.onChange(listener);
  }

  #wanted(): Map<string, string> {
    const tracks = fxTracks(this.#store.project);
    const keys = tracks.map((track) => [track.id, stemKey(this.#plan(), track)] as const);
    this.#keys = new Map(keys.filter((entry): entry is [string, string] => entry[1] !== null));
    return new Map([...this.#keys].map(([trackId, key]) => [key, trackId]));
  }
}
