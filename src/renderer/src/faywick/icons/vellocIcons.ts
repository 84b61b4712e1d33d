/*
 * Merges the icon groups into one table and copies that into the table of the kit that fw()
 * returns. If two groups share a name, the group spread later wins without a warning; a clash with
 * the kit is warned about and the kit's drawing stays.
 */
import { fw } from '../fw';
import { CAPTION_ICONS } from './captionIcons';
import { EXPORT_ICONS } from './exportIcons';
import { FX_ICONS } from './fxIcons';
import { GRADE_ICONS } from './gradeIcons';
import { HIGHLIGHT_ICONS } from './highlightIcons';
import { KEY_ICONS } from './keyIcons';
import { KEYS_ORDER_ICONS } from './keysOrderIcons';
import { MOTION_ICONS } from './motionIcons';
import { NOISE_ICONS } from './noiseIcons';
import { PANEL_ICONS } from './panelIcons';
import { PREVIEW_ICONS } from './previewIcons';
import { PROJECT_ICONS } from './projectIcons';
import { SHAPE_ICONS } from './shapeIcons';
import { SOUND_VIEW_ICONS } from './soundViewIcons';
import { TIMELINE_ICONS } from './timelineIcons';
import { TINT_ICONS } from './tintIcons';
import { TITLE_ICONS } from './titleIcons';

/** The program's icons by name. */
export const VELLOC_ICONS = {
  ...GRADE_ICONS,
  ...FX_ICONS,
  ...TINT_ICONS,
  ...KEY_ICONS,
  ...NOISE_ICONS,
  ...SOUND_VIEW_ICONS,
  ...KEYS_ORDER_ICONS,
  ...HIGHLIGHT_ICONS,
  ...SHAPE_ICONS,
  ...MOTION_ICONS,
  ...PROJECT_ICONS,
  ...TIMELINE_ICONS,
  ...PREVIEW_ICONS,
  ...TITLE_ICONS,
  ...CAPTION_ICONS,
  ...PANEL_ICONS,
  ...EXPORT_ICONS,
};

/**
 * Follows the merged table, so removing an icon breaks type checking wherever its name is still
 * used.
 */
export type VellocIcon = keyof typeof VELLOC_ICONS;

/** Adds the program's icons to the kit's table. Called once, before any view is built. */
export function registerVellocIcons(): void {
  const icons = fw()?.icons;
  if (!icons) return;
  for (const [name, shapes] of Object.entries(VELLOC_ICONS)) {
    // Only the table's own keys count as taken. A second call would find the names of the first
    // and warn about each.
    if (Object.hasOwn(icons, name)) {
      console.warn(`Velloc: icon '${name}' already exists in Faywick; keeping Faywick's.`);
    } else {
      icons[name] = shapes;
    }
  }
}
