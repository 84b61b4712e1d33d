/*
 * Builds the inspector panel that edits one tint look: the event at the playhead, or the base look
 * when none has begun. `show` reads the store, remembers which event it found and fills the head,
 * rulers, swatches and ease from it. Edits to the rulers and the ease go back to the store with
 * the id of that remembered event, while a color pick names only the color to set. `draws` gives
 * the values that the display depends on.
 */
import '../grade/grade.css';
import type { IconOption } from '#faywick/iconDropdown';
import { tintEventAt } from '#shared/tint/tintTimeline';
import type { TintEase, TintEvent } from '#shared/types/tint';
import { complete, status } from '../../faywick/fw';
import { make } from '../../parts/make';
import { RulerRows } from '../../parts/panel/rulerRows';
import { SegSlot } from '../../parts/segSlot';
import { SwatchRow } from '../../parts/swatchRow';
import {
  commitTintRow,
  previewTintRow,
  setTintColorAt,
  setTintEase,
  type TintRuler,
} from '../../state/ops/picture/tintCommands';
import { tintPanelOpen } from '../../state/panelRouting';
import type { ProjectStore } from '../../state/projectStore';
import type { OpenedPanel } from '../inspector/panel';
import { TintHead } from './tintHead';
import { tintPresets } from './tintPresets';
import { tintRowSpec } from './tintRows';

const GEL_COLORS = ['#d9a066', '#8fb3ff', '#ff6b6b', '#7fdc8a', '#c38cff', '#ffd166'];
const FILL_COLORS = ['#000000', '#ffffff', '#c8102e', '#1e5aa8', '#f2a900', '#2e8b57'];

/**
 * Used both to build the rows and to fill the Color column, so the two cannot drift apart. `as
 * const` keeps the names narrow enough to pass as ruler keys.
 */
const COLOR_RULERS = ['hue', 'saturation', 'brightness', 'contrast'] as const;

const EASES: readonly IconOption<TintEase>[] = [
  {
    value: 'linear',
    icon: 'ease-linear',
    name: 'Even',
    desc: 'The change runs at one speed from start to end.',
  },
  {
    value: 'smooth',
    icon: 'ease-smooth',
    name: 'Smooth',
    desc: 'The change starts gently, speeds up, and settles gently.',
  },
];

/** Edits the look at the playhead: that of the event which has begun there, or the base. */
export class TintPanel implements OpenedPanel {
  readonly title = 'Tint Track';
  readonly el: HTMLElement;
  readonly #store: ProjectStore;
  readonly #head: TintHead;
  readonly #rows: RulerRows<TintRuler>;
  readonly #washColor: SwatchRow;
  readonly #fillColor: SwatchRow;
  readonly #ease: SegSlot<TintEase>;
  readonly #eventColumn: HTMLElement;
  /**
   * Set by `show`; null stands for the base look. Ruler and ease edits go to this event, the one
   * on display, without asking for the playhead again.
   */
  #event: TintEvent | null = null;

  constructor(store: ProjectStore) {
    this.#store = store;
    // The callback may name `this.el` before it is assigned below, because it runs only after a
    // press on Reset Look.
    this.#head = new TintHead(store, () => complete(this.el, 'fw-drop'));
    // A function, not a value, since the event changes with each `show` while the rows are built
    // once.
    const eventId = () => this.#event?.id ?? null;
    // All seven rows are made here, and the columns below then fetch them by key. A new ruler has
    // to be added to this list before a column can place it.
    this.#rows = new RulerRows<TintRuler>(
      store,
      (['wash', 'fill', ...COLOR_RULERS, 'length'] as const).map(tintRowSpec),
      {
        preview: (ruler, value) => previewTintRow(store, ruler, value, eventId()),
        commit: (ruler, value) => commitTintRow(store, ruler, value, eventId()),
      },
    );
    const row = (ruler: TintRuler) => this.#rows.row(ruler);
    this.#washColor = this.#colors('Wash Color', 'washColor', GEL_COLORS, WASH);
    this.#fillColor = this.#colors('Fill Color', 'fillColor', FILL_COLORS, FILL);
    this.#ease = new SegSlot('Change', EASES, (ease, key) => this.#pickEase(ease, key));
    this.#eventColumn = column('This Event', this.#ease.el, row('length'));
    this.el = make(
      'div',
      'grade-panel',
      this.#head.el,
      column('At the Playhead', ...tintPresets(store)),
      column('Color', ...COLOR_RULERS.map(row)),
      column('Wash', row('wash'), this.#washColor.el),
      column('Fill', row('fill'), this.#fillColor.el),
      this.#eventColumn,
    );
  }

  /**
   * Null while the panel is closed. When it is open, moving the playhead within one event leaves
   * both entries alike, while crossing into another event changes the id even though the tint is
   * the same.
   */
  draws(): unknown {
    const { project } = this.#store;
    return tintPanelOpen(this.#store) ? [project.tint, this.eventAtPlayhead()] : null;
  }

  eventAtPlayhead(): string {
    return this.#eventNow()?.id ?? 'base';
  }

  show(): void {
    const { project } = this.#store;
    const { tint, canvas } = project;
    // Without a tint there is no look to show, so the controls keep what they had.
    if (!tint) return;
    const event = this.#eventNow();
    const look = event?.look ?? tint.base;
    this.#event = event;
    this.#head.show(tint, event, canvas.fps);
    this.el.classList.toggle('is-off', !tint.enabled);
    // Rounded to hundredths, matching the two decimals of the row: 1.2345 s shows as 1.23. The
    // base look gives 0, which stays unseen as its column is hidden.
    const lengthSec = Math.round((event?.durSec ?? 0) * 100) / 100;
    // The length belongs to the event, not to its look, so it is the one ruler that cannot be read
    // from `look`.
    this.#rows.show('', (ruler) => (ruler === 'length' ? lengthSec : look[ruler]));
    this.#washColor.show(look.washColor);
    this.#fillColor.show(look.fillColor);
    this.#eventColumn.hidden = !event;
    if (event) this.#ease.show(event.ease);
  }

  hide(): void {
    this.#rows.drop();
  }

  #eventNow(): TintEvent | null {
    const { project, playheadSec } = this.#store;
    // Null has two meanings here: no tint at all, or a playhead where no event applies.
    return project.tint ? tintEventAt(project.tint, playheadSec, this.#store.markEps()) : null;
  }

  #colors(
    name: string,
    which: 'washColor' | 'fillColor',
    colors: readonly string[],
    what: string,
  ): SwatchRow {
    return new SwatchRow({
      name,
      what,
      colors,
      onPick: (color) => {
        // A pick may come without a color, and the setter may change nothing; neither is reported.
        if (color && setTintColorAt(this.#store, which, color)) status(`${name}: ${color}.`);
      },
    });
  }

  #pickEase(ease: TintEase, key: HTMLElement): void {
    // Does nothing for the base look, which has no ease, and stays quiet when the store took no
    // change.
    if (!this.#event || !setTintEase(this.#store, this.#event.id, ease)) return;
    complete(key, 'fw-pop');
    status(
      ease === 'smooth'
        ? 'This tint event now changes smoothly: gentle at both ends.'
        : 'This tint event now changes evenly.',
    );
  }
}

const WASH = 'the wash (the gel the picture is seen through)';
const FILL = 'the fill (the solid colour over the picture)';

function column(title: string, ...parts: readonly HTMLElement[]): HTMLElement {
  return make('section', 'grade-column', make('div', 'fw-label', title), ...parts);
}
