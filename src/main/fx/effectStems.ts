import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import { statsOf } from '#desktop/host/mediaDisks';
import { liveSlots } from '#shared/fx/liveSlots';
import { dryKey, fxTracks, stemKey } from '#shared/fx/stemKey';
import { textHash } from '#shared/textHash';
import type { ExportPlan } from '#shared/types/exportPlan';
import type { Project, Track } from '#shared/types/project';
import type { CleanCopies } from '../denoise/cleanCopies';
import { cleanPlan } from '../denoise/cleanPlan';
import { ffmpegRelease } from '../ffmpeg/programs';
import { anewIfReplaced, noteFiles } from '../files/replaced';
import { type Render, RenderCache, type RenderWish } from '../media/renderCache';
import { writeDryMix } from './dryMix';
import { renderJobText, withJobFile } from './hostJobs';
import { findPluginHost } from './hostProgram';
import { changedAtMs } from './pluginFolders';
import type { PluginList } from './pluginList';
import { runHost } from './runHost';

/** So much is kept of stems, and as much of dry mixes: about three of a talk of 15 minutes. */
const KEEP_BYTES = 1024 ** 3;
/** When a knob is turned once more, the next render asks for the same mix right after the last was given up. */
const KEEP_MIXING_MS = 1000;
/** The dry mix's share of a stem's progress. */
const MIX_SHARE = 0.25;

/** A track's whole sound after its plug-ins, from the start of the edit to its end, in one file. */
export class EffectStems {
  readonly #plugins: PluginList;
  readonly #cleanCopies: CleanCopies;
  readonly #stems: RenderCache;
  /** The tracks' sounds before their plug-ins: when a knob is turned, only the plug-ins run again. */
  readonly #dryMixes: RenderCache;

  constructor(dataFolder: string, plugins: PluginList, cleanCopies: CleanCopies) {
    this.#plugins = plugins;
    this.#cleanCopies = cleanCopies;
    this.#stems = new RenderCache({
      folder: join(dataFolder, 'fx-stems'),
      extension: '.wav',
      keepBytes: KEEP_BYTES,
    });
    this.#dryMixes = new RenderCache({
      folder: join(dataFolder, 'fx-dry-mixes'),
      extension: '.wav',
      keepBytes: KEEP_BYTES,
    });
  }

  /** Answers the stem's file, which is made when it isn't there. Fails with a text for the user. */
  get(plan: ExportPlan, track: Track, wish: RenderWish): Promise<string> {
    const own = { ...plan, pictures: [], sounds: plan.sounds.filter(({ trackId }) => trackId === track.id) };
    return anewIfReplaced(() => this.#make(own, track, wish));
  }

  /** `own` is the plan with the track's own sounds alone. */
  async #make(own: ExportPlan, track: Track, wish: RenderWish): Promise<string> {
    const requireSame = await noteFiles(own.sounds.map(({ path }) => path));
    // A file may be replaced under its name, and so may a plug-in.
    const marks = (paths: readonly string[]) => Promise.all([...new Set(paths)].map(fileMark));
    const heard = [await ffmpegRelease(), await marks(own.sounds.map(({ path }) => path))];
    const host = await findPluginHost();
    const changed = liveSlots(track.fx).map(({ plugin }) => changedAtMs(plugin.modulePath));
    const chain = [await marks([host]), await Promise.all(changed)];
    const dry = textHash(JSON.stringify([dryKey(own, track.id), heard]));
    const mix: Render = async (partPath, ...rest) => {
      await this.#mix(own, partPath, ...rest);
      await requireSame();
    };
    return await this.#stems.get(
      textHash(JSON.stringify([stemKey(own, track), heard, chain])),
      (partPath, signal, tell) => this.#render(track, dry, mix, partPath, signal, tell),
      wish,
    );
  }

  /** The stems of all tracks that are heard through plug-ins, by track. */
  async all(plan: ExportPlan, project: Project, wish: RenderWish): Promise<Map<string, string>> {
    const stems = new Map<string, string>();
    const tracks = fxTracks(project).filter((track) => stemKey(plan, track) !== null);
    for (const [index, track] of tracks.entries()) {
      const onProgress = (fraction: number) => wish.onProgress?.((index + fraction) / tracks.length);
      try {
        stems.set(
          track.id,
          await this.get(plan, track, { ...wish, onProgress, holder: `export ${track.id}` }),
        );
      } catch (error) {
        wish.signal?.throwIfAborted();
        throw new Error(`${track.name}'s effects: ${(error as Error).message}`);
      }
    }
    return stems;
  }

  async #render(
    track: Track,
    dryMixKey: string,
    mix: Render,
    partPath: string,
    signal: AbortSignal,
    tell: (fraction: number) => void,
  ): Promise<void> {
    const slots = liveSlots(track.fx);
    for (const { plugin } of slots) await this.#plugins.requireInstalled(plugin);
    signal.throwIfAborted();
    const dryMix = await this.#dryMixes.get(dryMixKey, mix, {
      signal: delayed(signal, KEEP_MIXING_MS),
      onProgress: (fraction) => tell(MIX_SHARE * fraction),
      holder: track.id,
    });
    tell(MIX_SHARE);
    await withJobFile(renderJobText(dryMix, partPath, slots), (jobPath) =>
      runHost('render', jobPath, {
        signal,
        onLine: (line) => {
          if (line.kind === 'progress') tell(MIX_SHARE + (1 - MIX_SHARE) * line.fraction);
        },
      }),
    );
    // A plug-in can end the host as if all was well.
    const [dry, wet] = await Promise.all([stat(dryMix), stat(partPath).catch(() => null)]);
    if (!wet || wet.size < dry.size) throw new Error('The plug-ins stopped before the end of the sound.');
  }

  async #mix(
    plan: ExportPlan,
    path: string,
    signal: AbortSignal,
    tell: (fraction: number) => void,
  ): Promise<void> {
    const cleaned = await cleanPlan(plan, this.#cleanCopies, { signal });
    try {
      await writeDryMix(cleaned, path, signal, tell);
    } catch (error) {
      signal.throwIfAborted();
      throw new Error(`Mixing the track: ${(error as Error).message}`);
    }
  }
}

function delayed(signal: AbortSignal, byMs: number): AbortSignal {
  const later = new AbortController();
  signal.addEventListener('abort', () => setTimeout(() => later.abort(signal.reason), byMs), { once: true });
  return later.signal;
}

async function fileMark(path: string): Promise<unknown[]> {
  const stats = await statsOf(path);
  return [path, stats?.size, stats?.mtimeMs];
}
