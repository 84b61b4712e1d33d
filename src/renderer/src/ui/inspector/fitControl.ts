/*
 * Offers Fill, Fit and Custom as one choice and applies the pick to the selected clips through the
 * store. InspectorView shows the current mode on it, or null when the selected items do not agree,
 * so that no mode is claimed for a mixed selection.
 */
import type { FitMode } from '#shared/types/project';
import { complete } from '../../faywick/fw';
import { uiEl } from '../../faywick/uiRegistry';
import { SegSlot } from '../../parts/segSlot';
import type { ProjectStore } from '../../state/projectStore';

/** How the picture fits the frame: the clip's own, whatever its events do. */
export class FitControl extends SegSlot<FitMode> {
  constructor(store: ProjectStore) {
    super(
      'Fit',
      [
        {
          value: 'fill',
          icon: 'fit-fill',
          name: 'Fill',
          desc: 'Cover the whole frame. The edges that do not fit are cropped. Resets scale.',
        },
        {
          value: 'fit',
          icon: 'fit-fit',
          name: 'Fit',
          desc: 'Show the whole picture, aspect ratio kept. Bars fill the rest of the frame. Resets scale.',
        },
        {
          value: 'custom',
          icon: 'fit-custom',
          name: 'Custom',
          desc: 'Your own position and scale, starting from Fit. Drag the picture in the preview to move it.',
        },
      ],
      (mode) => {
        store.setFitModeForSelected(mode);
        // The effect plays on the scale well, because picking a fit also bears on the scale.
        complete(uiEl('scaleWell'), 'fw-drop');
      },
    );
  }
}
