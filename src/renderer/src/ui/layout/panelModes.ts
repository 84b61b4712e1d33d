/*
 * Keeps which page the side panel shows and makes the panel follow. The pages are in the panel
 * from the start, and a `show-` class marks the one that is on. A press on a mode key only runs
 * its action; the mode itself changes in `setPanelMode` alone, which marks the page and then calls
 * the hooks of the pages.
 */
import './panelModes.css';
import type { ActionId } from '#shared/actions/actionIds';
import { keysFor } from '#shared/actions/hotkeys';
import { fw } from '../../faywick/fw';
import { registerUi, uiEl } from '../../faywick/uiRegistry';
import { type ActionRunner, isOffered } from '../../input/dispatcher';
import { make } from '../../parts/make';
import { showPressed } from '../../parts/segSlot';
import { stripFrame } from '../../parts/stripFrame';
import { ports } from '../../state/ports';
import { buildKeysPanel } from '../keysCard/keysCard';

/** What the side panel shows. */
export type PanelMode = 'keys' | 'editor' | 'settings' | 'record' | 'export';

/** The inspector is there already: it has put its own frame, of the class "editor-frame", into the panel. */
export interface PanelPages {
  readonly settings: { readonly el: HTMLElement; shown(): void };
  /**
   * `hidden` runs at every change to another page, even if the export page was not on before, so
   * it has to bear calls without a `shown`.
   */
  readonly export?: { readonly el: HTMLElement; shown(): void; hidden(): void };
  readonly record?: { readonly el: HTMLElement; render(): void };
}

interface ModeKey {
  readonly value: PanelMode;
  readonly icon: string;
  readonly name: string;
  readonly desc: string;
  /**
   * Run by a press on the key, and also what decides whether the key is there at all.
   */
  readonly action: ActionId;
  /** Whose keys the tooltip shows when they are not the action's own. */
  readonly keysOf?: ActionId;
}

const MODE_KEYS: readonly ModeKey[] = [
  {
    value: 'keys',
    icon: 'panel-keys',
    name: 'Keys',
    action: 'panel.keys',
    desc: 'Every keyboard and mouse shortcut, in one list.',
  },
  {
    value: 'editor',
    icon: 'panel-editor',
    name: 'Video Editor',
    action: 'panel.editor',
    desc: 'The clip you picked on the timeline: speed, scale, position and events.',
  },
  {
    value: 'settings',
    icon: 'panel-settings',
    name: 'Settings',
    action: 'panel.settings',
    desc: 'Onion skin strength, guide snap distance and the other settings.',
    keysOf: 'panel.toggleSettings',
  },
  {
    value: 'record',
    icon: 'panel-record',
    name: 'Recording',
    action: 'panel.record',
    desc: 'Record your screen, your camera or your voice over the edit.',
  },
  {
    value: 'export',
    icon: 'panel-export',
    name: 'Export',
    action: 'project.export',
    desc: 'Write the finished video (MP4), or just its captions as an .srt.',
  },
];

interface Attached {
  readonly panel: HTMLElement;
  readonly pages: PanelPages;
  readonly keysFrame: HTMLElement;
}

let attached: Attached | null = null;
/**
 * The page at the start. Asking for 'keys' before anything else is therefore no change.
 */
let mode: PanelMode = 'keys';

/** Puts the pages and the keys that switch them into the side panel. A page that is left out has no key. */
export function attachPanelModes(panel: HTMLElement, pages: PanelPages, run: ActionRunner): void {
  const keysPage = make('div', 'keys-page', ...buildKeysPanel());
  const { frame: keysFrame } = stripFrame('Keys', 'keys-frame', keysPage);
  attached = { panel, pages, keysFrame };

  panel.classList.add('side-panel');
  panel.append(keysFrame, pages.settings.el);
  if (pages.export) panel.append(stripFrame('Export', 'export-frame', pages.export.el).frame);
  if (pages.record) panel.append(stripFrame('Recording', 'record-frame', pages.record.el).frame);
  panel.append(buildModeKeys(run) ?? '');
  // Comes after `buildModeKeys`, which registers the switch: `markMode` finds it through the
  // registry.
  markMode(panel);
}

function buildModeKeys(run: ActionRunner): HTMLElement | null {
  // Goes by `isOffered` and not by `pages`, so the two have to agree about a page that is left
  // out. It is asked once, when the panel is attached.
  const options = MODE_KEYS.filter(({ action }) => isOffered(action)).map((key) => ({
    ...key,
    keys: keysFor(key.keysOf ?? key.action, ports.main.platform),
  }));
  const keys = fw()?.iconSeg({
    name: 'Panel',
    value: mode,
    options,
    onPick: (value) => {
      const picked = options.find((option) => option.value === value);
      if (picked) run(picked.action);
    },
  });
  if (!keys) return null;
  keys.classList.add('panel-modes');
  registerUi('panelModes', keys);
  return keys;
}

export function panelMode(): PanelMode {
  return mode;
}

/** True when that is a change. */
export function setPanelMode(next: PanelMode): boolean {
  // Asking for the page that is on already runs no hook, so it does not render that page again.
  if (next === mode) return false;
  mode = next;
  // A mode set this early is kept, and `attachPanelModes` marks it later.
  if (!attached) return true;
  const { panel, pages } = attached;
  // Marked before the hooks run, so a page already has its class when it is told that it is shown.
  markMode(panel);
  if (mode === 'settings') pages.settings.shown();
  if (mode === 'record') pages.record?.render();
  if (mode === 'export') pages.export?.shown();
  else pages.export?.hidden();
  return true;
}

/** The page on screen, for the answers to actions. */
export function panelModeTarget(): HTMLElement | null {
  if (!attached) return null;
  const { panel, pages, keysFrame } = attached;
  if (mode === 'keys') return keysFrame;
  if (mode === 'editor') return panel.querySelector<HTMLElement>('.editor-frame');
  // Only 'settings', 'record' and 'export' are left here, and these are the names of the fields in
  // `PanelPages`. A page that was left out gives null.
  return pages[mode]?.el ?? null;
}

function markMode(panel: HTMLElement): void {
  for (const { value } of MODE_KEYS) {
    // The editor has no class of its own: it is on when the other four are off. Going through the
    // whole table also clears the class of the page before.
    if (value !== 'editor') panel.classList.toggle(`show-${value}`, value === mode);
  }
  const keys = uiEl('panelModes');
  if (keys) showPressed(keys, mode);
}
