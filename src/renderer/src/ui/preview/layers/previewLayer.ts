import { traitsOf } from '#shared/compose/clipKinds';
import type { PictureAt } from '#shared/compose/pictureLayers';
import { takesStoredColors } from '#shared/grade/activeGrade';
import { playedSourceAt, playRateAt } from '#shared/speed/sampledSpeed';
import type { Canvas, MediaAsset } from '#shared/types/project';
import { INTO_PICTURE_SEC } from '#shared/types/timing';
import type { PreviewMedia } from '../../../grade/previewMedia';
import { type AnimationFile, AnimationPlayer, animationOf } from '../../../playback/animations';
import { playsNatively } from '../../../playback/follow';
import { MediaSync, onUnplayable, releaseMedia } from '../../../playback/mediaFollower';
import { mediaSrc } from '../../../playback/mediaUrls';
import { noteSeek, reportUnplayable } from '../../../playback/playableCopies';
import { isPictureDue } from '../../../state/madePictures';
import { olderFilmFilter } from '../olderFilmFilter';
import { FilmAtRest } from './filmAtRest';
import { BEHIND, type Display, type Moment } from './moment';
import { PictureGrade } from './pictureGrade';
import { placeElement } from './placeElement';
import { TitleDraft } from './titleDraft';

/**
 * A layer out of sight lies on top and is too faint to change a pixel. Were it hidden or covered, the browser would
 * not draw its video, and might show an old picture when it comes into sight.
 */
const FAINT = 0.001;
const ON_TOP = 1000;

/** Where a layer's picture comes from. */
type Source =
  | 'file'
  /** A file that the program writes itself. */
  | 'made'
  /** The same file of a title, yet to be written: the title's words are drawn here meanwhile. */
  | 'due';

/** Whether there is something to show. What has failed stays so until another file is loaded. */
type Picture = 'coming' | 'there' | 'failed';

type Sight =
  /** The layer doesn't belong on screen. */
  | 'hidden'
  /** The layer belongs on screen, and waits for its picture or for the other layers. */
  | 'waiting'
  /** The browser is bringing the picture up. */
  | 'appearing'
  | 'seen';

/** One clip's picture from a file, out of sight until the clip is on screen and the picture is there. */
export class PreviewLayer {
  /** The path of the file that the layer shows. */
  path = '';
  readonly #onSettled: () => void;
  readonly #root = document.createElement('div');
  readonly #isImage: boolean;
  readonly #animation: AnimationFile | null;
  readonly #media: PreviewMedia;
  readonly #sync: MediaSync | null = null;
  readonly #frames: AnimationPlayer | null = null;
  readonly #atRest: FilmAtRest | null = null;
  readonly #grade: PictureGrade;
  #refresh = 0;
  #level = 0;
  #opacity = 1;
  #draft: TitleDraft | null = null;
  #source: Source = 'file';
  /** Whether it wants the colours that are stored in its film. */
  #isStored = false;
  #picture: Picture = 'coming';
  #sight: Sight = 'hidden';
  #isHeldBack = false;

  constructor(parent: HTMLElement, asset: MediaAsset, onSettled: () => void) {
    this.#isImage = asset.kind === 'image';
    this.#animation = animationOf(asset);
    this.#onSettled = onSettled;
    if (this.#isImage) {
      this.#frames = this.#animation && new AnimationPlayer(this.#animation);
      this.#media = this.#frames?.canvas ?? new Image();
      this.#media.addEventListener('load', async ({ target }) => {
        // A large photo that is first read when it comes into sight stops the window for that long.
        if (target instanceof HTMLImageElement) await target.decode().catch(() => {});
        this.#endDraft();
        this.#notePicture();
      });
      // Of a picture that the program makes, a copy would soon be out of date.
      this.#media.addEventListener('error', () => this.#source === 'file' && reportUnplayable(this.path));
    } else {
      const video = makeVideo();
      this.#media = video;
      let areColorsRight = false;
      const noteFilm = () => {
        // The file's first picture may come before the one that was asked for, and sound alone is none.
        const isThere = areColorsRight && !video.seeking && video.readyState >= video.HAVE_CURRENT_DATA;
        if (isThere && this.#picture !== 'failed') this.#notePicture();
      };
      video.addEventListener('loadeddata', async () => {
        video.style.filter = await olderFilmFilter(video);
        areColorsRight = true;
        noteFilm();
      });
      // This listener comes before that of the follower, which may go on to another moment at once.
      video.addEventListener('seeked', noteFilm);
      video.addEventListener('seeked', () => bringUp(video));
      this.#sync = new MediaSync(video, (tookSec) => noteSeek(this.path, tookSec));
      video.addEventListener('seeked', () => this.#noteSettled());
      const atRest = new FilmAtRest(video);
      this.#atRest = atRest;
      video.addEventListener('load', () => this.#notePicture());
      onUnplayable(video, () => {
        reportUnplayable(this.path, this.#isStored);
        this.#noteFailure();
        atRest.noteFailure();
      });
    }
    this.#media.className = 'preview-media';
    this.#media.addEventListener('error', () => this.#noteFailure());
    this.#root.className = 'preview-layer';
    this.#root.append(this.#media);
    this.#grade = new PictureGrade(this.#root, this.#media, () => {
      this.#updateSight();
      this.#noteSettled();
    });
    this.#updateSight();
    parent.append(this.#root);
  }

  /** Whether the layer can show the file of a medium without going black. */
  fits({ asset, grade }: Pick<PictureAt, 'asset' | 'grade'>): boolean {
    if (this.#isImage !== (asset.kind === 'image') || this.#animation !== animationOf(asset)) return false;
    if (this.#isImage || this.path === '') return true;
    return this.#media.getAttribute('src') === mediaSrc(asset, takesStoredColors(grade));
  }

  /** The element that shows the picture as shot. */
  get media(): PreviewMedia {
    return this.#media;
  }

  /** Whether the layer belongs on screen, or stays there until another one takes its place. */
  get isShown(): boolean {
    return this.#sight !== 'hidden';
  }

  /** Whether the picture is on screen, or never will be. */
  get isSeen(): boolean {
    return this.#sight === 'seen' || this.#picture === 'failed';
  }

  /** Whether the other layers need not wait for this one. */
  get isReady(): boolean {
    return this.#isInSight || this.#picture === 'failed' || this.#canBeSeen;
  }

  /** Whether its player is still looking for a moment of its film. */
  get isLoadingFilm(): boolean {
    return !this.#isImage && !this.isReady;
  }

  /** Whether what is on screen is the moment that was asked for last. */
  get isSettled(): boolean {
    return this.isSeen && !this.#sync?.el.seeking && this.#grade.isSettled;
  }

  /** Keeps a layer that is out of sight from coming into sight. */
  holdBack(isHeldBack: boolean): void {
    if (isHeldBack === this.#isHeldBack) return;
    this.#isHeldBack = isHeldBack;
    this.#updateSight();
  }

  /**
   * Loads the file and waits on the picture that will show first, graded and all. Where there is no graphics card, each
   * layer that the browser draws costs much, so only one that is due soon is brought up.
   */
  prime(picture: PictureAt, display: Display, isSoon: boolean): void {
    this.#root.style.visibility = isSoon ? '' : 'hidden';
    this.#load(picture);
    this.#sync?.park(picture.sourceSec + INTO_PICTURE_SEC);
    this.#frames?.show(playedSourceAt(picture.clip, picture.window.startSec));
    this.#grade.wear(picture, display);
  }

  show(
    picture: PictureAt,
    level: number,
    display: Display,
    { index, sec, rate }: Pick<Moment, 'index' | 'sec' | 'rate'>,
  ): void {
    this.#root.style.visibility = '';
    this.#load(picture);
    if (this.#source === 'due') this.#showDraft(picture, index.project.canvas, display);
    this.#level = level;
    this.#opacity = picture.opacity;
    placeElement(this.#media, picture.rect, picture.rotationDeg, display.scale);
    if (this.#sync) followOrPark(this.#sync, picture, sec, rate);
    this.#frames?.show(playedSourceAt(picture.clip, sec));
    this.#atRest?.show(picture, display);
    this.#grade.wear(picture, display);
    if (this.#sight === 'hidden') this.#sight = 'waiting';
    this.#updateSight();
  }

  /** Leaves the picture on screen, standing still, behind the one that takes its place. */
  stepBack(): void {
    this.#sync?.el.pause();
    this.#root.style.zIndex = String(this.#level - BEHIND);
  }

  hide(): void {
    this.#sight = 'hidden';
    this.#updateSight();
  }

  dispose(): void {
    cancelAnimationFrame(this.#refresh);
    this.#grade.dispose();
    this.#frames?.dispose();
    this.#atRest?.dispose();
    if (this.#sync) {
      this.#sync.dispose();
      releaseMedia(this.#sync.el);
    }
    this.#root.remove();
  }

  /** A title that is being typed: its words are drawn here until its picture is written and has come. */
  #showDraft(picture: PictureAt, canvas: Canvas, display: Display): void {
    this.#draft ??= new TitleDraft(this.#root);
    this.#draft.show(picture, canvas, display);
    this.#notePicture();
  }

  #endDraft(): void {
    const hasCome = this.#media instanceof HTMLImageElement && this.#media.complete;
    if (hasCome && this.#source !== 'due') this.#draft?.hide();
  }

  #load({ asset, grade }: PictureAt): void {
    this.path = asset.path;
    this.#source = sourceOf(asset);
    if (this.#source === 'due' || this.#media instanceof HTMLCanvasElement) return;
    this.#isStored = takesStoredColors(grade);
    const src = mediaSrc(asset, this.#isStored);
    if (this.#media.getAttribute('src') === src) {
      this.#endDraft();
      return;
    }
    this.#media.src = src;
    // An image stays until the next one is there.
    if (this.#isImage && this.#picture === 'there') return;
    this.#picture = 'coming';
    this.#updateSight();
  }

  #noteFailure(): void {
    this.#picture = 'failed';
    this.#onSettled();
  }

  #notePicture(): void {
    this.#picture = 'there';
    this.#updateSight();
  }

  #updateSight(): void {
    if (this.#sight !== 'hidden') this.#comeOrGo();
    if (!this.#isInSight) cancelAnimationFrame(this.#refresh);
    const { style } = this.#root;
    style.opacity = String(this.#isInSight ? Math.max(FAINT, this.#opacity) : FAINT);
    style.zIndex = String(this.#isInSight ? this.#level : ON_TOP);
  }

  #comeOrGo(): void {
    if (this.#isInSight) {
      // It stays in sight while its player looks for another moment, or while its grade is worked out.
      if (this.#picture === 'coming') this.#sight = 'waiting';
    } else if (this.#canBeSeen && this.#isHeldBack) {
      this.#tellReady();
    } else if (this.#canBeSeen) {
      this.#sight = 'appearing';
      this.#refresh = requestAnimationFrame(() => this.#noteSeen());
    }
  }

  /** The browser needs a refresh or two to bring up the picture of a video that was out of sight. */
  #noteSeen(): void {
    this.#refresh = requestAnimationFrame(() => {
      this.#sight = 'seen';
      this.#noteSettled();
    });
  }

  get #isInSight(): boolean {
    return this.#sight === 'appearing' || this.#sight === 'seen';
  }

  get #canBeSeen(): boolean {
    return this.#picture === 'there' && !this.#sync?.el.seeking && this.#grade.isReady;
  }

  /** Not at once: `show` may still be running. */
  #tellReady(): void {
    queueMicrotask(() => this.#isHeldBack && this.#onSettled());
  }

  #noteSettled(): void {
    if (this.isSettled) this.#onSettled();
  }
}

function sourceOf(asset: MediaAsset): Source {
  if (asset.title && isPictureDue(asset)) return 'due';
  return traitsOf(asset).isRemade ? 'made' : 'file';
}

function makeVideo(): HTMLVideoElement {
  const video = document.createElement('video');
  video.preload = 'auto';
  video.muted = true;
  video.crossOrigin = 'anonymous';
  return video;
}

/**
 * Of two pictures that come right after each other while the video stands still, the browser may leave the older one
 * on screen. Waiting for a picture makes it look again.
 */
function bringUp(video: HTMLVideoElement): void {
  video.requestVideoFrameCallback(() => {});
}

function followOrPark(
  sync: MediaSync,
  { clip, sourceSec, window }: PictureAt,
  sec: number,
  rate: number,
): void {
  const isHeld = Math.abs(playedSourceAt(clip, sec) - sourceSec) > 0.001;
  const speed = playRateAt(clip, sec) * rate;
  if (isHeld || speed <= 0 || !playsNatively(speed)) {
    sync.park(sourceSec + INTO_PICTURE_SEC);
    return;
  }
  const [fromSec = 0, toSec = 0] = [window.startSec, window.endSec].map((sec) => playedSourceAt(clip, sec));
  sync.follow(sourceSec, speed, { fromSec, toSec });
}
