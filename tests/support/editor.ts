import type { Velloc } from '#shared/bridge';
import { findClip } from '#shared/project/clips';
import { clipEndSec } from '#shared/speed/clipTime';
import type { Clip } from '#shared/types/project';
import { PlaybackClock } from '#window/playback/playbackClock';
import { loadAppSettings } from '#window/state/appSettingsStore';
import type { EditContext, EditedTimeline } from '#window/state/editContext';
import { runCut } from '#window/state/ops/cut/cutBack';
import { requestDeleteClips } from '#window/state/ops/cut/deleteCommands';
import { beginMove, clipsToMove, dropClips, moveClips } from '#window/state/ops/drag/move';
import {
  type Control,
  type Feedback,
  installPorts,
  type KeyValueStorage,
  type PictureMaker,
} from '#window/state/ports';
import { type CutMode, ProjectStore } from '#window/state/projectStore';
import { anAsset } from './documents';
import { PretendTime } from './pretendTime';

/** "movie" is picture and sound, "film" a picture without sound. */
const MEDIA = {
  movie: {},
  film: { hasAudio: false },
  song: { kind: 'audio', width: null, height: null, fps: null, hasVideo: false },
  photo: { kind: 'image', fps: null, hasAudio: false },
  shape: { kind: 'image', fps: null, hasAudio: false, shape: 'rect' },
  highlight: { kind: 'image', fps: null, hasAudio: false, highlight: true },
} as const;

/**
 * The editor without a window: tests do to it what a user does, and read what the user would. Its time stands
 * still until `pass`. Only the newest editor hears feedback and reaches the pretend main process.
 */
export function newEditor(main: Partial<Velloc> = {}): Editor {
  return new Editor(main);
}

export class Editor implements EditContext {
  readonly time = new PretendTime();
  readonly store = new ProjectStore(() => this.time.nowMs);
  readonly clock = new PlaybackClock(this.store, this.time);
  readonly timeline = recordedTimeline();
  readonly stored = new Map<string, string>();
  #said: string[] = [];

  constructor(main: Partial<Velloc>) {
    installPorts({
      feedback: this.#feedback(),
      main: pretendMain(main),
      pictures: pretendPictures,
      storage: mapStorage(this.stored),
      wait: (ms) => this.time.wait(ms),
      nextFrame: () => this.time.nextFrame(),
    });
    loadAppSettings();
  }

  /**
   * Puts a file of this length on the timeline, after everything else unless told where, and answers the id of its
   * picture clip, or of its sound clip when it has no picture. That the file came into the bin is no undo step.
   */
  insert(media: keyof typeof MEDIA, lengthSec: number, atSec?: number, trackId?: string): string {
    const id = `${media} ${lengthSec}`;
    if (!this.store.getAsset(id)) {
      const file = { id, name: id, path: `/media/${id}`, durationSec: lengthSec, ...MEDIA[media] };
      this.store.project.assets.push(anAsset(file));
    }
    this.store.insertAssetAt(id, atSec ?? this.store.timelineDurationSec(), trackId);
    return this.store.selectedClipIds[0] as string;
  }

  playhead(sec: number): void {
    this.store.setPlayhead(sec);
  }

  /** Each with its linked partner. */
  select(...clipIds: readonly string[]): void {
    this.store.selectClip(null);
    for (const id of clipIds) this.store.selectClip(id, true);
  }

  cut(mode: CutMode = 'selected'): void {
    runCut(this, mode);
  }

  /** Deletes what is selected. */
  async delete({ ripple = false } = {}): Promise<void> {
    const deleted = requestDeleteClips(this.store, this.timeline, ripple);
    await this.time.pass(1000);
    await deleted;
  }

  /** Drags a clip, with what is selected, to a new start and perhaps another track, and lets go. */
  move(clipId: string, toSec: number, trackId?: string): void {
    const { store } = this;
    const clipIds = clipsToMove(store.project, store.selectedClipIds, clipId);
    const move = beginMove(store.project, clipId, clipIds);
    const shiftSec = toSec - this.clip(clipId).timelineStartSec;
    store.edit(() => {
      moveClips(store.project, move, shiftSec, trackId);
      dropClips(store.project, move);
      return true;
    });
  }

  undo(): boolean {
    return this.store.undo();
  }

  redo(): boolean {
    return this.store.redo();
  }

  pass(ms: number): Promise<void> {
    return this.time.pass(ms);
  }

  /** The clip as it is now: undo may replace its record. */
  clip(clipId: string): Clip {
    const clip = findClip(this.store.project, clipId);
    if (!clip) throw new Error(`There is no clip ${clipId}.`);
    return clip;
  }

  /** Where the clips of a track lie, such as "0-4 4-10". */
  layout(trackId: string): string {
    const sec = (value: number) => String(Number(value.toFixed(3)));
    return this.store
      .clipsOnTrack(trackId)
      .map((clip) => `${sec(clip.timelineStartSec)}-${sec(clipEndSec(clip))}`)
      .join(' ');
  }

  /** The document as it would be saved. */
  text(): string {
    return JSON.stringify(this.store.project);
  }

  /** What the user was told since the last time this was asked, refusals and limits too. */
  said(): string[] {
    const said = this.#said;
    this.#said = [];
    return said;
  }

  #feedback(): Feedback {
    const say = (message: string) => void this.#said.push(message);
    return {
      status: say,
      news: say,
      progress: say,
      refuse: (_control, message) => say(message),
      complete: () => {},
      bump: say,
      uiEl: (name): Control => ({ name }),
    };
  }
}

function recordedTimeline(): EditedTimeline & { readonly shown: string[] } {
  const shown: string[] = [];
  return {
    shown,
    danger: {
      mark: (clipIds) => void shown.push(`red ${clipIds.join(' ')}`),
      stop: () => void shown.push('no red'),
    },
    flashAt: (sec) => void shown.push(`flash at ${sec}`),
    showRange: (startSec, endSec) => void shown.push(`show ${startSec} to ${endSec}`),
    cutNear: (sec) => sec,
    visibleRange: () => ({ startSec: 0, endSec: 60 }),
    shiftView: (deltaSec) => void shown.push(`shift by ${deltaSec}`),
    showPlayhead: () => {},
  };
}

/** Pictures as large as their canvas, with nothing on them. Only a crawl grows with its letters. */
const pretendPictures: PictureMaker = {
  title: async (_doc, width, height) => ({ pngBase64: '', width, height }),
  titleSize: ({ motion, text }, width, height) => ({
    width: motion === 'crawl' ? 40 * text.length : width,
    height,
  }),
  storyboard: async (_doc, width, height) => ({ pngBase64: '', width, height }),
};

/** Answers what the test gave it; any other call fails as a lost connection would. */
function pretendMain(answers: Partial<Velloc>): Velloc {
  const known: Partial<Velloc> = { platform: 'linux', setUiScale: () => {}, ...answers };
  return new Proxy(known as Velloc, {
    get: (target, name) =>
      Reflect.get(target, name) ?? (() => Promise.reject(new Error(`No answer to ${String(name)}`))),
  });
}

function mapStorage(stored: Map<string, string>): KeyValueStorage {
  return {
    getItem: (key) => stored.get(key) ?? null,
    setItem: (key, value) => void stored.set(key, value),
    removeItem: (key) => void stored.delete(key),
  };
}
