/*
 * Shows a disc each for lift, gamma and gain, and sends their movements to the grade commands for
 * the shown track. The discs share one set of handlers, which tell them apart by the wheel name. A
 * drag goes through preview and commit; the values come back from the track's grade through
 * show().
 */
import type { WheelName } from '#shared/types/grade';
import type { Track } from '#shared/types/project';
import { make } from '../../parts/make';
import { trackGrade } from '../../state/ops/picture/gradeOps';
import { commitGradeWheel, previewGradeWheel } from '../../state/ops/picture/gradePartCommands';
import type { ProjectStore } from '../../state/projectStore';
import type { GradePart } from './gradePart';
import { WheelDisc, type WheelHandlers } from './wheelDisc';

interface Wheel {
  readonly name: WheelName;
  readonly title: string;
  readonly desc: string;
}

const WHEELS: readonly Wheel[] = [
  { name: 'lift', title: 'Lift', desc: 'Colours the darks and shadows; white does not change.' },
  {
    name: 'gamma',
    title: 'Gamma',
    desc: 'Colours the middle tones (most of skin and walls); black and white do not change.',
  },
  { name: 'gain', title: 'Gain', desc: 'Colours the brights and highlights; black does not change.' },
];

/** Pushes the darks, the middle and the brights of a track toward a colour. */
export class GradeWheels implements GradePart {
  readonly el: HTMLElement;
  readonly #discs: readonly { readonly name: WheelName; readonly disc: WheelDisc }[];
  #trackId: string | null = null;

  constructor(store: ProjectStore) {
    // The handlers read #trackId when called, so the discs need not be rebuilt for another track.
    const handlers: WheelHandlers = {
      preview: (wheel, x, y) => {
        if (this.#trackId) previewGradeWheel(store, this.#trackId, wheel, x, y);
      },
      // Answers false without a track, otherwise whatever the command reports.
      commit: (wheel, x, y) => this.#trackId !== null && commitGradeWheel(store, this.#trackId, wheel, x, y),
    };
    this.#discs = WHEELS.map(({ name, title, desc }) => ({
      name,
      disc: new WheelDisc(store, name, title, desc, handlers),
    }));
    this.el = make('div', 'wheels', ...this.#discs.map(({ disc }) => disc.el));
  }

  show(track: Track | null): void {
    // Runs before #trackId is replaced, so a handler called during drop() would still act on the
    // earlier track. With a null track it runs too, as undefined differs from null.
    if (track?.id !== this.#trackId) for (const { disc } of this.#discs) disc.drop();
    this.#trackId = track?.id ?? null;
    if (!track) return;
    const { wheels } = trackGrade(track);
    for (const { name, disc } of this.#discs) disc.show(wheels[name]);
  }
}
