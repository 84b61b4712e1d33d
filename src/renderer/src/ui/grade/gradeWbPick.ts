import { rgbToHex } from '#shared/grade/rgb';
import { solveWhiteBalance } from '#shared/grade/whiteBalance';
import type { Track } from '#shared/types/project';
import { complete, fw, refuse, status } from '../../faywick/fw';
import { showSwitch } from '../../faywick/switchKey';
import { pickTrackWhiteBalance } from '../../state/gradePartCommands';
import { keyText } from '../../state/keyText';
import { trackGrade } from '../../state/ops/gradeOps';
import type { ProjectStore } from '../../state/projectStore';
import { formatGradeAmount } from '../inspector/gradeRow';
import { make } from '../make';
import type { ColourPick } from './colourAt';
import type { GradePart } from './gradePart';
import { TextWell } from './textWell';
import { WbPicker } from './wbPicker';

const IDLE = 'Press, then click white or grey';
const PICKING = 'Click white or grey in the preview';

/** Sets a track's warmth and tint so that a spot in the preview is grey. */
export class GradeWbPick implements GradePart {
  readonly el: HTMLElement;
  readonly #store: ProjectStore;
  readonly #picker: WbPicker;
  readonly #key: HTMLElement | undefined;
  readonly #well = new TextWell('White Balance', IDLE);
  #track: Track | null = null;
  /** The line while nothing is picked. */
  #said = IDLE;

  constructor(store: ProjectStore) {
    this.#store = store;
    this.#picker = new WbPicker(store, {
      hover: (pick) => this.#showHover(pick),
      pick: (pick) => this.#take(pick),
      stop: () => {
        this.#stop();
        status('White Balance: stopped, nothing changed.');
      },
    });
    this.#key = fw()?.iconKey({
      ...{ icon: 'grade-pick-wb', name: 'White Balance', size: 'sm', toggle: true },
      desc: 'Then click something in the preview that should be white or grey (paper, a wall, a grey card): Warmth and Tint are set so it is. Esc stops.',
      onToggle: (isOn) => (isOn ? this.#start() : this.#stop()),
    });
    this.el = make('div', 'grade-line', this.#key ?? '', this.#well.el);
  }

  show(track: Track | null): void {
    if (track?.id !== this.#track?.id) {
      this.#said = IDLE;
      this.#stop();
    }
    this.#track = track;
  }

  #start(): void {
    const track = this.#track;
    if (!track) return;
    this.#picker.start(track.id);
    this.#showLine(PICKING);
    status(
      `White Balance: click something in the preview that should be white or grey on ${track.name}. Esc stops.`,
    );
  }

  #stop(): void {
    this.#picker.stop();
    if (this.#key) showSwitch(this.#key, false);
    this.#showLine(this.#said);
  }

  #showHover(pick: ColourPick | null): void {
    if (!pick) {
      this.#showLine(PICKING);
    } else if (pick.ok) {
      const values = pick.rgb.map((value) => Math.round(value * 255));
      this.#showLine(values.join('  '), rgbToHex(pick.rgb));
    } else {
      this.#showLine('Off the picture');
    }
  }

  #take(pick: ColourPick): void {
    const track = this.#track;
    if (!track) return;
    const solved = pick.ok ? solveWhiteBalance(trackGrade(track), pick.rgb) : pick;
    if (!solved.ok) {
      refuse(this.#key, `White Balance: ${solved.why}`);
      return;
    }
    const { temperature, tint, clamped } = solved;
    const changed = pickTrackWhiteBalance(this.#store, track.id, temperature, tint);
    this.#said = `Warmth ${signed(temperature)}, Tint ${signed(tint)}`;
    this.#stop();
    if (changed) complete(this.#well.el, 'fw-flash');
    status(`${track.name}: ${resultLine(this.#said, changed, clamped)}`);
  }

  #showLine(text: string, color: string | null = null): void {
    const { line } = this.#well;
    this.#well.show(text);
    line.classList.toggle('has-swatch', color !== null);
    if (color) line.style.setProperty('--swatch', color);
  }
}

function signed(amount: number): string {
  return formatGradeAmount({ decimals: 0 }, amount);
}

function resultLine(amounts: string, changed: boolean, clamped: boolean): string {
  if (clamped) {
    return `white balance set as far as it goes (${amounts}); the light was too coloured to make it fully neutral.`;
  }
  return changed
    ? `white balance set from the pick (${amounts}). ${keyText('edit.undo')} undoes it.`
    : 'that spot is already neutral.';
}
