import type { PictureAt } from '#shared/compose/pictureLayers';
import { takesStoredColors } from '#shared/grade/activeGrade';
import { playedSourceAt, playRateAt } from '#shared/speed/sampledSpeed';
import { INTO_PICTURE_SEC } from '#shared/types/timing';
import { playsNatively } from '../../../../playback/follow';
import { isSeeking, MediaSync, onUnplayable, releaseMedia } from '../../../../playback/mediaFollower';
import { mediaSrc } from '../../../../playback/mediaUrls';
import { noteSeek, reportUnplayable } from '../../../../playback/playableCopies';
import { olderFilmFilter } from '../../olderFilmFilter';
import type { Display, PictureMoment } from '../moment';
import { FilmAtRest } from './filmAtRest';
import type { PictureSource, Shown, SourceEvents } from './pictureSource';

export class FilmSource implements PictureSource {
  readonly media = document.createElement('video');
  readonly #sync: MediaSync;
  readonly #atRest = new FilmAtRest(this.media);

  constructor({ asset, grade }: Shown, { onPicture, onFailure, onSettled }: SourceEvents) {
    const { path } = asset;
    const isStored = takesStoredColors(grade);
    const video = this.media;
    video.preload = 'auto';
    video.muted = true;
    video.crossOrigin = 'anonymous';
    let areColorsRight = false;
    const notePicture = () => {
      // The file's first picture may come before the one that was asked for, and sound alone is none.
      const isThere = video.readyState >= video.HAVE_CURRENT_DATA && video.videoWidth > 0 && !video.error;
      if (isThere && areColorsRight && !video.seeking) onPicture();
    };
    video.addEventListener('loadeddata', async () => {
      video.style.filter = await olderFilmFilter(video);
      areColorsRight = true;
      notePicture();
    });
    // This listener comes before that of the follower, which may go on to another moment at once.
    video.addEventListener('seeked', notePicture);
    video.addEventListener('seeked', () => bringUp(video));
    this.#sync = new MediaSync(video, (tookSec) => noteSeek(path, tookSec));
    video.addEventListener('seeked', onSettled);
    video.addEventListener('load', onPicture);
    video.addEventListener('error', onFailure);
    onUnplayable(video, () => {
      reportUnplayable(path, isStored);
      onFailure();
      this.#atRest.noteFailure();
    });
    video.src = mediaSrc(asset, isStored);
  }

  get isSeeking(): boolean {
    return isSeeking(this.media);
  }

  fits({ asset, grade }: Shown): boolean {
    return this.media.getAttribute('src') === mediaSrc(asset, takesStoredColors(grade));
  }

  show(picture: PictureAt, display: Display, { sec, rate, isAtRest }: PictureMoment): void {
    const { clip, sourceSec, window } = picture;
    if (isAtRest) this.#atRest.show(picture, display);
    const isHeld = Math.abs(playedSourceAt(clip, sec) - sourceSec) > 0.001;
    const speed = playRateAt(clip, sec) * rate;
    if (isHeld || speed <= 0 || !playsNatively(speed)) {
      this.#sync.park(sourceSec + INTO_PICTURE_SEC);
      return;
    }
    const [fromSec = 0, toSec = 0] = [window.startSec, window.endSec].map((sec) => playedSourceAt(clip, sec));
    this.#sync.follow(sourceSec, speed, { fromSec, toSec });
  }

  pause(): void {
    this.media.pause();
  }

  dispose(): void {
    this.#atRest.dispose();
    this.#sync.dispose();
    releaseMedia(this.media);
  }
}

/**
 * Of two pictures that come right after each other while the video stands still, the browser may leave the older one
 * on screen. Waiting for a picture makes it look again.
 */
function bringUp(video: HTMLVideoElement): void {
  video.requestVideoFrameCallback(() => {});
}
