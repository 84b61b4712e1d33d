/*
 * Builds the keys that show, edit, add and clear guides. A key only runs its action through `run`;
 * what the keys show comes back from the store's view, through subscriptions. So a change made
 * elsewhere, such as by a hotkey, shows on them too. Both builders depend on the kit from `fw()`
 * and cope with its absence, one with an empty section and the other with null.
 */
import type { Faywick } from '#faywick/kit';
import type { ActionId } from '#shared/actions/actionIds';
import { keysFor } from '#shared/actions/hotkeys';
import { fw } from '../../../faywick/fw';
import { showSwitch } from '../../../faywick/switchKey';
import { registerUi } from '../../../faywick/uiRegistry';
import type { ActionRunner } from '../../../input/dispatcher';
import { make } from '../../../parts/make';
import { appChoice } from '../../../state/appSettingsStore';
import { ctrlKey } from '../../../state/keyText';
import { ports, type UiTarget } from '../../../state/ports';
import type { ProjectStore } from '../../../state/projectStore';

/**
 * What sets one plain key apart. Icon, name and description go to the kit under these very names,
 * so renaming one here breaks `guideKey`.
 */
interface GuideKey {
  readonly icon: string;
  readonly name: string;
  readonly action: ActionId;
  readonly control: UiTarget;
  readonly desc: string;
}

/**
 * The order here is the order on screen, after the Edit Guides key.
 */
const GUIDE_KEYS: readonly GuideKey[] = [
  {
    icon: 'guide-add-h',
    name: 'Add Horizontal Guide',
    action: 'guides.addHorizontal',
    control: 'guideAddH',
    desc:
      'A level line across the picture, in the middle or the next free spot. Turns Edit Guides on so you can ' +
      'drag it.',
  },
  {
    icon: 'guide-add-v',
    name: 'Add Vertical Guide',
    action: 'guides.addVertical',
    control: 'guideAddV',
    desc:
      'An upright line down the picture, in the middle or the next free spot. Turns Edit Guides on so you can ' +
      'drag it.',
  },
  {
    icon: 'guides-clear',
    name: 'Clear Guides',
    action: 'guides.clear',
    control: 'guidesClear',
    desc: 'Remove every guide. Guides are not part of the edit, so this is not an undo step.',
  },
];

/** The keys that edit the guides, in a corner of the preview. */
export function buildGuidesSection(store: ProjectStore, run: ActionRunner): HTMLElement {
  const section = make('div', 'fw-tsec guide-keys');
  const kit = fw();
  // Without the kit the bare section is returned, and nothing is subscribed that would have to
  // follow the store.
  if (!kit) return section;

  const edit = editKey(kit, run);
  section.append(edit, ...GUIDE_KEYS.map((key) => guideKey(kit, key, run)));
  // Brings the section in line with the settings and the view, and writes the corner and `hidden`
  // only when they differ.
  const follow = () => {
    const corner = appChoice('guideKeysCorner');
    if (section.dataset.corner !== corner) section.dataset.corner = corner;
    const { showsGuides, editsGuides } = store.view;
    // `hidden` must be the opposite of `showsGuides`, so equal values mean it is out of step: both
    // true leads to `hidden` false.
    if (section.hidden === showsGuides) section.hidden = !showsGuides;
    showSwitch(edit, editsGuides);
  };
  store.subscribe(follow);
  // Sets the corner, the visibility and the switch at once, before the section is handed out.
  follow();
  return section;
}

export function buildShowGuidesKey(store: ProjectStore, run: ActionRunner): HTMLElement | null {
  const key = fw()?.iconKey({
    icon: 'guides-show',
    name: 'Show Guides',
    descOn:
      'Guides and their keys are shown. Hold Shift while dragging the picture to snap its edges and centre to them.',
    descOff:
      'Guides are hidden: kept, not drawn, and Shift does not snap to them. Turn on for the guide keys.',
    keys: keysFor('guides.toggleVisible', ports.main.platform),
    toggle: true,
    pressed: store.view.showsGuides,
    onToggle: () => run('guides.toggleVisible'),
  });
  // No kit or no key gives null, so the caller must be ready to have nothing to place.
  if (!key) return null;
  registerUi('guidesVisible', key);
  store.subscribe(() => showSwitch(key, store.view.showsGuides));
  return key;
}

/**
 * Gives no `pressed` state, as `follow` in `buildGuidesSection` sets the switch before the section
 * is returned.
 */
function editKey(kit: Faywick, run: ActionRunner): HTMLElement {
  const key = kit.iconKey({
    icon: 'guides-edit',
    name: 'Edit Guides',
    descOn: `Drag a guide to move it. Drag it off the picture, or ${ctrlKey()}+click it, to remove it.`,
    descOff:
      'Guides ignore the mouse, so the picture drags freely under them. Turn on to move or remove guides.',
    keys: keysFor('guides.toggleEdit', ports.main.platform),
    toggle: true,
    onToggle: () => run('guides.toggleEdit'),
  });
  registerUi('guidesEdit', key);
  return key;
}

/**
 * `action` and `control` are taken out for use here; the remaining fields are passed to the kit as
 * they are.
 */
function guideKey(kit: Faywick, { action, control, ...rest }: GuideKey, run: ActionRunner): HTMLElement {
  const keys = keysFor(action, ports.main.platform);
  const key = kit.iconKey({ ...rest, keys, onPress: () => run(action) });
  registerUi(control, key);
  return key;
}
