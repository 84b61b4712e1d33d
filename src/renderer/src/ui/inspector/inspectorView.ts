/*
 * Draws the side panel for the current selection: the controls of the first selected clip, else an
 * opened panel that has something to draw, else a short note. Each store change enters through
 * render(), which drops playhead moves within the same event and passes the rest to #showClip or
 * #showOpened. Both gather what they would draw and ask #differs before touching the page, so
 * unchanged content costs no layout. The elements are built once in the constructor and afterwards
 * only filled, hidden or revealed.
 */
import './inspector.css';
import { traitsOf } from '#shared/compose/clipKinds';
import type { Clip } from '#shared/types/project';
import { fw } from '../../faywick/fw';
import { make, setText } from '../../parts/make';
import { attachPackedColumns } from '../../parts/panel/packedColumns';
import { shareWidth } from '../../parts/panel/sharedWidth';
import { stripFrame } from '../../parts/stripFrame';
import type { Change } from '../../state/change';
import { currentEvent } from '../../state/ops/clips/eventValues';
import type { ProjectStore } from '../../state/projectStore';
import { AnchorKeys } from './anchorKeys';
import { ClipDetails } from './clipDetails';
import { clipFacts, sharedFacts } from './clipFacts';
import { FitControl } from './fitControl';
import type { ClipPanel, OpenedPanel } from './panel';
import { CLIP_PANELS, OPENED_PANELS } from './panels';
import { PositionControl } from './positionControl';
import { ScaleControl } from './scaleControl';
import { selectedItems } from './selectedItems';
import { SpeedControl } from './speedControl';

const EMPTY_NOTE = 'Click on a video in the timeline to select it.';

/**
 * The side panel's page for what is selected on the timeline. It is built once and then follows the store: what
 * it shows is worked out after edits and when the playhead comes to another event, and drawn when it differs.
 */
export class InspectorView {
  readonly #store: ProjectStore;
  readonly #title: HTMLElement;
  readonly #emptyNote = make('div', '', make('p', 'inspector__note', EMPTY_NOTE));
  readonly #clipBlock = make('div', 'inspector__clip');
  readonly #name = make('div', 'clip-name');
  readonly #details = new ClipDetails();
  readonly #speed: SpeedControl;
  readonly #fit: FitControl;
  readonly #scale: ScaleControl;
  readonly #position: PositionControl;
  readonly #clipPanels: readonly ClipPanel[];
  readonly #openedPanels: readonly OpenedPanel[];
  /**
   * Set by #showOpened and left in place while a clip is on show; render() consults it only when
   * no clip is selected.
   */
  #opened: OpenedPanel | undefined;
  #selection = '';
  /** The selection that the clip's controls were scrolled for. */
  #scrolledFor = '';
  /** As of the last change. */
  #selected: readonly Clip[] = [];
  /** The event at the playhead that was shown last. */
  #shownEvent: string | undefined;
  /**
   * The JSON text of what was drawn last. Clips and opened panels share it, so going from one to
   * the other counts as a difference.
   */
  #drawn = '';

  constructor(root: HTMLElement, store: ProjectStore) {
    this.#store = store;
    this.#speed = new SpeedControl(store);
    this.#fit = new FitControl(store);
    this.#scale = new ScaleControl(store);
    this.#position = new PositionControl(store);
    this.#scale.fitSlot.append(this.#fit.el);
    this.#position.anchorSlot.append(new AnchorKeys(store).el);
    this.#clipPanels = CLIP_PANELS.map((makePanel) => makePanel(store));
    this.#openedPanels = OPENED_PANELS.map((makePanel) => makePanel(store));

    // Each panel names the place where it stands; within a place the panels keep the order of
    // CLIP_PANELS.
    const columns = (stands: ClipPanel['stands']) =>
      this.#clipPanels.filter((panel) => panel.stands === stands).flatMap((panel) => panel.columns);
    this.#clipBlock.append(
      ...columns('first'),
      this.#position.el,
      this.#scale.el,
      this.#speed.el,
      ...columns('beforeFacts'),
      make('div', 'clip-details', this.#name, this.#details.el),
      ...columns('last'),
    );
    const opened = this.#openedPanels.map(({ el }) => el);
    const bodies = [this.#clipBlock, this.#emptyNote, ...opened];
    const { frame, title } = stripFrame('Selected Video', 'editor-frame', ...bodies);
    this.#title = title;
    root.replaceChildren(frame);
    fw()?.wireKeys(frame);
    for (const el of [this.#clipBlock, ...opened]) attachPackedColumns(el, shareWidth(el));

    store.subscribe((change) => this.render(change));
    // Anything but 'playhead' makes render() read the selection, which the first drawing needs
    // because #selected is still empty.
    this.render('document');
  }

  /** Called at every display refresh while playing. */
  render(change: Change): void {
    const store = this.#store;
    // Playhead changes arrive at display rate and leave the selection alone, so the list from the
    // last other change is used again.
    if (change !== 'playhead') this.#selected = store.selectedClips();
    const [clip] = this.#selected;
    const event = clip ? this.#eventId(clip) : this.#opened?.eventAtPlayhead?.();
    // Having no event before and none now also counts as the same, so playing through a clip
    // without events stops here.
    if (change === 'playhead' && event === this.#shownEvent) return;
    this.#shownEvent = event;

    this.#selection = store.selectedClipIds.join();
    if (clip) this.#showClip(clip);
    else this.#showOpened();
  }

  #eventId(clip: Clip): string | undefined {
    const { playheadSec } = this.#store;
    // Events are looked up in the clip's own time: with the playhead at 12 s and a clip starting
    // at 10 s, the time asked for is 2 s.
    return currentEvent(clip, playheadSec - clip.timelineStartSec, this.#store.markEps())?.id;
  }

  #showClip(clip: Clip): void {
    const store = this.#store;
    const index = store.index();
    const asset = index.asset(clip.assetId);
    const isOnVideoTrack = index.track(clip.trackId)?.kind === 'video';
    const selected = this.#selected;
    // Linked clips count as one item. A picture and its sound that share a link group, plus one
    // unlinked clip, give a set of two, so the title reads "2 clips selected".
    const items = new Set(selected.map(({ id, linkGroupId }) => linkGroupId ?? id)).size;
    const facts = items > 1 ? sharedFacts(store, selected, items) : clipFacts(store, clip);
    const name = items > 1 ? `${items} clips selected` : (asset?.name ?? '(missing media)');
    const speed = store.editSpeedFor(clip);
    const { scale, x, y } = store.editValuesFor(clip);
    const shown = selectedItems(store);
    const hasOneSpeed = agree(shown, (one) => store.editSpeedFor(one));
    const hasOneScale = agree(shown, (one) => store.editValuesFor(one).scale);
    // Null stands for a mixed selection. The speed and scale controls are told the same through a
    // separate flag next to the value.
    const fitMode = agree(shown, ({ transform }) => transform.fitMode) ? clip.transform.fitMode : null;
    const serving = this.#clipPanels.filter((panel) => panel.serves({ clip, asset, isOnVideoTrack }));
    const values = [speed, hasOneSpeed, scale, hasOneScale, x, y, fitMode];
    // The whole clip is compared, so an edit to any of its stored fields leads to a redraw. The
    // event id is in the list because two events may hold equal values.
    const drawn = [this.#selection, this.#eventId(clip), clip, name, facts, ...values];
    // Panels add what they draw from outside the clip through alsoDraws. A panel that leaves
    // something out of it would go stale when only that changes.
    if (!this.#differs([...drawn, ...serving.map((panel) => panel.alsoDraws?.(clip))])) return;

    this.#showBody(this.#clipBlock, isOnVideoTrack ? 'Selected Video' : 'Selected Audio');
    setText(this.#name, name);
    this.#details.show(facts, asset?.path ?? '');
    const { hasSpeed, fitsFrame } = traitsOf(asset);
    this.#speed.el.hidden = !hasSpeed;
    this.#speed.show(speed, hasOneSpeed);
    this.#scale.el.hidden = !isOnVideoTrack;
    this.#scale.show(scale, hasOneScale);
    this.#position.el.hidden = !isOnVideoTrack;
    this.#position.show(x, y);
    this.#fit.el.hidden = !fitsFrame;
    this.#fit.show(fitMode);
    for (const panel of this.#clipPanels) {
      const serves = serving.includes(panel);
      for (const column of panel.columns) column.hidden = !serves;
      // Panels that do not serve this clip get null, so that they can let go of the clip they
      // showed before.
      panel.show(serves ? clip : null);
    }
    // Only now: it has the browser lay out all that is not hidden.
    if (this.#scrolledFor !== this.#selection) this.#clipBlock.scrollTop = 0;
    // Edits to the same selection keep the place the user scrolled to; only another selection goes
    // back to the top.
    this.#scrolledFor = this.#selection;
  }

  #showOpened(): void {
    // The first panel whose draws() is not null wins, so the order of OPENED_PANELS decides
    // between several.
    this.#opened = this.#openedPanels.find((panel) => panel.draws() !== null);
    if (!this.#differs([this.#opened?.title, this.#opened?.draws()])) return;
    this.#showBody(this.#opened?.el ?? this.#emptyNote, this.#opened?.title ?? 'Selected Video');
    this.#opened?.show();
    // No clip is on show any more, so every clip panel is told to let go of its own.
    for (const panel of this.#clipPanels) panel.show(null);
  }

  /**
   * Leaves one body visible, as the elements are told apart by identity. Each opened panel that is
   * not shown gets hide(), even if it was hidden already, so hide() has to bear being repeated.
   */
  #showBody(shown: HTMLElement, title: string): void {
    setText(this.#title, title);
    this.#emptyNote.hidden = shown !== this.#emptyNote;
    this.#clipBlock.hidden = shown !== this.#clipBlock;
    for (const panel of this.#openedPanels) {
      panel.el.hidden = shown !== panel.el;
      if (panel.el.hidden) panel.hide();
    }
  }

  /**
   * Asking also records the answer: after true the caller must draw, because a second call with
   * the same content returns false.
   */
  #differs(drawn: unknown): boolean {
    const text = JSON.stringify(drawn);
    if (text === this.#drawn) return false;
    this.#drawn = text;
    return true;
  }
}

/** Whether what is read of the clips is the same for all of them. */
function agree<T>([first, ...others]: readonly Clip[], read: (clip: Clip) => T): boolean {
  // An empty list and a single clip both count as agreeing. Values are compared by identity, so
  // read should return plain values; objects made anew for each clip would never match.
  const shared = first && read(first);
  return others.every((clip) => read(clip) === shared);
}
