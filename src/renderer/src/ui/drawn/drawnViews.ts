/*
 * Ties each kind of drawn clip to its panel, to the key that makes a new one and to the words
 * about both. The table is a Record over DrawnKind, so a new kind does not compile until it has an
 * entry here. Panels are given as functions of the store, so loading the table builds none.
 */
import type { DrawnKind } from '#shared/types/drawn';
import type { VellocIcon } from '../../faywick/icons/vellocIcons';
import type { UiTarget } from '../../state/ports';
import type { ProjectStore } from '../../state/projectStore';
import type { ClipPanel } from '../inspector/panel';
import { HighlightPanel } from './highlightPanel';
import { ShapePanel } from './shapePanel';

interface DrawnView {
  /** Sets the selected clips of this kind. */
  readonly panel: (store: ProjectStore) => ClipPanel;
  /**
   * Has to match the name under which the panel registers its column, as HighlightPanel does in
   * its constructor with 'inspectorHighlight'.
   */
  readonly panelName: UiTarget;
  /** On the key that makes a new clip, as is `desc`. */
  readonly icon: VellocIcon;
  readonly keyName: UiTarget;
  readonly desc: string;
  /** Told once there is a new clip. */
  readonly made: string;
}

/** How the user meets each kind of drawn clip. */
export const DRAWN_VIEWS: Readonly<Record<DrawnKind, DrawnView>> = {
  highlight: {
    // Each call builds another panel with controls of its own, and registers that one's first
    // column.
    panel: (store) => new HighlightPanel(store),
    panelName: 'inspectorHighlight',
    icon: 'highlight-new',
    keyName: 'highlightNew',
    desc:
      'A moving light at the playhead, over the picture: a ring that draws itself and circles, a pulsing glow ' +
      'or a sweeping shine. Drag it onto what it points at.',
    made:
      'New highlight at the playhead. Drag it in the preview onto what it points at; drag the dashed edges to ' +
      'fit it. Pick Ring, Glow or Sweep in the Highlight panel.',
  },
  shape: {
    panel: (store) => new ShapePanel(store),
    panelName: 'inspectorShape',
    icon: 'shape-rect-new',
    keyName: 'shapeNew',
    desc:
      'A box at the playhead on its own Shapes track, over all the picture: hide a name, a face or a corner, ' +
      'or frame something. Fill, stroke and shadow in its panel; events move, grow and fade it.',
    made:
      'New rectangle at the playhead, on the Shapes track. Drag it in the preview over what it hides; drag the ' +
      'dashed edges to size it. Add an Event (E) to move, grow or fade it.',
  },
};
