import { ClipIndex } from '#shared/project/clipIndex';
import { clipContains, clipsOnTrack, findClips } from '#shared/project/clips';
import { markEps, snapToFrame } from '#shared/project/time';
import { findTrack, isTrackLocked, isTrackVisible } from '#shared/project/tracks';
import {
  type Clip,
  createEmptyProject,
  type Guide,
  type MediaAsset,
  type Project,
  type Track,
} from '#shared/types/project';
import { setFlags } from './flags';
import { Gesture } from './gesture';
import { clearGhost } from './ghost';
import { History } from './history';
import { runLoadResets } from './loadResets';
import { logError } from './log';
import { combineSelection, expandLinked, keepExisting, relatedClipIds } from './selection';

export type Listener = () => void;

export interface EditorSettings {
  snapping: boolean;
}

export function defaultEditorSettings(): EditorSettings {
  return { snapping: true };
}

/**
 * The window's one project document with its undo history, and the playhead, the selection and the views that
 * follow it. Every edit goes the same way: take an undo step, change the document in place, then drop the step
 * when nothing changed or else notify. `edit` is that way in one call.
 */
export class DocumentStore {
  project: Project = createEmptyProject('Untitled', 'portrait_1080p');
  /** Where the project was opened from or last saved to. */
  projectPath: string | null = null;
  /** On a frame after edits, but anywhere once the clock has run: edits at the playhead snap it first. */
  playheadSec = 0;
  /** In the order they were selected. */
  selectedClipIds: string[] = [];
  readonly settings: EditorSettings = defaultEditorSettings();
  readonly history = new History();
  readonly gesture = new Gesture(this);
  /** Raised by every notification but a moving playhead's: what follows from the document holds until then. */
  editCount = 0;
  /** A command that waits for something notes it first, and stops quietly when another project was loaded. */
  loadCount = 0;
  /** The document's text as it was last opened, started or saved. */
  savedState = '';
  readonly nowMs: () => number;
  #listeners: readonly Listener[] = [];
  #length: { readonly sec: number; readonly index: ClipIndex } | null = null;
  #index: { readonly clips: ClipIndex; readonly editCount: number } | null = null;
  /** The document's text as the last edit found it, when that edit changed nothing. */
  #unchanged: { readonly text: string; readonly editCount: number } | null = null;

  constructor(nowMs: () => number = Date.now) {
    this.nowMs = nowMs;
    this.markSaved();
  }

  hasUnsavedChanges(): boolean {
    return JSON.stringify(this.project) !== this.savedState;
  }

  markSaved(): void {
    this.savedState = JSON.stringify(this.project);
  }

  /** For restored work, which counts as changed until it is saved. */
  markUnsaved(): void {
    this.savedState = '';
  }

  /** Answers a function that ends the subscription. */
  subscribe(listener: Listener): () => void {
    // Each subscription is its own, also when one function subscribes twice.
    const own = () => listener();
    this.#listeners = [...this.#listeners, own];
    return () => {
      this.#listeners = this.#listeners.filter((other) => other !== own);
    };
  }

  /** For views that show nothing of the playhead, which moves at every display refresh while the edit plays. */
  subscribeToEdits(listener: Listener): () => void {
    let { editCount } = this;
    return this.subscribe(() => {
      if (this.editCount === editCount) return;
      editCount = this.editCount;
      listener();
    });
  }

  notify(): void {
    this.editCount += 1;
    this.notifyPlayhead();
  }

  /** Tells the same listeners when nothing but the playhead has moved. One that fails keeps no other from hearing. */
  notifyPlayhead(): void {
    for (const listener of this.#listeners) {
      try {
        listener();
      } catch (error) {
        logError('Velloc: a view could not follow the project', error);
      }
    }
  }

  /** The clips by track with their neighbours, as of the last notification: no use in the middle of an edit. */
  index(): ClipIndex {
    if (this.#index?.editCount !== this.editCount || this.#index.clips.project !== this.project) {
      this.#index = { clips: new ClipIndex(this.project), editCount: this.editCount };
    }
    return this.#index.clips;
  }

  checkpoint(): void {
    this.#unchanged = null;
    this.history.checkpoint(this.project);
  }

  /**
   * Runs a change, which answers whether it changed anything, as one undo step. Without a new step it joins the
   * newest one, unless that has been closed meanwhile, as by an undo.
   */
  edit(change: () => boolean, newUndoStep = true): boolean {
    const takesStep = newUndoStep || this.history.openStep === null;
    if (takesStep) this.#takeStep();
    const changed = change();
    if (changed) this.notify();
    else if (takesStep) this.#dropStep();
    return changed;
  }

  /** Makes an opened, new or restored project the current one. It has been migrated and checked. */
  loadProject(project: Project, path: string | null): void {
    this.project = project;
    this.projectPath = path;
    this.playheadSec = 0;
    this.selectedClipIds = [];
    this.loadCount += 1;
    this.#unchanged = null;
    this.history.clear();
    setFlags([]);
    clearGhost();
    runLoadResets();
    this.markSaved();
    this.notify();
  }

  undo(): boolean {
    return this.#restore(this.history.undo(this.project));
  }

  redo(): boolean {
    return this.#restore(this.history.redo(this.project));
  }

  /** Puts another state of the same project in place. Guides are no part of undo: the current ones stay. */
  replaceProject(project: Project): void {
    project.guides = this.project.guides;
    this.project = project;
    this.dropVanishedClips();
    this.notify();
  }

  /** Guides are aids for the eye: changing them is no undo step. */
  editGuides(change: (guides: Guide[]) => boolean): boolean {
    const changed = change(this.project.guides);
    if (changed) this.notify();
    return changed;
  }

  // Playhead and selection

  dropVanishedClips(): void {
    this.selectedClipIds = keepExisting(this.project, this.selectedClipIds);
  }

  snapToFrame(sec: number): number {
    return snapToFrame(sec, this.project.canvas.fps);
  }

  /** An event that starts this close after the playhead has started, so an edit there goes to it. */
  markEps(): number {
    return markEps(this.project.canvas.fps);
  }

  setPlayhead(sec: number): void {
    this.playheadSec = this.snapToFrame(sec);
    this.notifyPlayhead();
  }

  selectClip(clipId: string | null, additive = false): void {
    const picked = clipId === null ? [] : expandLinked(this.project, [clipId]);
    const base = additive && clipId !== null ? this.selectedClipIds : [];
    this.selectedClipIds = combineSelection(base, picked, 'add');
    this.notify();
  }

  selectRelated(clipId: string): void {
    this.selectedClipIds = expandLinked(this.project, relatedClipIds(this.project, clipId, this.index()));
    this.notify();
  }

  selectAll(): void {
    this.selectedClipIds = this.project.clips.map(({ id }) => id);
    this.notify();
  }

  toggleSnapping(): void {
    this.settings.snapping = !this.settings.snapping;
    this.notify();
  }

  // What is where

  getAsset(assetId: string): MediaAsset | undefined {
    return this.project.assets.find(({ id }) => id === assetId);
  }

  getTrack(trackId: string): Track | undefined {
    return findTrack(this.project, trackId);
  }

  clipsOnTrack(trackId: string): Clip[] {
    return clipsOnTrack(this.project, trackId);
  }

  /** Where the last clip ends, as of the last notification: the clock asks at every display refresh. */
  timelineDurationSec(): number {
    const index = this.index();
    if (this.#length?.index !== index) {
      const sec = this.project.clips.reduce((latest, clip) => Math.max(latest, index.endSec(clip)), 0);
      this.#length = { sec, index };
    }
    return this.#length.sec;
  }

  selectedClips(): Clip[] {
    return findClips(this.project, this.selectedClipIds);
  }

  /** The clip that new events go on: of a linked pair the picture. */
  eventTargetClip(): Clip | undefined {
    const selected = this.selectedClips();
    return selected.find((clip) => this.getTrack(clip.trackId)?.kind === 'video') ?? selected[0];
  }

  topClipAt(sec: number): Clip | undefined {
    return this.#firstClipAt(sec, (track) => !isTrackLocked(this.project, track.id));
  }

  topVideoClipAt(sec: number): Clip | undefined {
    return this.#firstClipAt(sec, (track) => track.kind === 'video' && isTrackVisible(track));
  }

  #restore(project: Project | null): boolean {
    if (!project) return false;
    this.#unchanged = null;
    this.replaceProject(project);
    return true;
  }

  /** A drag asks again and again until something changes: the text of an unchanged document is written once. */
  #takeStep(): void {
    if (this.#unchanged?.editCount === this.editCount) this.history.addStep(this.#unchanged.text);
    else this.checkpoint();
  }

  #dropStep(): void {
    const text = this.history.discardLast();
    this.#unchanged = text === undefined ? null : { text, editCount: this.editCount };
  }

  #firstClipAt(sec: number, takesPart: (track: Track) => boolean): Clip | undefined {
    for (const track of this.project.tracks) {
      if (!takesPart(track)) continue;
      const clip = this.clipsOnTrack(track.id).find((one) => clipContains(one, sec));
      if (clip) return clip;
    }
    return undefined;
  }
}
