import { newId } from '#shared/ids';
import { fileNameOf } from '#shared/paths';
import { clipContains } from '#shared/project/clips';
import { frameSec } from '#shared/project/time';
import { isTrackVisible, setTrackVisible } from '#shared/project/tracks';
import { clipEndSec } from '#shared/speed/clipTime';
import type { CaptionCue, FillerMark } from '#shared/types/captions';
import type { MediaProbe } from '#shared/types/media';
import {
  type CanvasPresetId,
  type Clip,
  type ClipEvent,
  type FitMode,
  MAX_SPEED,
  type MediaAsset,
  makeCanvas,
  type TrackKind,
} from '#shared/types/project';
import { DocumentStore } from './documentStore';
import { giveWayTo } from './ops/captions/lines';
import { clipsCrossing, selectionAfterCut, splitClipsAt } from './ops/clips/split';
import { addTrack, deleteTrack, moveTrack } from './ops/clips/tracks';
import { deletableClipIds, deleteClips, removeAsset } from './ops/cut/deleteClips';
import { seamlessCuts } from './ops/cut/seamlessCut';
import { insertAsset } from './ops/lay/insert';
import { editValuesAt, type PlacementChange, setClipFitMode, setValuesAt } from './ops/picture/placement';
import { editSoundAt, type SoundKey, setSoundAt } from './ops/sound/levels';
import { editSpeedAt, type SpeedEditResult, setSpeedAt } from './ops/speed/clipSpeed';
import { type FitResult, fitTimelineTo } from './ops/speed/fit';
import { editTime } from './ops/time/editTime';
import { expandLinked } from './selection';

export type CutMode = 'selected' | 'all';

/** The document with the common edits. Everything else that edits is a command of its own in `ops`. */
export class ProjectStore extends DocumentStore {
  /** Told of a clip that has come without a pointer on the timeline: set at start-up, to bring it into view. */
  onClipArrived: (clipId: string | undefined) => void = () => {};

  setCanvasPreset(presetId: CanvasPresetId): void {
    this.checkpoint();
    this.project.canvas = { ...makeCanvas(presetId), fps: this.project.canvas.fps };
    this.notify();
  }

  // Media

  addAssetFromProbe(probe: MediaProbe, newUndoStep = true): MediaAsset {
    const asset: MediaAsset = { id: newId('asset'), name: fileNameOf(probe.path), ...probe };
    this.edit(() => this.project.assets.push(asset) > 0, newUndoStep);
    return asset;
  }

  setAssetCaptions(
    assetId: string,
    captions: CaptionCue[],
    fillers: FillerMark[] = [],
    captionsLanguage = '',
  ): void {
    const asset = this.getAsset(assetId);
    if (!asset) return;
    this.checkpoint();
    Object.assign(asset, { captions, fillers, captionsLanguage });
    giveWayTo(this.project, assetId);
    this.notify();
  }

  /** Takes the clips made from it along. */
  removeAsset(assetId: string): boolean {
    if (!this.getAsset(assetId)) return false;
    this.checkpoint();
    removeAsset(this.project, assetId);
    this.notify();
    return true;
  }

  // Tracks

  addTrack(kind: TrackKind): void {
    this.checkpoint();
    addTrack(this.project, kind);
    this.notify();
  }

  moveTrack(trackId: string, beforeTrackId: string | null): boolean {
    return this.edit(() => moveTrack(this.project, trackId, beforeTrackId));
  }

  setTrackVisible(trackId: string, visible: boolean): void {
    const track = this.getTrack(trackId);
    if (!track || isTrackVisible(track) === visible) return;
    this.checkpoint();
    setTrackVisible(this.project, trackId, visible);
    this.notify();
  }

  deleteTrack(trackId: string): void {
    if (!this.getTrack(trackId)) return;
    this.checkpoint();
    deleteTrack(this.project, trackId);
    this.notify();
  }

  // Placing, cutting and deleting

  /** Answers where the new clip ends; null when there is none. */
  insertAssetAt(
    assetId: string,
    startSec: number,
    trackId: string | null = null,
    newUndoStep = true,
  ): number | null {
    const asset = this.getAsset(assetId);
    if (!asset) return null;
    const isInserted = this.edit(() => {
      const made = insertAsset(this.project, asset, this.snapToFrame(startSec), trackId);
      if (made.length === 0) return false;
      this.changeView({ selectedClipIds: made });
      return true;
    }, newUndoStep);
    const [clip] = this.selectedClips();
    return isInserted && clip ? clipEndSec(clip) : null;
  }

  /** Pictures follow the last picture, however long the music under them is; sounds follow everything. */
  appendAssetToTimeline(assetId: string, newUndoStep = true): void {
    const index = this.index();
    const pictures = this.project.tracks
      .filter(({ kind }) => kind === 'video')
      .flatMap(({ id }) => index.clipsOnTrack(id));
    const pictureEndSec = Math.max(0, ...pictures.map((clip) => index.endSec(clip)));
    const isSound = this.getAsset(assetId)?.kind === 'audio';
    const startSec = isSound ? this.timelineDurationSec() : pictureEndSec;
    this.insertAssetAt(assetId, startSec, null, newUndoStep);
  }

  /** The clips that a cut at this time takes. */
  cutTargets(mode: CutMode, sec: number): Clip[] {
    if (mode === 'all') return clipsCrossing(this.project, sec);
    const selected = this.selectedClips().filter((clip) => clipContains(clip, sec));
    if (selected.length > 0) return selected;
    const top = this.topClipAt(sec);
    return top ? [top] : [];
  }

  /** Answers how many clips the cut made. Clips that a cut would make look or sound different stay whole. */
  cutAtPlayhead(mode: CutMode): number {
    const { project } = this;
    const sec = this.snapToFrame(this.playheadSec);
    const cuts = seamlessCuts(project, this.cutTargets(mode, sec), sec, this.index());
    if (cuts.size === 0) return 0;
    let made: string[] = [];
    this.edit(() => {
      made = [...cuts].flatMap(([cutSec, clipIds]) => splitClipsAt(project, clipIds, cutSec));
      if (made.length === 0) return false;
      this.changeView({ selectedClipIds: selectionAfterCut(project, this.selectedClipIds, made) });
      return true;
    });
    return made.length;
  }

  /**
   * A ripple delete closes the gaps and keeps the playhead on its picture; `onClosed` hears how far that moved it, and
   * whether the gaps had to stay, before the views do, so that the timeline can scroll along.
   */
  deleteClipIds(
    clipIds: readonly string[],
    ripple: boolean,
    onClosed?: (playheadMovedSec: number, gapStays: boolean) => void,
  ): boolean {
    const doomedIds = deletableClipIds(this.project, clipIds);
    if (doomedIds.length === 0) return false;
    const fromSec = this.playheadSec;
    editTime(
      this,
      () => {
        const time = deleteClips(this.project, doomedIds, ripple);
        return { result: time, time };
      },
      ({ gapStays }) => {
        if (ripple) onClosed?.(this.playheadSec - fromSec, gapStays);
        return true;
      },
      doomedIds,
    );
    return true;
  }

  // Speed

  setSpeedForSelected(speed: number): SpeedEditResult {
    const { project, selectedClipIds, playheadSec } = this;
    if (selectedClipIds.length === 0) return { changed: false };
    return editTime(
      this,
      () => setSpeedAt(project, selectedClipIds, playheadSec, this.markEps(), speed, MAX_SPEED),
      ({ changed }) => changed,
    );
  }

  /** The speed that an edit at the playhead changes. */
  editSpeedFor(clip: Clip): number {
    return editSpeedAt(clip, this.playheadSec, this.markEps());
  }

  /** One frame of room keeps the export's rounding under a platform's limit. */
  fitTimelineToLimit(limitSec: number): FitResult {
    const targetSec = limitSec - frameSec(this.project.canvas.fps);
    return editTime(
      this,
      () => fitTimelineTo(this.project, targetSec),
      ({ status }) => {
        if (status !== 'fitted') return false;
        if (this.selectedClipIds.length === 0) this.#selectSomethingFitted();
        return true;
      },
    );
  }

  // Picture

  setFitModeForSelected(mode: FitMode): void {
    if (this.selectedClipIds.length === 0) return;
    this.checkpoint();
    setClipFitMode(this.project, this.selectedClipIds, mode);
    this.notify();
  }

  setScaleForSelected(scale: number, newUndoStep = true): boolean {
    return this.setViewForSelected({ scale }, newUndoStep);
  }

  setOffsetForSelected(x: number, y: number, newUndoStep = true): boolean {
    return this.setViewForSelected({ x, y }, newUndoStep);
  }

  setViewForSelected(change: PlacementChange, newUndoStep = true): boolean {
    return this.edit(
      () => setValuesAt(this.project, this.selectedClipIds, this.playheadSec, this.markEps(), change),
      newUndoStep,
    );
  }

  /** The scale and position that an edit at the playhead changes. */
  editValuesFor(clip: Clip): Pick<ClipEvent, 'scale' | 'x' | 'y'> {
    return editValuesAt(clip, this.playheadSec, this.markEps());
  }

  // Sound

  setVolumeForSelected(volume: number, newUndoStep = true, atSec = this.playheadSec): boolean {
    return this.setSoundForSelected('volume', volume, newUndoStep, atSec);
  }

  setLowCutForSelected(hz: number, newUndoStep = true, atSec = this.playheadSec): boolean {
    return this.setSoundForSelected('lowCutHz', hz, newUndoStep, atSec);
  }

  setHighCutForSelected(hz: number, newUndoStep = true, atSec = this.playheadSec): boolean {
    return this.setSoundForSelected('highCutHz', hz, newUndoStep, atSec);
  }

  setSoundForSelected(key: SoundKey, value: number, newUndoStep = true, atSec = this.playheadSec): boolean {
    return this.edit(
      () => setSoundAt(this.project, this.selectedClipIds, key, atSec, this.markEps(), value),
      newUndoStep,
    );
  }

  /** The value that an edit at this time changes. */
  editSoundFor(clip: Clip, key: SoundKey, atSec = this.playheadSec): number {
    return editSoundAt(clip, key, atSec, this.markEps());
  }

  /** What lies under the playhead, else the first clip, so that the inspector has the new speed to show. */
  #selectSomethingFitted(): void {
    const { clips } = this.project;
    const clip =
      clips.find((one) => one.timelineStartSec <= this.playheadSec && this.playheadSec < clipEndSec(one)) ??
      clips.reduce((first, one) => (one.timelineStartSec < first.timelineStartSec ? one : first));
    this.changeView({ selectedClipIds: expandLinked(this.project, [clip.id]) });
  }
}
