import { captionSounds, timelineCaptionRefs, timelineFillers } from '#shared/captions/timelineCaptions';
import { ClipIndex } from '#shared/project/clipIndex';
import { clipContains, clipsOnTrack } from '#shared/project/clips';
import { markEps, snapToFrame } from '#shared/project/time';
import { findTrack, isTrackLocked, isTrackVisible } from '#shared/project/tracks';
import type { TimelineFiller } from '#shared/types/captions';
import {
  type Clip,
  createEmptyProject,
  type Guide,
  type MediaAsset,
  type Project,
  type Track,
} from '#shared/types/project';
import type { Change, Touched } from './change';
import { Gesture } from './gesture';
import { History, type Restored } from './history';
import { runLoadResets } from './loadResets';
import { logError } from './log';
import { holdMarks } from './ops/time/editTime';
import { combineSelection, expandLinked, relatedClipIds } from './selection';
import type { FieldTexts } from './textPile';
import { FIRST_VIEW, type View } from './view';
import { changedView, viewAfterEdit, viewOfNextProject } from './viewRules';

export type Listener = (change: Change) => void;

export interface OpenProject {
  /** Another project was loaded since. */
  isClosed: boolean;
}

export interface EditorSettings {
  snapping: boolean;
}

function defaultEditorSettings(): EditorSettings {
  return { snapping: true };
}

/**
 * The window's one project document with its undo history, and the playhead, the selection and the views that
 * follow it. Every edit goes the same way: take an undo step, change the document in place, then drop the step
 * when nothing changed or else notify. `edit` is that way in one call.
 */
export class DocumentStore {
  project: Project = createEmptyProject('Untitled', 'portrait_1080p');
  /** A command that waits for something notes it first, and stops quietly when that project was closed. */
  opened: OpenProject = { isClosed: false };
  /** Where the project was opened from or last saved to. */
  projectPath: string | null = null;
  /** On a frame after edits, but anywhere once the clock has run: edits at the playhead snap it first. */
  playheadSec = 0;
  /** Where the last edit that moved time has taken the playhead along with its picture. */
  playheadTakenToSec = 0;
  readonly settings: EditorSettings = defaultEditorSettings();
  readonly history = new History();
  readonly gesture = new Gesture(this);
  /**
   * Raised whenever anything may lie, last or sound otherwise on the timeline; playhead, selection, switches and
   * looks leave it alone. Whatever follows from the document is kept until then, by `untilEdit`.
   */
  editCount = 0;
  /** The document's text as it was last opened, started or saved. */
  savedState = '';
  readonly nowMs: () => number;
  /** The clips by track with their neighbours, as of the last edit: no use in the middle of one. */
  readonly index = this.untilEdit((project) => {
    const earlier = this.#latestIndex?.project === project ? this.#latestIndex : null;
    const before = earlier && { index: earlier, changedTracks: this.#changedTracks };
    this.#latestIndex = new ClipIndex(project, before);
    this.#changedTracks.clear();
    return this.#latestIndex;
  });
  /** Where the last clip ends: the clock asks at every display refresh. */
  readonly timelineDurationSec = this.untilEdit(() => this.index().lastEndSec());
  readonly #captionSounds = this.untilEdit(captionSounds);
  /** The caption lines heard on the timeline, sorted by start, with where each is stored. */
  readonly captionRefs = this.untilEdit((project) => timelineCaptionRefs(project, this.#captionSounds));
  /** The caption lines heard on the timeline, sorted by start. */
  readonly captions = this.untilEdit(() => this.captionRefs().map(({ cue }) => cue));
  /** The fillers heard on the timeline, by the clips they are heard in. */
  readonly fillers = this.untilEdit((project) => {
    const byClip = new Map<string, TimelineFiller[]>();
    for (const filler of timelineFillers(project, this.#captionSounds)) {
      const inClip = byClip.get(filler.clipId);
      if (inClip) inClip.push(filler);
      else byClip.set(filler.clipId, [filler]);
    }
    return byClip;
  });
  /** Null when the edits since may have changed clips on any track. */
  #latestIndex: ClipIndex | null = null;
  /** Where edits have changed clips since that index was made. */
  readonly #changedTracks = new Set<string>();
  #listeners: readonly Listener[] = [];
  #view = FIRST_VIEW;
  /** Inside an edit's change, which is told as a whole. */
  #isChanging = false;
  /** The document as the last edit found it, when that edit changed nothing. */
  #unchanged: FieldTexts | null = null;

  constructor(nowMs: () => number = Date.now) {
    this.nowMs = nowMs;
    this.markSaved();
  }

  get view(): View {
    return this.#view;
  }

  get selectedClipIds(): readonly string[] {
    return this.#view.selectedClipIds;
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
    const own: Listener = (change) => listener(change);
    this.#listeners = [...this.#listeners, own];
    return () => {
      this.#listeners = this.#listeners.filter((other) => other !== own);
    };
  }

  /** For views that show nothing of the playhead, which moves at every display refresh while the edit plays. */
  subscribeToChanges(listener: Listener): () => void {
    return this.subscribe((change) => {
      if (change !== 'playhead') listener(change);
    });
  }

  /** After an edit. What it touched spares views that show nothing of that. */
  notify(touched: Touched = 'document'): void {
    this.#unchanged = null;
    if (touched !== 'look') this.editCount += 1;
    if (touched === 'document') this.#latestIndex = null;
    else if (touched !== 'look') for (const trackId of touched) this.#changedTracks.add(trackId);
    this.#tell(touched);
  }

  /** The one way to change what the window shows and what is picked. Inside an edit it is told along with that. */
  changeView(changes: Partial<View>): void {
    // A drag moves the flags and the ghost along from where it found them: its next move would undo this.
    if (changes.flags || changes.ghost !== undefined) this.gesture.letGo();
    const before = this.#view;
    this.#view = changedView(before, changes);
    if (this.#view !== before && !this.#isChanging) this.notifyWindow();
  }

  /** After a change of what else belongs to the window alone, such as a switch or a page. */
  notifyWindow(): void {
    this.#tell('window');
  }

  notifyPlayhead(): void {
    this.#tell('playhead');
  }

  /**
   * Brings up to date what the document holds of its own, such as the picture of a title: no undo step, and what was
   * saved stays saved.
   */
  followUp(change: () => void, touched: Touched = 'look'): void {
    const isSaved = !this.hasUnsavedChanges();
    change();
    if (isSaved) this.markSaved();
    this.notify(touched);
  }

  /** Answers what follows from the document, worked out when it is asked for and kept until the next edit. */
  untilEdit<Value>(workOut: (project: Project) => Value): () => Value {
    let kept: { readonly value: Value; readonly project: Project; readonly editCount: number } | null = null;
    return () => {
      const { project, editCount } = this;
      if (kept?.editCount !== editCount || kept.project !== project) {
        kept = { value: workOut(project), project, editCount };
      }
      return kept.value;
    };
  }

  /** What a pointer holds is let go of first, so that its drop is a step of its own. */
  checkpoint(): void {
    this.gesture.letGo();
    this.#unchanged = null;
    this.history.checkpoint(this.project);
  }

  /**
   * Runs a change as one undo step. It answers what it touched, true for anything and false for nothing. Without a
   * new step it joins the newest one, unless that has been closed meanwhile, as by an undo.
   */
  edit(change: () => Touched | boolean, newUndoStep = true): boolean {
    this.gesture.letGo();
    const takesStep = newUndoStep || this.history.openStep === null;
    if (takesStep) this.#takeStep();
    const { view } = this;
    const touched = this.#change(change);
    if (touched) {
      this.notify(touched === true ? 'document' : touched);
      return true;
    }
    if (takesStep) this.#unchanged = this.history.discardLast();
    if (this.view !== view) this.notifyWindow();
    return false;
  }

  /** Runs a change of only how tracks look or sound as one undo step. */
  editLook(change: (project: Project) => boolean): boolean {
    return this.edit(() => change(this.project) && 'look');
  }

  /** Makes an opened, new or restored project the current one. It has been migrated and checked. */
  loadProject(project: Project, path: string | null): void {
    this.gesture.letGo();
    this.opened.isClosed = true;
    this.opened = { isClosed: false };
    this.project = project;
    this.projectPath = path;
    this.playheadSec = 0;
    this.#view = viewOfNextProject(this.#view);
    this.history.clear();
    runLoadResets();
    this.markSaved();
    this.notify();
  }

  undo(): boolean {
    this.gesture.letGo();
    return this.#restore(this.history.undo(this.project));
  }

  redo(): boolean {
    this.gesture.letGo();
    return this.#restore(this.history.redo(this.project));
  }

  /** Guides are aids for the eye: changing them is no undo step. */
  editGuides(change: (guides: Guide[]) => boolean): boolean {
    const changed = change(this.project.guides);
    if (changed) this.notify('look');
    return changed;
  }

  // Playhead and selection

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
    this.changeView({ selectedClipIds: combineSelection(base, picked, 'add') });
  }

  selectRelated(clipId: string): void {
    const related = relatedClipIds(this.project, clipId, this.index());
    this.changeView({ selectedClipIds: expandLinked(this.project, related) });
  }

  selectAll(): void {
    this.changeView({ selectedClipIds: this.project.clips.map(({ id }) => id) });
  }

  toggleSnapping(): void {
    this.settings.snapping = !this.settings.snapping;
    this.notifyWindow();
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

  /** As of the last edit, as the index has them. */
  selectedClips(): Clip[] {
    return this.index().clips(this.selectedClipIds);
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

  /** Guides are no part of undo: the current ones stay. */
  #restore(restored: Restored | null): boolean {
    if (!restored) return false;
    const { project, timesAfter } = restored;
    const follow = holdMarks(this);
    project.guides = this.project.guides;
    this.project = project;
    this.#change(() => follow(timesAfter));
    this.notify();
    return true;
  }

  #change<Result>(change: () => Result): Result {
    const wasChanging = this.#isChanging;
    this.#isChanging = true;
    try {
      return change();
    } finally {
      this.#isChanging = wasChanging;
    }
  }

  /** A drag asks again and again until something changes: the text of an unchanged document is written once. */
  #takeStep(): void {
    if (this.#unchanged) this.history.addStep(this.#unchanged);
    else this.history.checkpoint(this.project);
    this.#unchanged = null;
  }

  /** A listener that fails keeps no other from hearing. */
  #tell(change: Change): void {
    if (change !== 'playhead') this.#view = viewAfterEdit(this.#view, this.index());
    for (const listener of this.#listeners) {
      try {
        listener(change);
      } catch (error) {
        logError('Velloc: a view could not follow the project', error);
      }
    }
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
