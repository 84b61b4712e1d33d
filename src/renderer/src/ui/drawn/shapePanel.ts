/*
 * Builds the inspector columns for drawn rectangles and turns what is done in them into clip
 * edits. A call to show() gathers the selected shape clips and fills the swatch rows, the rulers
 * and a line of words from the shape as it stands at the playhead. Colour picks go out through
 * commitClipEdit and ruler values through SettingRulers, as edits made by drawnEdit or
 * opacityEdit. The picks act on the clips kept by the last show(), so it has to run before a pick
 * can reach anything.
 */
import { traitsOf } from '#shared/compose/clipKinds';
import type { Clip } from '#shared/types/project';
import { SHAPE_COLORS, SHAPE_SWATCHES, type ShapeDoc } from '#shared/types/shape';
import { status } from '../../faywick/fw';
import { registerUi } from '../../faywick/uiRegistry';
import { setText } from '../../parts/make';
import { settingColumn, settingLabel, settingNote } from '../../parts/panel/settingColumn';
import { SettingRulers } from '../../parts/panel/settingRulers';
import { SwatchRow } from '../../parts/swatchRow';
import { undoHint } from '../../state/keyText';
import { currentEvent } from '../../state/ops/clips/eventValues';
import { commitClipEdit } from '../../state/ops/drawn/clipEdits';
import { drawnClips, drawnEdit, editDrawnAt } from '../../state/ops/drawn/docs';
import { editOpacityAt, opacityEdit } from '../../state/ops/drawn/shapeOpacity';
import type { ProjectStore } from '../../state/projectStore';
import type { ClipPanel, ShownClip } from '../inspector/panel';
import { SHAPE_ROWS, type ShapeRuler } from './shapeAmounts';

type ShapeColor = (typeof SHAPE_COLORS)[number];

/**
 * The Record type ties this table to SHAPE_COLORS: a colour added there without words here does
 * not compile.
 */
const COLOR_WORDS: Readonly<Record<ShapeColor, { name: string; what: string }>> = {
  fillColor: { name: 'Fill', what: 'the fill' },
  strokeColor: { name: 'Stroke', what: 'the outline' },
  shadowColor: { name: 'Shadow', what: 'the shadow' },
};

const HINT =
  'Drag it in the preview to move it; drag the dashed edges to size it. E adds an event at the playhead: change ' +
  'anything there and it glides to it.';

/** Fill, outline, size and shadow of the selected rectangles. */
export class ShapePanel implements ClipPanel {
  readonly stands = 'first';
  readonly columns: readonly HTMLElement[];
  readonly #store: ProjectStore;
  readonly #colors: ReadonlyMap<ShapeColor, SwatchRow>;
  readonly #rulers: SettingRulers<ShapeRuler>;
  readonly #state = settingNote();
  /**
   * The clips that a colour pick changes, replaced by each show() and empty when no clip is shown.
   */
  #clips: readonly Clip[] = [];

  constructor(store: ProjectStore) {
    this.#store = store;
    // Opacity takes a path of its own: the ruler counts in percent and the edit in fractions, so
    // 45 goes out as 0.45. The other values go into the shape under their own key, unscaled.
    this.#rulers = new SettingRulers(store, SHAPE_ROWS, (key, value) =>
      key === 'opacity' ? opacityEdit(value / 100) : drawnEdit('shape', { [key]: value }),
    );
    // The rows have to exist before the columns below are put together, because color() looks them
    // up here.
    this.#colors = new Map(SHAPE_COLORS.map((which) => [which, this.#colorRow(which)]));
    const rows = (...keys: readonly ShapeRuler[]) => keys.map((key) => this.#rulers.row(key));
    const color = (which: ShapeColor) => [
      settingLabel(`${COLOR_WORDS[which].name} Color`),
      (this.#colors.get(which) as SwatchRow).el,
    ];
    this.columns = [
      settingColumn(
        'Rectangle',
        ...color('fillColor'),
        ...rows('fillOpacity'),
        ...color('strokeColor'),
        ...rows('strokeWidth', 'strokeOpacity'),
        ...rows('opacity'),
        this.#state,
      ),
      settingColumn('Size', ...rows('boxW', 'boxH', 'corner'), settingNote(HINT)),
      settingColumn(
        'Shadow',
        ...color('shadowColor'),
        ...rows('shadowOpacity', 'shadowBlur', 'shadowDistance', 'shadowAngle'),
      ),
    ];
    registerUi('inspectorShape', this.columns[0] as HTMLElement);
  }

  serves({ asset, isOnVideoTrack }: ShownClip): boolean {
    return isOnVideoTrack && traitsOf(asset).drawnFrom === 'shape';
  }

  show(clip: Clip | null): void {
    const { project, selectedClipIds, playheadSec } = this.#store;
    const eps = this.#store.markEps();
    this.#clips = clip ? drawnClips(project, selectedClipIds, 'shape') : [];
    // Without a clip, or without a shape to edit at the playhead, the rulers are let go and the
    // swatches and the note keep what they last showed.
    const doc = clip && editDrawnAt(project, clip, 'shape', playheadSec, eps);
    if (!doc) {
      this.#rulers.drop();
      return;
    }
    const opacity = editOpacityAt(clip, playheadSec, eps);
    for (const [which, row] of this.#colors) row.show(doc[which]);
    // Turns the fraction back into the ruler's percent, rounded to a whole number: 0.456 shows as
    // 46.
    this.#rulers.show(this.#clips, (key) => (key === 'opacity' ? Math.round(opacity * 100) : doc[key]));
    const count = this.#clips.length;
    const together = count > 1 ? ` (${count} rectangles change together)` : '';
    setText(this.#state, stateWords(doc, opacity, this.#isInEvent()) + together);
  }

  #colorRow(which: ShapeColor): SwatchRow {
    const { name, what } = COLOR_WORDS[which];
    const pick = (color: string) => {
      // Read at the moment of the pick, since the row is built once and the selection changes
      // later.
      const clipIds = this.#clips.map(({ id }) => id);
      if (!commitClipEdit(this.#store, clipIds, which, drawnEdit('shape', { [which]: color }))) return;
      const where = this.#isInEvent() ? ' on the event at the playhead' : '';
      status(`${name} colour ${color}${where}. ${undoHint()}`);
    };
    return new SwatchRow({ name, what, colors: SHAPE_SWATCHES, onPick: (color) => color && pick(color) });
  }

  /** Whether edits go to an event rather than to the whole clip. */
  #isInEvent(): boolean {
    // The first clip speaks for the whole selection. Events are looked up in time counted from the
    // clip's start: with the playhead at 12.5 and a clip starting at 10, the time asked for is
    // 2.5.
    const [clip] = this.#clips;
    const { playheadSec } = this.#store;
    return Boolean(clip && currentEvent(clip, playheadSec - clip.timelineStartSec, this.#store.markEps()));
  }
}

function stateWords(doc: ShapeDoc, opacity: number, isInEvent: boolean): string {
  // A stroke needs both width and opacity to be seen; either one at 0 means no outline.
  const hasStroke = doc.strokeWidth > 0 && doc.strokeOpacity > 0;
  // The checks run from what hides the most to what hides the least: zero opacity blanks fill and
  // stroke alike, so it is told first.
  if (opacity <= 0) return 'Opacity is 0: nothing is drawn here.';
  if (doc.fillOpacity <= 0 && !hasStroke) return 'Fill 0 and no stroke: nothing is drawn.';
  return fillWords(doc, opacity) + (isInEvent ? ' Edits go to the event at the playhead.' : '');
}

function fillWords({ fillOpacity }: ShapeDoc, opacity: number): string {
  // Fill 0 gets this far only with a visible stroke, because stateWords has already answered for
  // the case with neither.
  if (fillOpacity <= 0) return 'An outline only.';
  // The two scales differ: fillOpacity runs in percent, opacity as a fraction. Fill 100 with
  // opacity 0.5 is therefore see-through, and only 100 with 1 is solid.
  return fillOpacity >= 100 && opacity >= 1 ? 'Solid: it hides what is under it.' : 'See-through fill.';
}
