/*
 * Draws a waveform, vectorscope or histogram of the shown track's graded picture and keeps it up
 * to date during playback. While a track is shown, a timer calls #read(), which finds the current
 * frame, names everything the drawing depends on and asks for a new bitmap if that name has
 * changed. The bitmap is then kept for the canvas to draw from whenever it repaints. A new track
 * or another kind of scope also starts a reading at once.
 */
import type { IconOption } from '#faywick/iconDropdown';
import type { Track } from '#shared/types/project';
import { scopeOf } from '../../grade/frameReader';
import { gradeTable } from '../../grade/gradeTable';
import { type TrackFrame, trackFrameAt, trackPictureAt } from '../../grade/trackFrame';
import type { ScopeKind } from '../../grade/worker/messages';
import { bezel, make } from '../../parts/make';
import { SegSlot } from '../../parts/segSlot';
import { SharpCanvas } from '../../parts/sharpCanvas';
import type { ProjectStore } from '../../state/projectStore';
import type { GradePart } from './gradePart';

const SAMPLE_W = 200;
const EVERY_MS = 200;

const SCOPES: readonly IconOption<ScopeKind>[] = [
  {
    value: 'wave',
    icon: 'scope-wave',
    name: 'Waveform',
    desc: 'How bright the picture is, left to right: the bottom line is black, the top line is white. Clipped parts pile up flat on a line.',
  },
  {
    value: 'vector',
    icon: 'scope-vector',
    name: 'Vectorscope',
    desc: 'The colours: further out is stronger, the angle is the hue. Faces sit along the skin line; the small boxes are pure red, yellow, green, cyan, blue and magenta.',
  },
  {
    value: 'hist',
    icon: 'scope-hist',
    name: 'Histogram',
    desc: 'How many pixels have each value, dark on the left, bright on the right, for red, green and blue. A pile against an edge is clipped.',
  },
];

/** What a track's picture consists of, as it is graded, also while it plays. */
export class GradeScopes implements GradePart {
  readonly el: HTMLElement;
  readonly #store: ProjectStore;
  readonly #canvas = new SharpCanvas('scope', (ctx, width, height) => {
    if (this.#picture) ctx.drawImage(this.#picture, 0, 0, width, height);
  });
  #kind: ScopeKind = 'wave';
  #trackId: string | null = null;
  /**
   * Owned by this class: the old bitmap is closed when a new one takes its place.
   */
  #picture: ImageBitmap | null = null;
  /**
   * The name of what is on the canvas; the empty name stands for no frame.
   */
  #shownName = '';
  #isReading = false;
  /** Runs while a track is shown. */
  #timer = 0;

  constructor(store: ProjectStore) {
    this.#store = store;
    const choice = new SegSlot('Scope', SCOPES, (kind) => {
      // The kind is part of the name, so the reading below is not skipped as unchanged. If one is
      // already under way, the next tick of the timer picks up the new kind.
      this.#kind = kind;
      void this.#read();
    });
    choice.show(this.#kind);
    this.el = make('div', 'grade-rows', choice.el, bezel('', this.#canvas.el));
  }

  show(track: Track | null): void {
    const trackId = track?.id ?? null;
    // show() also comes with the same track after an edit; the running timer notices a changed
    // grade by itself.
    if (trackId === this.#trackId) return;
    this.#trackId = trackId;
    // Must come before a new timer is set, or the earlier one would go on with no id left to stop
    // it.
    window.clearInterval(this.#timer);
    if (!trackId) return;
    this.#timer = window.setInterval(() => void this.#read(), EVERY_MS);
    void this.#read();
  }

  async #read(): Promise<void> {
    const { width, height, scale } = this.#canvas;
    // One reading at a time: a tick that comes during a slow reading is dropped, not queued. A
    // canvas without width or a hidden page is not worth the work.
    if (!this.#trackId || this.#isReading || width === 0 || document.hidden) return;
    const frame = trackFrameAt(this.#store, this.#trackId);
    // A player that still looks for its moment leaves the scope as it is.
    if (!frame && trackPictureAt(this.#store, this.#trackId)) return;
    const scope = { kind: this.#kind, width, height, scale };
    // A paused video gives the same name at each tick and costs no further reading, while a new
    // grade or canvas size changes it.
    const name = frame ? JSON.stringify([nameOf(frame), scope]) : '';
    if (name === this.#shownName) return;

    this.#isReading = true;
    // Without a frame the picture becomes null, and the redraw then paints no scope.
    const picture = frame && (await scopeOf(frame, SAMPLE_W, scope));
    this.#isReading = false;
    this.#shownName = name;
    this.#picture?.close();
    this.#picture = picture;
    this.#canvas.redraw();
  }
}

/** Changes with all that the scope of a frame tells. */
function nameOf({ media, picture }: TrackFrame): unknown[] {
  // A video tells its moment by its time; any other element carries it in its frame data
  // attribute.
  const shot = media instanceof HTMLVideoElement ? media.currentTime : media.dataset.frame;
  // The key of the grade's table stands for the grade, so the name need not spell out its amounts.
  return [picture.asset.path, picture.asset.version, shot, picture.grade && gradeTable(picture.grade).key];
}
