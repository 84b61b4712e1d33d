/*
 * Draws a line for each guide of the project and keeps the lines in step with the store. Changes
 * of the store, a drag and snapping all end in the same render, which reuses lines by guide id. A
 * drag overrides the place from the project for its one guide, without touching the project.
 */
import './guides.css';
import type { Guide } from '#shared/types/project';
import { make } from '../../../parts/make';
import type { ProjectStore } from '../../../state/projectStore';
import { isLeaving } from './removeGuides';

/** A guide under the pointer, which the project does not know of until it is let go. */
export interface GuideDragView {
  readonly id: string;
  /**
   * A share of the frame's height or width, from 0 to 1.
   */
  readonly at: number;
  /** Letting go would remove it. */
  readonly isOff: boolean;
}

/** The guide lines over the pictures. */
export class GuidesOverlay {
  readonly layer = make('div', 'guides');
  readonly #store: ProjectStore;
  readonly #lines = new Map<string, HTMLElement>();
  #litIds: readonly string[] = [];
  #drag: GuideDragView | null = null;

  constructor(frame: HTMLElement, store: ProjectStore) {
    this.#store = store;
    frame.append(this.layer);
    store.subscribeToChanges(() => this.#render());
    this.#render();
  }

  /** The guides that a dragged picture has snapped to. */
  setLit(guideIds: readonly string[]): void {
    // Compares ids in their order, so a picture dragged along the same guides causes no new
    // render.
    if (guideIds.join() === this.#litIds.join()) return;
    this.#litIds = guideIds;
    this.#render();
  }

  setDrag(drag: GuideDragView | null): void {
    this.#drag = drag;
    this.#render();
  }

  #render(): void {
    const { view, project } = this.#store;
    const { guides } = project;
    this.layer.hidden = !view.showsGuides;
    this.layer.classList.toggle('is-editing', view.editsGuides);
    const ids = new Set(guides.map(({ id }) => id));
    // Lines of guides that are gone go first. A Map may lose the entry being visited without the
    // loop missing others.
    for (const [id, line] of this.#lines) {
      if (ids.has(id)) continue;
      line.remove();
      this.#lines.delete(id);
    }
    for (const guide of guides) this.#show(guide);
  }

  #show({ id, axis, at }: Guide): void {
    // The axis is read only when the line is made; later renders change its place and classes.
    const line = this.#lines.get(id) ?? this.#addLine(id, axis);
    const drag = this.#drag?.id === id ? this.#drag : null;
    const isOff = drag?.isOff ?? false;
    line.style.setProperty('--at', (drag?.at ?? at).toFixed(6));
    // Lit when snapped to, or while dragged within reach; a guide about to be removed by its drag
    // shows as off instead.
    line.classList.toggle('is-lit', this.#litIds.includes(id) || (drag !== null && !isOff));
    line.classList.toggle('is-off', isOff);
    line.classList.toggle('is-leaving', isLeaving(id));
  }

  #addLine(id: string, axis: Guide['axis']): HTMLElement {
    const line = make('div', `guide guide--${axis}`);
    // What a press on the line is traced back to its guide by.
    line.dataset.guide = id;
    this.layer.append(line);
    this.#lines.set(id, line);
    return line;
  }
}
