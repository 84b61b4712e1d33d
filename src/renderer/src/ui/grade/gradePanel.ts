/*
 * Assembles the grade panel from a head and a fixed list of titled columns, and passes the open
 * track to all of their parts. The parts are made once, in the constructor, and live as long as
 * the panel; show() and hide() hand them a track or null. The track is looked up in the store each
 * time, not kept here. A resize observer calls the same two methods when the panel is covered or
 * comes back into view.
 */
import './grade.css';
import type { Track } from '#shared/types/project';
import { registerUi } from '../../faywick/uiRegistry';
import { lookLut, onLookLutsChanged } from '../../grade/lookLutCache';
import { make } from '../../parts/make';
import { gradeTrackOpen } from '../../state/panelRouting';
import type { ProjectStore } from '../../state/projectStore';
import type { OpenedPanel } from '../inspector/panel';
import { AmountRows } from './amountRows';
import { GradeCameraLook } from './cameraLook';
import { GradeCurvesColumn } from './gradeCurves';
import { GradeHead } from './gradeHead';
import { GradeMatch } from './gradeMatch';
import type { GradePart } from './gradePart';
import { GradeScopes } from './gradeScopes';
import { GradeWbPick } from './gradeWbPick';
import { GradeWheels } from './gradeWheels';
import { GradeSkinView } from './skinView';

interface Column {
  readonly title: string;
  /**
   * A function, because the list of columns is made when the module loads, before there is a store
   * to give to the parts.
   */
  readonly parts: (store: ProjectStore) => readonly GradePart[];
}

/** In the order in which they are packed. The scopes stay in sight of the rulers that light is set by. */
const COLUMNS: readonly Column[] = [
  { title: 'Color Wheels', parts: (store) => [new GradeWheels(store)] },
  { title: 'Light', parts: (store) => [new AmountRows(store, ['exposure', 'contrast', 'midtones'])] },
  { title: 'Scopes', parts: (store) => [new GradeScopes(store)] },
  { title: 'Camera & Look', parts: (store) => [new GradeCameraLook(store)] },
  {
    title: 'Tone',
    parts: (store) => [new AmountRows(store, ['highlights', 'shadows', 'whites', 'blacks'])],
  },
  {
    title: 'Balance',
    parts: (store) => [new GradeWbPick(store), new AmountRows(store, ['temperature', 'tint'])],
  },
  {
    title: 'Color',
    parts: (store) => [new AmountRows(store, ['saturation', 'vibrance', 'skin']), new GradeSkinView(store)],
  },
  { title: 'Levels', parts: (store) => [new AmountRows(store, ['liftLevel', 'gammaLevel', 'gainLevel'])] },
  { title: 'Curves', parts: (store) => [new GradeCurvesColumn(store)] },
  { title: 'Shot Match', parts: (store) => [new GradeMatch(store)] },
];

/** Where a video track's colours are made. Every edit is for all of its clips. */
export class GradePanel implements OpenedPanel {
  readonly title = 'Track Color Grade';
  readonly el: HTMLElement;
  readonly #store: ProjectStore;
  readonly #parts: readonly GradePart[];
  /**
   * Lets hide() tell the parts just once per showing, and lets #followPage() see whether a return
   * to view needs a new show().
   */
  #isShown = false;

  constructor(store: ProjectStore) {
    this.#store = store;
    const head = new GradeHead(store);
    // Calls each factory once; the same instances go into #parts and into the layout below, so the
    // parts that are updated are the ones on the page.
    const columns = COLUMNS.map(({ title, parts }) => ({ title, parts: parts(store) }));
    this.#parts = [head, ...columns.flatMap(({ parts }) => parts)];
    this.el = make(
      'div',
      'grade-panel',
      head.el,
      ...columns.map(({ title, parts }) =>
        make('section', 'grade-column', make('div', 'fw-label', title), ...parts.map(({ el }) => el)),
      ),
    );
    // The reset and paste keys in the head find the panel under this name to animate it.
    registerUi('gradePanel', this.el);
    // A look's table can arrive after the panel was drawn. It is part of what draws() returns, so
    // the window is notified to let that be seen.
    onLookLutsChanged(() => store.notifyWindow());
    new ResizeObserver(() => this.#followPage()).observe(this.el);
  }

  /**
   * Lists what the panel's picture depends on: the track, the table of its look if it has one, and
   * the track of the skin view. Without a track it is null.
   */
  draws(): unknown {
    const track = this.#track;
    const { skinTrackId } = this.#store.view;
    return track && [track, track.grade?.look && lookLut(track.grade.look.path), skinTrackId];
  }

  show(): void {
    const track = this.#track;
    this.#isShown = true;
    // Compared with false on purpose: a track with no grade gives undefined and must not look
    // switched off.
    this.el.classList.toggle('is-off', track?.grade?.enabled === false);
    for (const part of this.#parts) part.show(track);
  }

  hide(): void {
    if (!this.#isShown) return;
    this.#isShown = false;
    for (const part of this.#parts) part.show(null);
  }

  /** Another page of the side panel covers this one without closing it. */
  #followPage(): void {
    // A hidden panel also lacks an offsetParent as a rule, so this case is ruled out before that
    // test is read as being covered.
    if (this.el.hidden) return;
    // offsetParent is null when an ancestor is not displayed, which is how covering shows up here.
    const isCovered = this.el.offsetParent === null;
    if (isCovered) {
      this.hide();
      this.#store.changeView({ skinTrackId: null });
    } else if (!this.#isShown) this.show();
  }

  get #track(): Track | null {
    return gradeTrackOpen(this.#store);
  }
}
