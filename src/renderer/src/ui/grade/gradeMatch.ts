/*
 * Takes the frame under the playhead of one track as a reference, then fits another track's frame
 * to it and stores the result as that track's match. The reference lives in the store's view, so
 * it outlasts a change of the shown track; a store subscription carries it to the thumbnail and
 * its text. Both keys sample a small copy of the frame and reduce it to statistics with
 * frameStats, and fitMatch turns the two sets into the match. Sampling is asynchronous, so each
 * handler works with the track and project it had when the key was pressed.
 */
import { activeGrade } from '#shared/grade/activeGrade';
import { fitMatch, frameStats } from '#shared/grade/shotMatch';
import type { ColorGrade } from '#shared/types/grade';
import type { Track } from '#shared/types/project';
import { formatDuration } from '#shared/words';
import { complete, fw, refuse, status } from '../../faywick/fw';
import { smallKey } from '../../faywick/smallKey';
import { sampleFrame } from '../../grade/frameReader';
import { trackFrameAt } from '../../grade/trackFrame';
import { bezel, make } from '../../parts/make';
import { SharpCanvas } from '../../parts/sharpCanvas';
import { undoHint } from '../../state/keyText';
import { trackGrade } from '../../state/ops/picture/gradeOps';
import { setTrackGradeMatch } from '../../state/ops/picture/gradePartCommands';
import type { ProjectStore } from '../../state/projectStore';
import type { MatchReference } from '../../state/view';
import type { GradePart } from './gradePart';
import { TextWell } from './textWell';

/** Frames are compared at most this wide. */
const SAMPLE_W = 160;

/** Makes a track's shot sit like another one. */
export class GradeMatch implements GradePart {
  readonly el: HTMLElement;
  readonly #store: ProjectStore;
  readonly #thumb = new SharpCanvas('match__thumb', (...place) => this.#drawThumb(...place));
  readonly #reference = new TextWell('Reference', 'None set');
  readonly #match = new TextWell('This Track');
  #track: Track | null = null;
  /**
   * The reference now on display. It is compared with the one in the view to skip needless
   * redraws, and the thumbnail is drawn from it.
   */
  #shown: MatchReference | null = null;

  constructor(store: ProjectStore) {
    this.#store = store;
    const key = (
      icon: string,
      name: string,
      desc: string,
      onPress: (track: Track, key: HTMLElement) => void,
    ) =>
      smallKey(icon, name, desc, (pressed) => {
        // Looks up the track at the moment of the press and passes it on, so a handler keeps the
        // same track across its await even if show() brings another one meanwhile.
        if (this.#track) onPress(this.#track, pressed);
      });
    // The tip is given as a function, so it reads the reference of the moment and not the one at
    // construction.
    fw()?.attachTip(this.#thumb.el, () => referenceTip(store.view.matchReference));
    this.el = make(
      'div',
      'grade-rows',
      make(
        'div',
        'fw-irow',
        key(
          'match-ref',
          'Set Reference',
          "Take this track's frame under the playhead, as graded, as the look other shots should match.",
          (track, pressed) => void this.#setReference(track, pressed),
        ),
        key(
          'match-apply',
          'Match Shot',
          "Make this track's frame under the playhead sit like the reference: brightness, contrast and colour cast. Laid on after the rest of the grade. One undo step.",
          (track, pressed) => void this.#matchShot(track, pressed),
        ),
        key(
          'match-clear',
          'Clear Match',
          'Take the shot match off this track. The rest of the grade stays.',
          (track, pressed) => this.#clear(track, pressed),
        ),
      ),
      make(
        'div',
        'match',
        bezel('match__picture', this.#thumb.el),
        make('div', 'grade-rows match__lines', this.#reference.el, this.#match.el),
      ),
    );
    store.subscribeToChanges(() => this.#showReference());
  }

  show(track: Track | null): void {
    this.#track = track;
    // The match is read from the track's grade, whether or not that grade is switched on. With no
    // track this is null, which reads as "Not matched".
    const match = track && trackGrade(track).match;
    this.#match.show(match ? `Matched to ${match.from}` : 'Not matched');
  }

  #showReference(): void {
    const { matchReference } = this.#store.view;
    // The store reports other changes as well, so the same object means there is nothing to do.
    // Each Set Reference makes a new object, so taking the same frame again still gets through.
    if (matchReference === this.#shown) return;
    this.#shown = matchReference;
    this.#reference.show(matchReference?.from ?? 'None set');
    this.#thumb.redraw();
  }

  async #setReference(track: Track, key: HTMLElement): Promise<void> {
    // Read before the await: the playhead may move on while the frame is being sampled, and the
    // label must name the moment that was sampled.
    const { opened, playheadSec } = this.#store;
    const sample = await this.#sample(track, activeGrade(track.grade));
    if (!sample) {
      refuse(
        key,
        `Set Reference: ${track.name} has no picture under the playhead. Move the playhead onto the shot that looks right.`,
      );
      return;
    }
    const from = `${track.name} at ${formatDuration(playheadSec)}`;
    const stats = frameStats(sample.data);
    // Keeps the statistics for the fit and the pixels for the thumbnail. Project and track id are
    // kept so that Match Shot can tell when a track is asked to match itself.
    this.#store.changeView({
      matchReference: { stats, thumb: sample, project: opened, trackId: track.id, from },
    });
    complete(this.#thumb.el, 'fw-drop');
    status(`Shot Match: reference set from ${from}. Open another track's grade and press Match Shot.`);
  }

  async #matchShot(track: Track, key: HTMLElement): Promise<void> {
    const { opened, view } = this.#store;
    const reference = view.matchReference;
    if (!reference) {
      refuse(
        key,
        'Match Shot: no reference yet. Open the grade of the shot that looks right and press Set Reference.',
      );
      return;
    }
    // Both must be equal. A track in another project does not count as the source, even if its id
    // happens to be the same.
    if (reference.project === opened && reference.trackId === track.id) {
      refuse(
        key,
        `Match Shot: the reference is from ${track.name} itself. Open another track's grade to match it to this one.`,
      );
      return;
    }
    // An earlier match is replaced, never built upon.
    const grade = activeGrade({ ...trackGrade(track), match: null, enabled: true });
    // The frame is measured with enabled set to true, so a track whose grade is switched off is
    // still fitted with its other amounts counted in.
    const sample = await this.#sample(track, grade);
    // The project can be closed during the sampling. Then there is nothing left to edit, and the
    // key ends without a message.
    if (opened.isClosed) return;
    const { stats, from } = reference;
    if (!sample) {
      refuse(
        key,
        `Match Shot: ${track.name} has no picture under the playhead. Move the playhead onto the shot to match.`,
      );
    } else if (setTrackGradeMatch(this.#store, track.id, fitMatch(frameStats(sample.data), stats, from))) {
      complete(this.#match.el, 'fw-drop');
      status(`${track.name}: matched to ${from}. ${undoHint('undoes it; Clear Match takes it off')}`);
    } else {
      // The command reported no change, so the newly fitted match is taken to equal the one
      // already there.
      refuse(key, `Match Shot: ${track.name} already matches ${from}.`);
    }
  }

  #clear(track: Track, key: HTMLElement): void {
    if (!setTrackGradeMatch(this.#store, track.id, null)) {
      refuse(key, 'Clear Match: this track has no shot match.');
      return;
    }
    complete(this.#match.el, 'fw-drop');
    status(`${track.name}: shot match cleared.`);
  }

  /** The whole picture, in the middle. */
  #drawThumb(ctx: CanvasRenderingContext2D, width: number, height: number): void {
    // Draws from #shown, so the picture belongs to the same reference as the text beside it.
    // Without a reference nothing is drawn.
    const thumb = this.#shown?.thumb;
    if (!thumb) return;
    // The smaller ratio makes both sides fit. A 160 by 90 thumbnail in an 80 by 80 box gets
    // min(0.5, 0.89) = 0.5, so it is drawn 80 by 45, starting 17.5 from the top.
    const scale = Math.min(width / thumb.width, height / thumb.height);
    const [w, h] = [thumb.width * scale, thumb.height * scale];
    ctx.imageSmoothingQuality = 'high';
    ctx.drawImage(drawable(thumb), (width - w) / 2, (height - h) / 2, w, h);
  }

  async #sample(track: Track, grade: ColorGrade | null): Promise<ImageData | null> {
    const frame = trackFrameAt(this.#store, track.id);
    // Gives null when the track has no frame at the playhead, which both callers turn into a
    // refusal.
    return frame && sampleFrame(frame, SAMPLE_W, grade);
  }
}

/** As something that can be drawn in another size. */
function drawable(pixels: MatchReference['thumb']): OffscreenCanvas {
  // putImageData ignores scaling, so the pixels first go at their own size onto a canvas, which
  // drawImage can then resize.
  const canvas = new OffscreenCanvas(pixels.width, pixels.height);
  canvas.getContext('2d')?.putImageData(new ImageData(pixels.data, pixels.width, pixels.height), 0, 0);
  return canvas;
}

function referenceTip(reference: MatchReference | null) {
  return reference
    ? {
        name: `Reference: ${reference.from}`,
        desc: 'The look Match Shot moves a shot toward. Set Reference on another frame to change it.',
      }
    : {
        name: 'Reference: None',
        desc: 'Open the grade of the shot that looks right, put the playhead on it and press Set Reference.',
      };
}
