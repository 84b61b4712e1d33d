/*
 * Describes the menu bar as plain data: titles, and under them dividers, entries that name an
 * action and entries that open a side menu. An entry carries an action's id, not the code behind
 * it. Check marks and hiding are functions rather than values, so lists that are built once still
 * answer from the present state of the store and the settings. The loader for the recent projects
 * passes through here uncalled, and ends up in an entry whose rows are fetched later.
 */
import type { ActionId } from '#shared/actions/actionIds';
import { DRAWN_RULES } from '#shared/drawn/drawnKinds';
import { fw } from '../../faywick/fw';
import type { MenuItem } from '../../parts/menus/menuItems';
import { captionsShown, spectrumShown } from '../../state/appSettingsStore';
import { devToolsOffered } from '../../state/devTools';
import { mediaBinNarrow } from '../../state/mediaBinNarrow';
import type { ProjectStore } from '../../state/projectStore';
import type { WrapMode } from '../../state/view';
import { isWideLayout } from '../layout/canvasLayout';
import { type PanelMode, panelMode } from '../layout/panelModes';
import { type PreviewSide, previewSide } from '../layout/previewSide';

export interface Menu {
  readonly title: string;
  readonly entries: readonly MenuEntry[];
}

/**
 * The divider is a bare string, so a reader has to rule it out before looking for fields. The two
 * entry types are then told apart by what they hold: `action` on one, `load` on the other.
 */
export type MenuEntry = 'divider' | ActionEntry | SideMenuEntry;

/** The rules are asked whenever the menu opens. */
interface Rules {
  /**
   * Left out where an entry has no on and off state, which is not the same as a rule that answers
   * false.
   */
  readonly isChecked?: () => boolean;
  readonly isHidden?: () => boolean;
}

/**
 * Takes in the rules, which a side menu entry does not have: that one can be neither checked nor
 * hidden by this type.
 */
export interface ActionEntry extends Rules {
  readonly label: string;
  readonly action: ActionId;
}

export interface SideMenuEntry {
  readonly label: string;
  readonly load: ItemLoader;
}

/**
 * MenuSubPanel awaits this when it opens beside another entry, and does not catch a rejection. A
 * loader should therefore turn a failure into a row, as recentProjectItems does with its note.
 */
export type ItemLoader = () => Promise<readonly MenuItem[]>;

/**
 * The store is handed to the menus whose check marks read it, and is not read while the lists are
 * built. Insert and Help need no store, so theirs are constants of the module.
 */
export function buildMenus(store: ProjectStore, loadRecent: ItemLoader): readonly Menu[] {
  return [
    { title: 'File', entries: fileEntries(loadRecent) },
    { title: 'Edit', entries: editEntries(store) },
    { title: 'Insert', entries: INSERT_ENTRIES },
    { title: 'View', entries: viewEntries(store) },
    { title: 'Playback', entries: playbackEntries(store) },
    { title: 'Help', entries: HELP_ENTRIES },
  ];
}

/**
 * The rules are spread into the entry, so without them the keys `isChecked` and `isHidden` are
 * absent, not set to undefined.
 */
function entry(label: string, action: ActionId, rules: Rules = {}): ActionEntry {
  return { label, action, ...rules };
}

/**
 * `loadRecent` is stored, not called: building the menu reads no list of projects.
 */
function fileEntries(loadRecent: ItemLoader): readonly MenuEntry[] {
  return [
    entry('New Project', 'project.new'),
    entry('Open Project...', 'project.open'),
    { label: 'Open Recent', load: loadRecent },
    'divider',
    entry('Save Project', 'project.save'),
    entry('Save Project As...', 'project.saveAs'),
    'divider',
    entry('Import Media...', 'media.import'),
    entry('Import Image Sequence...', 'media.importSequence'),
    'divider',
    entry('Export...', 'project.export'),
    entry('Publish to YouTube...', 'project.publish'),
    'divider',
    entry('Exit', 'app.quit'),
  ];
}

/**
 * Snapping is the one entry here with a check mark. Its function goes through the store at each
 * call, so it follows a settings object that has been replaced since the menu was built.
 */
function editEntries(store: ProjectStore): readonly MenuEntry[] {
  return [
    entry('Undo', 'edit.undo'),
    entry('Redo', 'edit.redo'),
    'divider',
    entry('Copy', 'edit.copy'),
    entry('Paste', 'edit.paste'),
    entry('Delete', 'edit.delete'),
    entry('Ripple Delete', 'edit.rippleDelete'),
    'divider',
    entry('Cut at Playhead', 'edit.cut'),
    entry('Cut All Tracks at Playhead', 'edit.smartCut'),
    entry('Close Gap on the Left', 'edit.closeGapLeft'),
    entry('Speed Up Quiet Parts', 'edit.speedQuiet'),
    'divider',
    entry('Reduce Noise', 'noise.toggle'),
    entry('Learn Noise', 'noise.learn'),
    entry('Remove Noise Reduction', 'noise.remove'),
    'divider',
    entry('Select All', 'edit.selectAll'),
    entry('Deselect', 'edit.deselect'),
    'divider',
    entry('Snapping', 'edit.toggleSnapping', { isChecked: () => store.settings.snapping }),
  ];
}

/**
 * Built once, when the module loads. The entries in the middle come from DRAWN_RULES, so a kind of
 * drawing added there appears here by itself, in the order of that table's keys.
 */
const INSERT_ENTRIES: readonly MenuEntry[] = [
  entry('Title', 'title.new'),
  entry('Title Card', 'title.newCard'),
  ...Object.values(DRAWN_RULES).map(({ entry: { name, action } }) => entry(name, action)),
  entry('Storyboard', 'storyboard.new'),
  'divider',
  entry('Video Track', 'track.addVideo'),
  entry('Audio Track', 'track.addAudio'),
  entry('Tint Track', 'tint.addTrack'),
  'divider',
  entry('Marker', 'marker.toggle'),
  entry('Event', 'event.add'),
  entry('Tint Event', 'tint.addEvent'),
  entry('Flag', 'flags.drop'),
];

/**
 * The three helpers make rules that compare the present state with a fixed value. Where a setting
 * has its own getter, such as `captionsShown`, the function itself is passed without being called.
 * Click Sounds counts as on while there is no `fw()` to ask.
 */
function viewEntries(store: ProjectStore): readonly MenuEntry[] {
  // `panelMode()` is called inside the arrow. Called outside it, the mode at building time would
  // be frozen into the check mark.
  const inMode = (mode: PanelMode): Rules => ({ isChecked: () => panelMode() === mode });
  // Both sides share one hiding rule, so in a wide layout the two preview entries disappear
  // together.
  const previewOn = (side: PreviewSide): Rules => ({
    isChecked: () => previewSide() === side,
    isHidden: isWideLayout,
  });
  // The first call fixes the preset, the second reads the store. A project whose preset is neither
  // of the two below leaves both canvas entries unchecked.
  const hasCanvas = (presetId: string) => () => store.project.canvas.presetId === presetId;
  return [
    entry('Keys', 'panel.keys', inMode('keys')),
    entry('Video Editor', 'panel.editor', inMode('editor')),
    entry('Settings', 'panel.settings', inMode('settings')),
    entry('Recording', 'panel.record', inMode('record')),
    entry('Export', 'project.export', inMode('export')),
    'divider',
    entry('Canvas 1920 x 1080 (wide)', 'canvas.landscape', { isChecked: hasCanvas('landscape_1080p') }),
    entry('Canvas 1080 x 1920 (tall)', 'canvas.portrait', { isChecked: hasCanvas('portrait_1080p') }),
    entry('Preview on the Left', 'layout.previewLeft', previewOn('left')),
    entry('Preview on the Right', 'layout.previewRight', previewOn('right')),
    entry('Media Bin as Icons', 'media.toggleNarrow', { isChecked: mediaBinNarrow }),
    'divider',
    entry('Show Guides', 'guides.toggleVisible', { isChecked: () => store.view.showsGuides }),
    entry('Show Captions', 'captions.toggleVisible', { isChecked: captionsShown }),
    entry('Sound Spectrum', 'view.toggleSpectrum', { isChecked: spectrumShown }),
    entry('Tint', 'tint.toggle', {
      // Compared with true because a project may have no tint: the chain then gives undefined, and
      // the rule must answer with a boolean.
      isChecked: () => store.project.tint?.enabled === true,
      // Looks at whether the project has a tint, not whether it is enabled: one that is switched
      // off stays in the menu, unchecked, and can be switched on again.
      isHidden: () => !store.project.tint,
    }),
    entry('Ghost', 'ghost.toggle', { isChecked: () => store.view.ghost !== null }),
    entry('Cross Fade Anchor', 'anchor.toggle'),
    entry('Copy Frame to Clipboard', 'preview.copyFrame'),
    'divider',
    entry('Zoom Timeline In', 'timeline.zoomIn'),
    entry('Zoom Timeline Out', 'timeline.zoomOut'),
    entry('Interface Size 100%', 'settings.resetUiScale'),
    entry('Click Sounds', 'settings.toggleSounds', { isChecked: () => fw()?.settings.sounds ?? true }),
  ];
}

function playbackEntries(store: ProjectStore): readonly MenuEntry[] {
  // The store holds a single wrap mode, so at most one of the three wrap entries is checked and
  // they read as a choice.
  const wraps = (mode: WrapMode): Rules => ({ isChecked: () => store.view.wrapMode === mode });
  return [
    entry('Play / Pause', 'playback.toggle'),
    entry('Stop', 'playback.stop'),
    entry('Normal (Stop at End)', 'playback.wrapNormal', wraps('normal')),
    entry('Auto Wrap', 'playback.wrapAuto', wraps('auto')),
    entry('End Wrap', 'playback.wrapEnd', wraps('end')),
    'divider',
    entry('Go to Start', 'playhead.toStart'),
    entry('Go to End', 'playhead.toEnd'),
    entry('Previous Cut', 'playhead.prevCut'),
    entry('Next Cut', 'playhead.nextCut'),
    entry('Previous Marker', 'playhead.prevMarker'),
    entry('Next Marker', 'playhead.nextMarker'),
    'divider',
    entry('Back One Frame', 'playhead.frameBack'),
    entry('Forward One Frame', 'playhead.frameForward'),
    'divider',
    entry('Record', 'capture.record'),
  ];
}

/**
 * The rule for the developer tools is negated: the state says when they are offered, the entry
 * wants to know when to hide.
 */
const HELP_ENTRIES: readonly MenuEntry[] = [
  entry('Sorvane Web Site...', 'help.website'),
  'divider',
  entry('Send Feedback...', 'help.feedback'),
  'divider',
  entry('Developer Tools', 'help.devTools', { isHidden: () => !devToolsOffered() }),
];
