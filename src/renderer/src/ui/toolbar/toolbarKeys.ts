/*
 * Describes the toolbar's keys as data, in nested lists whose order is the order on the deck.
 * Nothing is built here: the toolbar view walks the exported sections, makes a key of each offered
 * entry and runs its action by id. An entry that can be lit brings a function that reads its
 * state, so the view can show it again whenever the store reports a change. The help for adding an
 * event is a function too, as it depends on which actions are offered.
 */
import type { ActionId } from '#shared/actions/actionIds';
import { fw } from '../../faywick/fw';
import { isOffered } from '../../input/dispatcher';
import { spectrumShown } from '../../state/appSettingsStore';
import type { UiTarget } from '../../state/ports';
import type { ProjectStore } from '../../state/projectStore';

/**
 * With isLit an entry becomes a switch, and descOn and descOff explain its two states. Without it
 * the key is a plain press, explained by desc.
 */
export interface ToolbarKey {
  readonly icon: string;
  readonly name: string;
  /**
   * Also decides whether the key appears at all, since the view leaves out actions that are not
   * offered, and which shortcut is shown with it.
   */
  readonly action: ActionId;
  /**
   * The name under which the view registers the finished element, so that other code can find it.
   */
  readonly control: UiTarget;
  readonly desc?: string;
  /** A switch tells its two states apart. */
  readonly descOn?: string;
  readonly descOff?: string;
  /**
   * Its presence alone makes the key a toggle. It runs when the key is built and again at each
   * store notice, so it has to be quick and free of side effects.
   */
  readonly isLit?: (store: ProjectStore) => boolean;
}

/** Sections of groups: a section is a plate of its own, a line parts its groups. */
export type ToolbarSections = readonly (readonly (readonly ToolbarKey[])[])[];

/**
 * Begins in mid-sentence because addEventDesc puts it after "Add" in one text and after
 * "Otherwise:" in the other.
 */
const CLIP_EVENT_DESC =
  'an event on the selected clip, or the clip under the playhead (E); scale, move or set its speed and it changes ' +
  "over the event's length.";

/**
 * Where tint events are not offered, the text speaks of clip events only: "Add an event on the
 * selected clip...".
 */
export function addEventDesc(): string {
  if (!isOffered('tint.addEvent')) return `Add ${CLIP_EVENT_DESC}`;
  return (
    'Add an event at the playhead on what is selected. With the Tint Track selected: a tint event (Shift+E); move ' +
    `a ruler and the picture changes to it over the Event Length. Otherwise: ${CLIP_EVENT_DESC}`
  );
}

const CUTS: readonly ToolbarKey[] = [
  {
    icon: 'cut-selected',
    name: 'Cut',
    action: 'edit.cut',
    control: 'cut',
    desc: 'Cut the selected clips at the playhead, or the top clip under it when none is selected.',
  },
  {
    icon: 'cut-all',
    name: 'Cut All',
    action: 'edit.smartCut',
    control: 'smartCut',
    desc: 'Cut every clip on every unlocked track at the playhead.',
  },
];

const DELETES: readonly ToolbarKey[] = [
  {
    icon: 'delete-clip',
    name: 'Delete',
    action: 'edit.delete',
    control: 'delete',
    desc: 'Delete the selected clips and leave the gap.',
  },
  {
    icon: 'ripple-delete',
    name: 'Ripple Delete',
    action: 'edit.rippleDelete',
    control: 'rippleDelete',
    desc: 'Delete the selected clips and pull the later clips forward to close the gap.',
  },
];

/**
 * The anchor's action toggles as well, but its entry has no isLit, so the key never lights and one
 * desc has to cover both setting and removing.
 */
const AIDS: readonly ToolbarKey[] = [
  {
    icon: 'snap',
    name: 'Snapping',
    action: 'edit.toggleSnapping',
    control: 'snap',
    descOn: 'Dragged clips and edges snap to the playhead and to other clip edges.',
    descOff: 'Dragged clips and edges move freely, frame by frame.',
    isLit: ({ settings }) => settings.snapping,
  },
  {
    icon: 'ghost',
    name: 'Ghost',
    action: 'ghost.toggle',
    control: 'ghost',
    descOn:
      'A ghost is down: its outline stays on the preview and the playhead snaps to it. Press to remove it.',
    descOff: 'No ghost. Press to hold the frame under the playhead as a thin outline over the preview.',
    isLit: ({ view }) => view.ghost !== null,
  },
  {
    icon: 'xfade-anchor',
    name: 'Cross Fade Anchor',
    action: 'anchor.toggle',
    control: 'anchor',
    desc:
      'Mark the frame under the playhead as an anchor on the clip there: in its first half the start anchor, in ' +
      'its second half the end anchor. Press on an anchor to remove it. Drag a clip whose start anchor meets ' +
      "another clip's end anchor: they snap together and cross fade on those frames.",
  },
  {
    icon: 'sound-spectrum',
    name: 'Spectrum',
    action: 'view.toggleSpectrum',
    control: 'spectrum',
    descOn:
      'Audio clips show their spectrum: low pitches at the bottom, high at the top, on the same scale as the low ' +
      'cut and high cut lines; brighter is louder. What a cut removes is dimmed. Only the drawing changes, never ' +
      'the sound.',
    descOff:
      'Audio clips show their waveform (how loud). Press to see their spectrum instead: which pitches they hold, ' +
      'so you can see what a low cut or high cut takes away.',
    isLit: spectrumShown,
  },
];

/**
 * Has no desc because the view attaches a tip to this key that works out its text from
 * addEventDesc() and the clip's events.
 */
const ADD_EVENT: ToolbarKey = {
  icon: 'event-add',
  name: 'Add Event',
  action: 'event.addAny',
  control: 'eventAddAny',
};

const CLICK_SOUNDS: ToolbarKey = {
  icon: 'click-sounds',
  name: 'Click Sounds',
  action: 'settings.toggleSounds',
  control: 'sounds',
  descOn: 'Keys and edits click. Every sound also has something you can see.',
  descOff: 'Silent. Nothing is lost: every sound has something you can see.',
  // This setting is read from the kit and not from the store passed in. Without a kit the answer
  // is true.
  isLit: () => fw()?.settings.sounds ?? true,
};

/**
 * The brackets nest as section, group, key. The first section has three groups with lines between
 * them; Add Event is alone in the second and so gets a plate of its own.
 */
export const EDITING_KEYS: ToolbarSections = [[CUTS, DELETES, AIDS], [[ADD_EVENT]]];
export const OUTPUT_KEYS: ToolbarSections = [[[CLICK_SOUNDS]]];
