import type { ProjectStore } from '../../state/projectStore';
import { DRAWN_VIEWS } from '../drawn/drawnViews';
import { FxPanel } from '../effects/fxPanel';
import { GradePanel } from '../grade/gradePanel';
import { KeyPanel } from '../key/keyPanel';
import { MotionPanel } from '../motion/motionPanel';
import { TintPanel } from '../tint/tintPanel';
import { TitlePanel } from '../title/titlePanel';
import { NoisePanel } from './denoise/noisePanel';
import type { ClipPanel, OpenedPanel } from './panel';
import { TransitionPanel } from './transitionPanel';

/** What the parts of the program add to the clip's own controls, in the order of the columns. */
export const CLIP_PANELS: readonly ((store: ProjectStore) => ClipPanel)[] = [
  (store) => new TransitionPanel(store),
  (store) => new KeyPanel(store),
  (store) => new NoisePanel(store),
  (store) => new TitlePanel(store),
  ...Object.values(DRAWN_VIEWS).map(({ panel }) => panel),
  (store) => new MotionPanel(store),
];

/** The first one that is open shows. */
export const OPENED_PANELS: readonly ((store: ProjectStore) => OpenedPanel)[] = [
  (store) => new GradePanel(store),
  (store) => new FxPanel(store),
  (store) => new TintPanel(store),
];
