import type { FxSlot } from '#shared/types/fx';
import { setTrackFxState } from './ops/sound/fxCommands';
import { findFxSlot } from './ops/sound/fxOps';
import { type Control, ports } from './ports';
import type { ProjectStore } from './projectStore';

// The plug-ins' own windows. What is turned there comes back as edits of the project.

type States = Pick<FxSlot, 'component' | 'controller'>;

interface Editor {
  readonly trackId: string;
  /** What its knobs stand at. */
  shown: States;
  /** Set once the window was told to close, and settled when it has. */
  closing: Promise<void> | null;
  tellClosed: () => void;
}

/** By the slots whose window is open. */
const open = new Map<string, Editor>();
const listeners: (() => void)[] = [];

export function isFxEditorOpen(slotId: string): boolean {
  return open.has(slotId);
}

export function onFxEditorsChanged(listener: () => void): void {
  listeners.push(listener);
}

export async function openFxEditor(
  store: ProjectStore,
  trackId: string,
  { id: slotId }: FxSlot,
  key: Control | null,
): Promise<void> {
  await open.get(slotId)?.closing;
  // The last settings may have come as it closed.
  const slot = findFxSlot(store.project, trackId, slotId);
  if (!slot) return;
  const { plugin, component, controller } = slot;
  const title = `${plugin.name} - ${store.getTrack(trackId)?.name ?? 'the track'}`;
  const result = await ports.main.fxOpenEditor({ trackId, slotId, plugin, component, controller, title });
  if (!result.ok) {
    ports.feedback.refuse(key, `${plugin.name}: ${result.why}`);
    return;
  }
  const wasOpen = open.has(slotId);
  const shown = { component, controller };
  if (!wasOpen) open.set(slotId, { trackId, shown, closing: null, tellClosed: () => {} });
  followProject(store);
  tellChange();
  ports.feedback.status(
    wasOpen
      ? `${plugin.name}'s editor brought forward.`
      : `${plugin.name} open in its own window. Changes are heard in the preview a moment after each knob settles.`,
  );
}

/** The window counts as open until it has really closed. */
export function closeFxEditor(slotId: string): void {
  const editor = open.get(slotId);
  if (!editor || editor.closing) return;
  editor.closing = new Promise((resolve) => {
    editor.tellClosed = resolve;
  });
  void ports.main.fxCloseEditor(slotId);
}

export function linkFxEditors(store: ProjectStore): void {
  ports.main.onFxEditorState(({ trackId, slotId, component, controller }) => {
    const editor = open.get(slotId);
    if (editor) editor.shown = { component, controller };
    setTrackFxState(store, trackId, slotId, component, controller);
  });
  ports.main.onFxEditorClosed(({ slotId, why }) => {
    open.get(slotId)?.tellClosed();
    open.delete(slotId);
    tellChange();
    if (why) ports.feedback.refuse(null, `Plug-in editor: ${why}`);
  });
  store.subscribeToChanges((change) => {
    if (change !== 'window') followProject(store);
  });
}

/** What the windows show is what is heard, also after an undo. */
function followProject(store: ProjectStore): void {
  for (const [slotId, editor] of open) {
    const slot = findFxSlot(store.project, editor.trackId, slotId);
    if (!slot) {
      // Its knobs would turn nothing any more.
      closeFxEditor(slotId);
      continue;
    }
    const { component, controller } = slot;
    if (editor.shown.component === component && editor.shown.controller === controller) continue;
    editor.shown = { component, controller };
    void ports.main.fxShowStates(slotId, component, controller);
  }
}

function tellChange(): void {
  for (const listener of listeners) listener();
}
