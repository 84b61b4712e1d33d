import type { PictureAt } from '#shared/compose/pictureLayers';
import { playedSourceAt, playRateAt } from '#shared/speed/sampledSpeed';
import type { MediaAsset } from '#shared/types/project';
import { playsNatively } from '../../../playback/follow';
import { MediaSync, onUnplayable, releaseMedia } from '../../../playback/mediaFollower';
import { mediaSrc } from '../../../playback/mediaUrls';
import { reportUnplayable } from '../../../playback/playableCopies';
import type { Display, Moment } from './moment';
import { placeElement } from './placeElement';

/**
 * Added to the time that a video stands on: a time that falls on the start of a picture, but for its last digits,
 * may else show the one before.
 */
const INTO_PICTURE_SEC = 0.001;
/** Moves a layer behind all that belong on screen, in the same order as before. */
const BEHIND = 1000;

/** One clip's picture from a file. It is out of sight until it is shown and there is something to show. */
export class PreviewLayer {
  readonly isImage: boolean;
  /** Of the file that it shows. */
  path = '';
  readonly #onSettled: () => void;
  readonly #root = document.createElement('div');
  readonly #media: HTMLVideoElement | HTMLImageElement;
  readonly #sync: MediaSync | null = null;
  #refresh = 0;
  #level = 0;
  #isShown = false;
  /** Whether there is a picture to show. */
  #isReady = false;
  #hasFailed = false;
  #isInSight = false;
  #isSeen = false;

  constructor(parent: HTMLElement, isImage: boolean, onSettled: () => void) {
    this.isImage = isImage;
    this.#onSettled = onSettled;
    if (isImage) {
      this.#media = new Image();
      this.#media.addEventListener('load', () => this.#noteReady());
    } else {
      const video = makeVideo();
      this.#sync = new MediaSync(video);
      this.#media = video;
      onUnplayable(video, () => reportUnplayable(this.path));
      // Listens after the follower, which may at once go on to another moment.
      for (const event of ['loadeddata', 'seeked']) video.addEventListener(event, this.#noteVideo);
    }
    this.#media.className = 'preview-media';
    this.#media.addEventListener('error', () => {
      this.#hasFailed = true;
      this.#onSettled();
    });
    this.#root.className = 'preview-layer is-hidden';
    this.#root.append(this.#media);
    parent.append(this.#root);
  }

  /** Whether it is on screen, picture and all, or never will be. */
  get isSeen(): boolean {
    return this.#isSeen || this.#hasFailed;
  }

  /** Whether what is on screen is the moment that was asked for last. */
  get isSettled(): boolean {
    return this.isSeen && !this.#sync?.el.seeking;
  }

  /** Loads the file and waits on the picture that will show first. */
  prime(asset: MediaAsset, sourceSec: number): void {
    this.#load(asset);
    this.#sync?.park(sourceSec + INTO_PICTURE_SEC);
  }

  show(picture: PictureAt, level: number, { scale }: Display, { sec, rate }: Moment): void {
    this.#load(picture.asset);
    this.#level = level;
    const { style } = this.#root;
    style.zIndex = String(level);
    style.opacity = String(picture.opacity);
    style.filter = picture.black > 0 ? `brightness(${1 - picture.black})` : '';
    style.backgroundColor = picture.backdrop ?? '';
    placeElement(this.#media, picture.rect, picture.rotationDeg, scale);
    if (this.#sync) followOrPark(this.#sync, picture, sec, rate);
    this.#isShown = true;
    this.#updateSight();
  }

  /** Stands still behind whatever takes its place. */
  stepBack(): void {
    this.#sync?.el.pause();
    this.#root.style.zIndex = String(this.#level - BEHIND);
  }

  hide(): void {
    this.#isShown = false;
    this.#updateSight();
  }

  dispose(): void {
    cancelAnimationFrame(this.#refresh);
    if (this.#sync) {
      this.#sync.dispose();
      releaseMedia(this.#sync.el);
    }
    this.#root.remove();
  }

  #load(asset: MediaAsset): void {
    this.path = asset.path;
    const src = mediaSrc(asset);
    if (this.#media.getAttribute('src') === src) return;
    this.#hasFailed = false;
    this.#media.src = src;
  }

  #noteReady(): void {
    this.#isReady = true;
    this.#updateSight();
  }

  /** The file's first picture may come before the one that was asked for. */
  readonly #noteVideo = (): void => {
    const video = this.#sync?.el;
    if (!video || video.seeking || video.readyState < video.HAVE_CURRENT_DATA) return;
    this.#noteReady();
    if (this.#isSeen) this.#onSettled();
  };

  #updateSight(): void {
    const isInSight = this.#isShown && this.#isReady;
    if (isInSight === this.#isInSight) return;
    this.#isInSight = isInSight;
    this.#root.classList.toggle('is-hidden', !isInSight);
    cancelAnimationFrame(this.#refresh);
    if (!isInSight) this.#isSeen = false;
    else this.#refresh = requestAnimationFrame(() => this.#noteSeen());
  }

  /** The browser needs a refresh or two to bring up the picture of a video that was out of sight. */
  #noteSeen(): void {
    this.#refresh = requestAnimationFrame(() => {
      this.#isSeen = true;
      if (this.isSettled) this.#onSettled();
    });
  }
}

function makeVideo(): HTMLVideoElement {
  const video = document.createElement('video');
  video.preload = 'auto';
  video.muted = true;
  video.crossOrigin = 'anonymous';
  return video;
}

function followOrPark(sync: MediaSync, { clip, sourceSec }: PictureAt, sec: number, rate: number): void {
  const isHeld = Math.abs(playedSourceAt(clip, sec) - sourceSec) > 0.001;
  const speed = playRateAt(clip, sec) * rate;
  if (isHeld || speed <= 0 || !playsNatively(speed)) sync.park(sourceSec + INTO_PICTURE_SEC);
  else sync.follow(sourceSec, speed);
}
