/*
 * Removes guides in two steps: they are marked as leaving, and after a short wait they are taken
 * out of the project.
 */
import { removeGuides } from '../../../state/ops/picture/guides';
import { ports } from '../../../state/ports';
import type { ProjectStore } from '../../../state/projectStore';

const GUIDE_FLASH_MS = 260;

/**
 * Shared by all callers, so a second request during the flash finds the id here and drops it.
 */
const leaving = new Set<string>();

/** Whether a guide flashes red before it goes. */
export function isLeaving(guideId: string): boolean {
  return leaving.has(guideId);
}

/** A guide that flashes already is removed once. */
export async function removeGuidesWithFlash(store: ProjectStore, guideIds: readonly string[]): Promise<void> {
  const ids = guideIds.filter((id) => !leaving.has(id));
  if (ids.length === 0) return;
  // Kept from before the wait, so the check afterwards is on the project that the guides belong
  // to.
  const { opened } = store;
  for (const id of ids) leaving.add(id);
  store.notifyWindow();
  await ports.wait(GUIDE_FLASH_MS);
  for (const id of ids) leaving.delete(id);
  if (!opened.isClosed) store.editGuides((guides) => removeGuides(guides, ids));
  else store.notifyWindow();
}
