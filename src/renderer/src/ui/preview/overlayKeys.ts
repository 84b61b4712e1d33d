/*
 * Builds the keys that lie over the preview and keeps them in step with the project and the
 * layout. Two dropdowns and the guides key share the left corner, and copying a frame gets the
 * right one if it is offered. A pick only runs an action; what the dropdowns show is read back
 * from the store and the layout whenever the store reports a change. Showing and hiding the groups
 * is left to the overlay reveal, which also needs the dropdowns' menus.
 */
import './overlayKeys.css';
import type { Faywick } from '#faywick/kit';
import { keysFor } from '#shared/actions/hotkeys';
import type { CanvasPresetId } from '#shared/types/project';
import { fw } from '../../faywick/fw';
import { registerUi } from '../../faywick/uiRegistry';
import { type ActionRunner, isOffered } from '../../input/dispatcher';
import { make } from '../../parts/make';
import { ports } from '../../state/ports';
import type { ProjectStore } from '../../state/projectStore';
import { isWideLayout } from '../layout/canvasLayout';
import { type PreviewSide, previewSide } from '../layout/previewSide';
import { buildGuidesSection, buildShowGuidesKey } from './guides/guideKeys';
import { attachOverlayReveal } from './overlayReveal';

/** The keys over the preview that come out while the pointer moves there. */
export function buildPreviewOverlayKeys(root: HTMLElement, store: ProjectStore, run: ActionRunner): void {
  const kit = fw();
  // Without the kit no key can be made, so the preview stays without the overlay and nothing is
  // subscribed.
  if (!kit) return;
  const canvas = canvasChoice(kit, store.project.canvas.presetId, run);
  const side = sideChoice(kit, run);
  const groups = [group('left', canvas.el, side.el, buildShowGuidesKey(store, run))];
  // Asked once, while building: the right corner's group does not come or go later.
  if (isOffered('preview.copyFrame')) groups.push(group('right', copyFrameKey(kit, run)));
  // The guides section is appended beside the groups, not inside one, so the reveal does not
  // toggle it.
  root.append(...groups, buildGuidesSection(store, run));
  attachOverlayReveal(root, groups, [canvas.menu, side.menu]);

  const follow = () => {
    canvas.set(store.project.canvas.presetId);
    side.set(previewSide());
    // The side choice is hidden in the wide layout. Comparing first avoids writing the attribute
    // at every store change.
    if (side.el.hidden !== isWideLayout()) side.el.hidden = isWideLayout();
  };
  store.subscribe(follow);
  // The first call settles whether the side choice is hidden, which building it leaves open.
  follow();
}

function group(corner: 'left' | 'right', ...keys: readonly (HTMLElement | null)[]): HTMLElement {
  // A key may be null and is then left out, so callers can pass an optional key without a check of
  // their own.
  return make('div', `fw-tsec overlay-keys overlay-keys--${corner}`, ...keys.filter((key) => key !== null));
}

function canvasChoice(kit: Faywick, value: CanvasPresetId, run: ActionRunner) {
  return kit.iconDropdown<CanvasPresetId>({
    name: 'Canvas',
    value,
    options: [
      {
        value: 'landscape_1080p',
        name: '1920 x 1080 wide',
        icon: 'canvas-wide',
        desc: '16:9 for YouTube and screens.',
      },
      {
        value: 'portrait_1080p',
        name: '1080 x 1920 tall',
        icon: 'canvas-tall',
        desc: '9:16 for Shorts, Reels and TikTok.',
      },
    ],
    // Two outcomes only: the tall preset runs the portrait action, and whatever else is picked
    // runs the landscape one.
    onPick: (picked) => run(picked === 'portrait_1080p' ? 'canvas.portrait' : 'canvas.landscape'),
  });
}

function sideChoice(kit: Faywick, run: ActionRunner) {
  return kit.iconDropdown<PreviewSide>({
    name: 'Preview Side',
    value: previewSide(),
    options: [
      {
        value: 'left',
        name: 'Preview on the left',
        icon: 'preview-left',
        desc: 'The picture runs down the left of the window; the timeline is on the right.',
      },
      {
        value: 'right',
        name: 'Preview on the right',
        icon: 'preview-right',
        desc: 'The picture runs down the right of the window; the timeline is on the left.',
      },
    ],
    onPick: (picked) => run(picked === 'right' ? 'layout.previewRight' : 'layout.previewLeft'),
  });
}

function copyFrameKey(kit: Faywick, run: ActionRunner): HTMLElement {
  const key = kit.iconKey({
    icon: 'frame-copy',
    name: 'Copy Frame',
    desc:
      'Put the frame under the playhead on the clipboard as a picture, at the full canvas size. Guides and ' +
      'captions are left out.',
    keys: keysFor('preview.copyFrame', ports.main.platform),
    onPress: () => run('preview.copyFrame'),
  });
  registerUi('copyFrame', key);
  return key;
}
