/*
 * Carries the visibility of guides from one run to the next through storage, writing only when it
 * flips.
 */
import type { DocumentStore } from './documentStore';
import { ports } from './ports';

const STORAGE_KEY = 'sorvane.guides.visible';

/** Guides show as they did in the last run. */
export function keepGuidesShown(store: DocumentStore): void {
  // Only a stored 'false' hides them: with nothing stored yet, they show.
  let kept = ports.storage.getItem(STORAGE_KEY) !== 'false';
  store.changeView({ showsGuides: kept });
  store.subscribeToChanges(() => {
    const { showsGuides } = store.view;
    if (showsGuides === kept) return;
    kept = showsGuides;
    ports.storage.setItem(STORAGE_KEY, String(kept));
  });
}
