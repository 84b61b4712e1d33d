import type { FxSlot } from '#shared/types/fx';
import { setTrackFxState } from './ops/fxCommands';
import { findFxSlot } from './ops/fxOps';
import { type Control, ports } from './ports';
import type { ProjectStore } from './projectStore';

// The plug-ins' own windows. What is turned there comes back as edits of the project.

/** The tracks of the slots whose window is open. */
const open = new Map<string, string>();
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
  { id: slotId, plugin, component, controller }: FxSlot,
  key: Control | null,
): Promise<void> {
  const title = `${plugin.name} - ${store.getTrack(trackId)?.name ?? 'the track'}`;
  const result = await ports.main.fxOpenEditor({ trackId, slotId, plugin, component, controller, title });
  if (!result.ok) {
    ports.feedback.refuse(key, `${plugin.name}: ${result.why}`);
    return;
  }
  const wasOpen = open.has(slotId);
  open.set(slotId, trackId);
  tellChange();
  ports.feedback.status(
    wasOpen
      ? `${plugin.name}'s editor brought forward.`
      : `${plugin.name} open in its own window. Changes are heard in the preview a moment after each knob settles.`,
  );
}

/** It counts as open until it has really closed. */
export function closeFxEditor(slotId: string): void {
  if (open.has(slotId)) void ports.main.fxCloseEditor(slotId);
}

export function linkFxEditors(store: ProjectStore): void {
  ports.main.onFxEditorState(({ trackId, slotId, component, controller }) =>
    setTrackFxState(store, trackId, slotId, component, controller),
  );
  ports.main.onFxEditorClosed(({ slotId, why }) => {
    open.delete(slotId);
    tellChange();
    if (why) ports.feedback.refuse(null, `Plug-in editor: ${why}`);
  });
  // Its knobs would turn nothing any more.
  store.subscribeToChanges((change) => {
    if (change === 'window') return;
    for (const [slotId, trackId] of open) {
      if (!findFxSlot(store.project, trackId, slotId)) closeFxEditor(slotId);
    }
  });
}

function tellChange(): void {
  for (const listener of listeners) listener();
}
