/*
 * Turns a colour clicked in the preview into a temperature and tint for the track. PickRow runs
 * the click and calls #take() with the colour; the solver works out the two amounts and the
 * command writes them. #take() answers null to end the pick, or a reason that PickRow shows as a
 * refusal while the pick goes on.
 */
import type { Rgb } from '#shared/grade/rgb';
import { solveWhiteBalance } from '#shared/grade/whiteBalance';
import type { Track } from '#shared/types/project';
import { complete, status } from '../../faywick/fw';
import { signedAmount } from '../../parts/panel/rulerRow';
import { undoHint } from '../../state/keyText';
import { trackGrade } from '../../state/ops/picture/gradeOps';
import { pickTrackWhiteBalance } from '../../state/ops/picture/gradePartCommands';
import type { ProjectStore } from '../../state/projectStore';
import type { GradePart } from './gradePart';
import { PickRow } from './pickRow';

const IDLE = 'Press, then click white or grey';

/** Sets a track's warmth and tint so that a spot in the preview is grey. */
export class GradeWbPick implements GradePart {
  readonly el: HTMLElement;
  readonly #store: ProjectStore;
  readonly #row: PickRow;
  #track: Track | null = null;

  constructor(store: ProjectStore) {
    this.#store = store;
    this.#row = new PickRow(store, {
      name: 'White Balance',
      icon: 'grade-pick-wb',
      wellName: 'White Balance',
      desc: 'Then click something in the preview that should be white or grey (paper, a wall, a grey card): Warmth and Tint are set so it is. Esc stops.',
      picking: 'Click white or grey in the preview',
      request: () =>
        `click something in the preview that should be white or grey on ${this.#track?.name}. Esc stops.`,
      // Channels run from 0 to 1 and are written as 0 to 255: (1, 0.5, 0) becomes "255  128  0".
      write: (color) => color.map((value) => Math.round(value * 255)).join('  '),
      take: (color) => this.#take(color),
    });
    this.el = this.#row.el;
  }

  show(track: Track | null): void {
    if (track?.id !== this.#track?.id) {
      // Order matters: during a pick show() just stores the line, and stop() then ends the pick
      // and puts that line in the well.
      this.#row.show(track?.id ?? null, IDLE);
      this.#row.stop();
    }
    // Replaced even when the id is the same, so that the next pick is solved from the track's
    // latest grade.
    this.#track = track;
  }

  #take(color: Readonly<Rgb>): string | null {
    const track = this.#track;
    if (!track) return null;
    const solved = solveWhiteBalance(trackGrade(track), color);
    if (!solved.ok) return solved.why;
    const { temperature, tint, clamped } = solved;
    const changed = pickTrackWhiteBalance(this.#store, track.id, temperature, tint);
    const amounts = `Warmth ${signed(temperature)}, Tint ${signed(tint)}`;
    // Stored before null is returned, since PickRow then stops and writes this line to the well.
    this.#row.show(track.id, amounts);
    if (changed) complete(this.#row.well.el, 'fw-flash');
    status(`${track.name}: ${resultLine(amounts, changed, clamped)}`);
    return null;
  }
}

function signed(amount: number): string {
  return signedAmount({ decimals: 0 }, amount);
}

function resultLine(amounts: string, changed: boolean, clamped: boolean): string {
  // Comes first, so a limited result is told as such whether or not the amounts changed.
  if (clamped) {
    return `white balance set as far as it goes (${amounts}); the light was too coloured to make it fully neutral.`;
  }
  return changed
    ? `white balance set from the pick (${amounts}). ${undoHint()}`
    : 'that spot is already neutral.';
}
