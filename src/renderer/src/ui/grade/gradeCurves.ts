/*
 * Joins the curve well to the track's grade: a dropdown picks the channel, a key straightens it,
 * and a readout shows the point at the pointer. show() hands the well the track's curves, and the
 * well calls back with previews and commits, which go to the grade commands for the stored track
 * and channel. Both are read when a callback runs, so they have to be in step with what the well
 * shows.
 */
import type { IconDropdown, IconOption } from '#faywick/iconDropdown';
import { clamp01 } from '#shared/easing';
import { isNeutralCurve } from '#shared/grade/activeGrade';
import type { CurveChannel, CurvePoint } from '#shared/types/grade';
import type { Track } from '#shared/types/project';
import { complete, fw, refuse, status } from '../../faywick/fw';
import { smallKey } from '../../faywick/smallKey';
import { bezel, make } from '../../parts/make';
import { trackGrade } from '../../state/ops/picture/gradeOps';
import {
  commitGradeCurve,
  previewGradeCurve,
  resetGradeCurve,
} from '../../state/ops/picture/gradePartCommands';
import type { ProjectStore } from '../../state/projectStore';
import { CurveWell } from './curveWell';
import type { GradePart } from './gradePart';
import { TextWell } from './textWell';

/**
 * Each name starts with "Curve: ", the exact text that channelName() cuts off for messages.
 */
const CHANNELS: readonly IconOption<CurveChannel>[] = [
  {
    value: 'master',
    icon: 'curve-master',
    name: 'Curve: Master',
    desc: 'Brightness and contrast for all three colours at once: an S makes it punchier, lifting the bottom-left fades the blacks.',
  },
  {
    value: 'red',
    icon: 'curve-red',
    name: 'Curve: Red',
    desc: 'The red channel only: up adds red, down adds cyan, in that part of the range.',
  },
  {
    value: 'green',
    icon: 'curve-green',
    name: 'Curve: Green',
    desc: 'The green channel only: up adds green, down adds magenta.',
  },
  {
    value: 'blue',
    icon: 'curve-blue',
    name: 'Curve: Blue',
    desc: 'The blue channel only: up adds blue, down adds yellow. Down in the brights, up in the darks: a teal and orange look.',
  },
];

/** The four curves of a track's grade, one of which is edited at a time. */
export class GradeCurvesColumn implements GradePart {
  readonly el: HTMLElement;
  readonly #store: ProjectStore;
  readonly #well: CurveWell;
  readonly #inOut = new TextWell('In / Out', '-', 'fw-readout');
  readonly #dropdown: IconDropdown<CurveChannel> | undefined;
  #channel: CurveChannel = 'master';
  #track: Track | null = null;

  constructor(store: ProjectStore) {
    this.#store = store;
    this.#well = new CurveWell(store, {
      preview: (points) => {
        // Without a track there is nothing to preview on, and the points are ignored.
        if (this.#track) previewGradeCurve(store, this.#track.id, this.#channel, points);
      },
      commit: (points, isTakenOff) => this.#commit(points, isTakenOff),
      // A null point, as when the pointer leaves the well, puts the dash back.
      onPoint: (point) => this.#inOut.show(point ? `${byte(point.x)} / ${byte(point.y)}` : '-'),
    });
    this.#dropdown = fw()?.iconDropdown({
      name: 'Curve Channel',
      size: 'sm',
      options: CHANNELS,
      desc: 'Which curve the well edits. The others show faintly behind it.',
      onPick: (channel) => {
        this.#channel = channel;
        // Shows the same track again, which hands the well the new channel without dropping
        // anything.
        this.show(this.#track);
      },
    });
    const straighten = smallKey(
      'curve-reset',
      'Straighten Curve',
      "Put the shown channel's curve back on the diagonal. The other channels stay.",
      (key) => this.#straighten(key),
    );
    fw()?.attachTip(this.#inOut.line, {
      name: 'In / Out',
      desc: 'The point under the pointer: the value going in and the value coming out, 0 to 255.',
    });
    this.el = make(
      'div',
      'grade-rows',
      make('div', 'grade-line', this.#dropdown?.el ?? '', straighten, this.#inOut.el),
      bezel('', this.#well.el),
    );
  }

  show(track: Track | null): void {
    // Done while #track is still the old one, so that a handler called by the drop cannot write
    // the old curve to the new track. Compared by id, because an edit may bring the same track as
    // a new object, and that must not end a drag.
    if (track?.id !== this.#track?.id) this.#well.drop();
    this.#track = track;
    // With no track the well keeps the curves it had; the commands are held back by the missing
    // track instead.
    if (track) this.#well.show(trackGrade(track).curves, this.#channel);
  }

  #commit(points: readonly CurvePoint[], isTakenOff: boolean): void {
    // No flash and no message when there is no track or the command answers false.
    if (!this.#track || !commitGradeCurve(this.#store, this.#track.id, this.#channel, points)) return;
    complete(this.#inOut.line, 'fw-flash');
    // Adding or moving a point just flashes the readout; taking one off is also told in words.
    if (isTakenOff) status(`Curves: point taken off the ${channelName(this.#channel)} curve.`);
  }

  #straighten(key: HTMLElement): void {
    const track = this.#track;
    const name = channelName(this.#channel);
    // Having no track is refused in the same way as a straight curve, so the key always has an
    // answer here.
    if (!track || isNeutralCurve(trackGrade(track).curves[this.#channel])) {
      refuse(key, `Straighten Curve: the ${name} curve is already straight.`);
    } else if (resetGradeCurve(this.#store, track.id, this.#channel)) {
      complete(this.#well.el, 'fw-drop');
      status(`${track.name}: ${name} curve straightened.`);
    }
  }
}

function channelName(channel: CurveChannel): string {
  // 'red' is found as "Curve: Red" and gives "Red"; a channel that is not listed gives an empty
  // string.
  return CHANNELS.find(({ value }) => value === channel)?.name.replace('Curve: ', '') ?? '';
}

function byte(value: number): string {
  // Shares become the 0 to 255 scale: 0.5 is 127.5 and shows as 128. Clamping keeps a value such
  // as 1.02 at 255.
  return String(Math.round(255 * clamp01(value)));
}
